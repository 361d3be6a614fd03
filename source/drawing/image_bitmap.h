#pragma once

#include <memory>

#include "host/bitmap.h"
#include "rules/pictures/pixel_image.h"

namespace halvo {

// With an alpha channel where the image has one. Null for an empty image, or when the host refuses it.
std::unique_ptr<host::Bitmap> BitmapOfImage(const PixelImage& image);

// With 3 channels or 4; a bitmap without an alpha channel is opaque.
PixelImage ImageOfBitmap(const host::Bitmap& bitmap, std::int32_t channels);

}  // namespace halvo
