/*
 * Collects one byte of opacity per pixel, row by row, and has MaskIconImage make the icon from it.
 * The byte is the alpha or, without an alpha channel, the strongest colour: (0, 0, 200) counts as
 * 200 and black as empty.
 */
#include "drawing/white_icon.h"

#include <algorithm>

#include "drawing/image_bitmap.h"

namespace halvo {

std::unique_ptr<host::Bitmap> MakeWhiteIcon(const host::Bitmap* picture, std::int32_t size) {
  if (!picture) return nullptr;
  std::vector<std::uint8_t> mask;
  for (int y = 0; y < picture->Height(); ++y) {
    const auto row = picture->Row(y);
    for (int x = 0; x < picture->Width(); ++x) {
      const std::uint8_t* pixel = &row[std::size_t{3} * x];
      mask.push_back(picture->HasAlpha() ? picture->Alpha(x, y) : *std::max_element(pixel, pixel + 3));
    }
  }
  return BitmapOfImage(MaskIconImage(mask, picture->Width(), picture->Height(), size));
}

}  // namespace halvo
