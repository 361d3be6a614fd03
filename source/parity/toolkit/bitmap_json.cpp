/*
 * Reduces a bitmap, or a window of it, to a size and two hashes, so that a result needn't carry
 * the pixels. The window is resolved and checked first, then copied row by row into packed bytes
 * without padding, and these are hashed.
 */
#include "parity/toolkit/bitmap_json.h"

#include <stdexcept>

namespace halvo::parity {

std::string Fnv1a64Hex(std::span<const std::uint8_t> bytes) {
  std::uint64_t hash = 0x14650fb0739d0383;
  for (const std::uint8_t byte : bytes) hash = (hash ^ byte) * 0x100000001b3;
  std::string text(16, '0');
  // Fills the text from its end, the lowest four bits first; a small hash such as 0x1f keeps its
  // leading zeros.
  for (std::size_t i = text.size(); i-- > 0; hash >>= 4) text[i] = "0123456789abcdef"[hash & 15];
  return text;
}

json BitmapToParityJson(const host::Bitmap* bitmap, const BitmapWindow& window) {
  if (!bitmap) return nullptr;
  const std::int64_t x0 = window.x;
  const std::int64_t y0 = window.y;
  // In 64 bits, x0 + width can't overflow in the check below.
  const std::int64_t width = window.width >= 0 ? window.width : bitmap->Width() - x0;
  const std::int64_t height = window.height >= 0 ? window.height : bitmap->Height() - y0;
  if (x0 < 0 || y0 < 0 || width < 1 || height < 1 || x0 + width > bitmap->Width() ||
      y0 + height > bitmap->Height()) {
    throw std::runtime_error("bitmap window out of range");
  }

  std::vector<std::uint8_t> rgb;
  std::vector<std::uint8_t> rgba;
  rgb.reserve(width * height * 3);
  rgba.reserve(width * height * 4);
  for (std::int64_t y = y0; y < y0 + height; ++y) {
    const auto row = bitmap->Row(static_cast<int>(y));
    for (std::int64_t x = x0; x < x0 + width; ++x) {
      const std::uint8_t* pixel = &row[x * 3];
      const std::uint8_t alpha =
          bitmap->HasAlpha() ? bitmap->Alpha(static_cast<int>(x), static_cast<int>(y)) : 255;
      rgb.insert(rgb.end(), pixel, pixel + 3);
      rgba.insert(rgba.end(), {pixel[0], pixel[1], pixel[2], alpha});
    }
  }
  json output{{"width", width},
              {"height", height},
              {"rgb", Fnv1a64Hex(rgb)},
              {"rgba", Fnv1a64Hex(rgba)},
              {"alpha", bitmap->HasAlpha()}};
  // The alpha of the window's first pixel, which exists because empty windows were refused.
  if (bitmap->HasAlpha()) output["alpha_row0"] = rgba[3];
  return output;
}

}  // namespace halvo::parity
