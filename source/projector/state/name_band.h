#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "host/bitmap.h"

namespace halvo {

// A projector's name, or its beginning, in the upper left corner of a texture, whose sides are powers of two.
struct NameBand {
  std::string name;
  std::int32_t width = 0;
  std::int32_t height = 0;
  std::int32_t inset = 0;

  std::shared_ptr<const host::Bitmap> texture = nullptr;  // null for a band that is too small to read
  double u = 0;                                           // the part of the texture that is used
  double v = 0;
};

}  // namespace halvo
