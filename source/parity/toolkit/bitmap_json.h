// Pictures in results: their size and fingerprints of their bytes.
#pragma once

#include <cstdint>

#include "host/bitmap.h"
#include "parity/toolkit/operations.h"

namespace halvo::parity {

// 16 hexadecimal digits. An FNV-1a hash with a start value of its own, which case files rely on.
std::string Fnv1a64Hex(std::span<const std::uint8_t> bytes);

struct BitmapWindow {
  std::int32_t x = 0;
  std::int32_t y = 0;
  std::int32_t width = -1;  // negative: as far as the bitmap goes
  std::int32_t height = -1;
};
// Null for a null bitmap. Throws when the window is empty or doesn't lie within the bitmap.
json BitmapToParityJson(const host::Bitmap* bitmap, const BitmapWindow& window = {});

}  // namespace halvo::parity
