#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "host/font.h"

namespace host {

// How far a text covers each pixel, 0 to 255. The top row comes first; a row is `stride` bytes.
struct TextMask {
  int advance = 0;  // as TextWidth
  int left = 0;     // of the first column, from where the text begins
  int base_line = 0;
  int width = 0;
  int height = 0;
  int stride = 0;
  std::vector<uint8_t> coverage;
};
// The text begins a part of a pixel to the right, 0 to 1.
TextMask MakeTextMask(std::string_view text, const Font& font, double start = 0);

}  // namespace host
