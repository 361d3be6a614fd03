// One line of text, drawn with a TrueType font into a box of an image.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "rules/pictures/colour.h"

namespace halvo {

using FontBytes = std::span<const std::uint8_t>;  // a whole font file

struct TextStyle {
  std::string text;
  double size_fraction = 0;     // height of the font in widths of the box; unless ink_fraction > 0:
  double ink_fraction = 0;      // from the highest to the lowest ink, in heights of the box
  double outline_fraction = 0;  // in heights of the font, up to 64 pixels; unless it is > 0:
  double align_x = 0;           // 0 is left or top, 1 right or bottom
  double align_y = 0;
  double outline_pixels = 0;
  double opacity = 1;
  Colour fill_colour{1, 1, 1};
  Colour outline_colour{0, 0, 0};
};

struct TextRaster {
  bool ok = false;     // without it the other fields have no meaning
  std::int32_t x = 0;  // of the left upper pixel in the box, possibly negative
  std::int32_t y = 0;
  std::int32_t width = 0;
  std::int32_t height = 0;
  std::vector<std::uint8_t> fill;     // coverage, row by row
  std::vector<std::uint8_t> outline;  // empty without an outline
  Colour fill_colour{1, 1, 1};
  Colour outline_colour{0, 0, 0};
  double opacity = 1;
};

// Shrinks the text until it fits, but not below 4 pixels. Not ok without ink, and when the text with its
// outline would need more than 512 MiB for a plane.
TextRaster RenderTextToRgba(const TextStyle& style, std::int32_t box_width, std::int32_t box_height,
                            FontBytes font);

struct PixelBox {  // with its last column and row
  std::int32_t left = 0;
  std::int32_t top = 0;
  std::int32_t right = -1;
  std::int32_t bottom = -1;
};

// What covers more than nothing; empty for an empty picture.
PixelBox InkBox(std::span<const std::uint8_t> coverage, std::int32_t width, std::int32_t height);

// The coverage of the text grown by the radius, inside of the box.
std::vector<std::uint8_t> DilateTextOutline(std::span<const std::uint8_t> fill, std::int32_t width,
                                            std::int32_t height, PixelBox box, double radius);

// Blends the text over an image of 4 bytes a pixel, whose opacity stays as it is.
void BlendTextCoverage(const TextRaster& raster, std::span<std::uint8_t> rgba, std::int32_t image_width,
                       std::int32_t image_height);

}  // namespace halvo
