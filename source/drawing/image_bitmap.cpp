/*
 * Copies pictures between the host's bitmaps and PixelImage, whose pixels follow each other row by
 * row without gaps. The image holds alpha beside the colours, while the bitmap takes and gives it
 * through calls of its own.
 */
#include "drawing/image_bitmap.h"

#include <algorithm>

namespace halvo {

std::unique_ptr<host::Bitmap> BitmapOfImage(const PixelImage& image) {
  auto bitmap = host::Bitmap::Create(image.width, image.height);
  if (!bitmap || (image.channels == 4 && !bitmap->AddAlpha())) return nullptr;
  const std::uint8_t* pixel = image.pixels.data();
  for (int y = 0; y < image.height; ++y) {
    std::uint8_t* target = bitmap->Row(y).data();
    for (int x = 0; x < image.width; ++x, pixel += image.channels) {
      // Reads three bytes whatever the channel count, so an image needs at least 3 channels.
      for (int c = 0; c < 3; ++c) *target++ = pixel[c];
      if (image.channels == 4) bitmap->SetAlpha(x, y, pixel[3]);
    }
  }
  return bitmap;
}

PixelImage ImageOfBitmap(const host::Bitmap& bitmap, std::int32_t channels) {
  PixelImage image{bitmap.Width(), bitmap.Height(), channels, {}};
  // The cast comes first to widen the whole product: 40000 x 30000 x 4 is more than 32 bits hold.
  image.pixels.resize(static_cast<std::size_t>(image.width) * image.height * channels);
  std::uint8_t* pixel = image.pixels.data();
  for (int y = 0; y < image.height; ++y) {
    const std::uint8_t* source = bitmap.Row(y).data();
    for (int x = 0; x < image.width; ++x, pixel += channels, source += 3) {
      std::copy_n(source, 3, pixel);
      if (channels == 4) pixel[3] = bitmap.Alpha(x, y);
    }
  }
  return image;
}

}  // namespace halvo
