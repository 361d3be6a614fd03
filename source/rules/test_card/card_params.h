// The lines of a test card in card pixels, with the limits of the settings applied.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

#include "rules/test_card/test_pattern_settings.h"

namespace halvo {

struct TestPatternCardParams {
  enum Element : std::size_t {
    kFrame,
    kAxes,
    kAxisArrows,
    kGrid,
    kGridArrows,
    kDiagonals,
    kDiagonalArrows,
    kCircles,
    kElements
  };
  enum Paint : std::size_t {
    kBackground,
    kFrameColour,
    kAxesColour,
    kGridColour,
    kArrowFill,
    kArrowBorder,
    kGridArrowFill,
    kDiagonalColour,
    kFirstCircle,  // of three
    kPaints = kFirstCircle + 3
  };

  double width = 1920;
  double height = 1080;
  double line_width = 1;
  double grid_step = 100;
  std::int32_t circle_skip = 1;
  double arrow_height = 60;
  double arrow_border = 1;
  std::array<bool, kElements> shows{};
  std::array<Colour, kPaints> colors{};
};

TestPatternCardParams DeriveCardParams(const TestPatternSettings& settings);

// For cards that are rendered small: lines of at least a pixel.
TestPatternCardParams BakeCardParams(TestPatternCardParams params);

// The width over which a sample of the card is averaged, in card pixels.
double ClampSampleFilter(double width);

// The multiplier of all lengths in pixels.
std::int32_t PixelScale(const TestPatternSettings& settings);

}  // namespace halvo
