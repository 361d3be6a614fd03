#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

namespace host {

// How far a text in the interface font covers each pixel, 0 to 255. The top row comes first.
struct TextMask {
  int width = 0;
  int height = 0;
  std::vector<uint8_t> coverage;
};
TextMask MakeTextMask(std::string_view text, double size);

}  // namespace host
