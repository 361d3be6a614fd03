// Small pictures that are made in memory: tiles, ramps, labels and icons.
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "rules/pictures/text_raster.h"

namespace halvo {

struct PixelImage {
  std::int32_t width = 0;
  std::int32_t height = 0;
  std::int32_t channels = 4;         // 3: R, G, B; 4: R, G, B, A
  std::vector<std::uint8_t> pixels;  // row by row, the top row first

  friend bool operator==(const PixelImage&, const PixelImage&) = default;
};

struct GreyImage {
  std::int32_t width = 0;
  std::int32_t height = 0;
  std::vector<std::uint8_t> pixels;

  friend bool operator==(const GreyImage&, const GreyImage&) = default;
};

// Where an argument `channels` isn't 3, the picture gets 4. What can't be made is the empty picture.

PixelImage ScreenFillTileImage();
PixelImage SolidTileImage(std::int32_t channels);

std::int32_t AlphaPercent(double fraction);

// White, 4 pixels wide, one row for each value (0 to 1), which becomes its opacity.
PixelImage FadeRampImage(const std::vector<double>& values, double fraction);

// A power of two from 8 to 4096.
std::int32_t NextTextureSize(std::int32_t n);

// A text on a plain background, which stays empty without a font.
PixelImage MakeLabelImage(std::string_view text, std::int32_t width, std::int32_t height, std::int32_t margin,
                          FontBytes font, std::int32_t channels,
                          const std::array<std::uint8_t, 3>& background);

// Cuts characters from the beginning of a text that would otherwise become too small to read.
TextRaster FitLabelText(std::string_view text, std::int32_t box_width, std::int32_t box_height,
                        FontBytes font);

// As much of the beginning as can be read on a label of that size, and "…" for the rest.
std::string ShortenLabelText(const std::string& text, std::int32_t width, std::int32_t height,
                             std::int32_t margin, FontBytes font);

// A white icon whose opacity is the mask, scaled so that the brightest part is opaque.
PixelImage MaskIconImage(std::span<const std::uint8_t> mask, std::int32_t mask_width,
                         std::int32_t mask_height, std::int32_t icon_size);

PixelImage GreyToRgbImage(const GreyImage& grey, std::int32_t channels, bool flip);

}  // namespace halvo
