#pragma once

#include <memory>

#include "host/bitmap.h"

namespace halvo {

// A white copy of a picture, whose opacity is the picture's shape. Null without a picture, or for an empty
// one.
std::unique_ptr<host::Bitmap> MakeWhiteIcon(const host::Bitmap* picture, std::int32_t size);

}  // namespace halvo
