#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "host/bitmap.h"

namespace host {

// Null when the bytes are no picture of a known kind, or a damaged one.
std::unique_ptr<Bitmap> DecodeImage(std::span<const std::uint8_t> file);
std::unique_ptr<Bitmap> DecodePng(std::span<const std::uint8_t> file);
std::unique_ptr<Bitmap> DecodeJpeg(std::span<const std::uint8_t> file);
std::unique_ptr<Bitmap> DecodeTiff(std::span<const std::uint8_t> file);

// Empty when it fails.
std::vector<std::uint8_t> EncodePng(const Bitmap& bitmap);
std::vector<std::uint8_t> EncodeTiff(const Bitmap& bitmap);

// One row of a picture whose pixels are RGB or RGBA.
void ReadPixels(Bitmap& bitmap, int y, const std::uint8_t* pixels, int channels);
void WritePixels(const Bitmap& bitmap, int y, std::uint8_t* pixels);

inline int ChannelsOf(const Bitmap& bitmap) {
  return bitmap.HasAlpha() ? 4 : 3;
}

}  // namespace host
