#pragma once

#include <cstdint>
#include <vector>

#include "files.h"
#include "paths.h"

namespace halvo {

// The module's own font.
inline const std::vector<std::uint8_t>& TestFont() {
  static const auto bytes = test::ReadBytes(HALVO_SOURCE_DIR "/res/fonts/DejaVuSans.ttf");
  return bytes;
}

}  // namespace halvo
