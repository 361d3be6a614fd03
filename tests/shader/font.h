/*
 * Reads the font file once, on first use, and returns the same bytes from then on; a file that
 * can't be opened gives none.
 */
#pragma once

#include <cstdint>
#include <fstream>
#include <iterator>
#include <vector>

#include "paths.h"

namespace halvo {

// The module's own font.
inline const std::vector<std::uint8_t>& TestFont() {
  static const std::vector<std::uint8_t> bytes = [] {
    std::ifstream file(HALVO_SOURCE_DIR "/res/fonts/DejaVuSans.ttf", std::ios::binary);
    return std::vector<std::uint8_t>(std::istreambuf_iterator<char>(file), {});
  }();
  return bytes;
}

}  // namespace halvo
