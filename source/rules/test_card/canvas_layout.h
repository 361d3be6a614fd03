// The texts and pictures above the lines of a test card: what they are, and where they go.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "rules/pictures/text_raster.h"
#include "rules/test_card/card_params.h"

namespace halvo {

struct TestPatternTextLayer {
  bool enabled = false;
  TextStyle style{
      .text = {}, .size_fraction = 0.05, .outline_pixels = 2};  // its colours and opacity stay unused
  Colour fill_colour{1, 1, 1};
  Colour outline_colour{0, 0, 0};
  double fill_opacity = 1;
  double outline_opacity = 1;
};

struct TestPatternTextImage {
  bool enabled = false;
  std::shared_ptr<const TextRaster> raster;
  PixelBox ink;  // in the raster
  Colour fill_colour{1, 1, 1};
  Colour outline_colour{0, 0, 0};
  double fill_opacity = 1;
  double outline_opacity = 1;
};

struct TestPatternPicture {
  std::int32_t width = 0;
  std::int32_t height = 0;
  std::vector<std::uint8_t> pixels;  // R, G and B, multiplied by the alpha that follows them
};

struct TestPatternImageLayer {
  bool enabled = false;
  double left = 0;  // in card pixels
  double top = 0;
  double width = 0;
  double height = 0;
  std::shared_ptr<const TestPatternPicture> picture;
  double opacity = 1;
};

struct TestPatternCanvas {
  TestPatternCardParams params;
  bool monochrome = false;
  bool invert = false;
  bool linear_pictures = false;
  std::vector<TestPatternTextImage> text_images;
  std::vector<TestPatternImageLayer> image_layers;
  std::size_t picture_position = 5;  // the text before which the pictures are drawn
};

// Model, name, lens, resolution, ratio and the three free lines.
std::vector<TestPatternTextLayer> BuildTextLayers(const TestPatternSettings& settings);

// The layer stays disabled when the raster is missing or has no ink.
TestPatternTextImage PlaceTextImage(const TestPatternTextLayer& layer,
                                    std::shared_ptr<const TextRaster> raster);

// How wide the picture of a slot is needed; 0 when it isn't.
std::int32_t PictureTargetWidth(const ImageSlot& slot, std::int32_t card_width);

// Shrinks by a whole factor, so that the picture is at least as wide as wanted if it was before.
TestPatternPicture ShrinkPicture(std::span<const std::uint8_t> rgba, std::int32_t width, std::int32_t height,
                                 std::int32_t target_width);

TestPatternImageLayer PlaceImageLayer(const ImageSlot& slot, std::int32_t card_width,
                                      std::int32_t card_height,
                                      std::shared_ptr<const TestPatternPicture> picture);

std::string FormatResolutionText(std::int32_t width, std::int32_t height);
std::string CardRatioText(std::int32_t ratio_w, std::int32_t ratio_h, std::int32_t disp_w,
                          std::int32_t disp_h);

// Nothing when the reference already says it.
std::string TextUnlessContained(std::string_view reference, std::string_view text);

}  // namespace halvo
