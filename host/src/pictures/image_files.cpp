/*
 * Tells the kind of a picture from its first bytes and hands it to the matching decoder, and
 * converts between PNG bytes and a Bitmap through libpng's simplified interface. Pixels cross
 * between libpng and the Bitmap in a packed buffer of whole rows, one row at a time through
 * ReadPixels and WritePixels. A failure comes back as null when decoding and as an empty vector
 * when encoding.
 */
#include "image_files.h"

#include <png.h>

#include <algorithm>
#include <string_view>

namespace host {
namespace {

bool StartsWith(std::span<const std::uint8_t> file, std::string_view magic) {
  // The size goes first, since std::equal does not know where the file ends. The cast below
  // matters where char is signed: '\x89' would be -119 there and not equal the byte 137.
  return file.size() >= magic.size() &&
         std::equal(magic.begin(), magic.end(), file.begin(), [](char expected, std::uint8_t byte) {
           return static_cast<std::uint8_t>(expected) == byte;
         });
}

// Frees what libpng holds for a picture, also after an error.
struct PngImage : png_image {
  PngImage() : png_image{} { version = PNG_IMAGE_VERSION; }
  ~PngImage() { png_image_free(this); }
};

}  // namespace

std::unique_ptr<Bitmap> DecodeImage(std::span<const std::uint8_t> file) {
  if (StartsWith(file, "\x89PNG")) return DecodePng(file);
  if (StartsWith(file, "\xFF\xD8")) return DecodeJpeg(file);
  // The lengths are given because both marks hold a zero byte: without them the views would end
  // there, after 3 and 2 characters.
  if (StartsWith(file, {"II*\0", 4}) || StartsWith(file, {"MM\0*", 4})) return DecodeTiff(file);
  return nullptr;
}

void ReadPixels(Bitmap& bitmap, int y, const std::uint8_t* pixels, int channels) {
  for (int x = 0; x < bitmap.Width(); ++x, pixels += channels) {
    bitmap.SetPixel(x, y, {pixels[0], pixels[1], pixels[2]});
    if (channels == 4) bitmap.SetAlpha(x, y, pixels[3]);
  }
}

void WritePixels(const Bitmap& bitmap, int y, std::uint8_t* pixels) {
  const int channels = ChannelsOf(bitmap);
  for (int x = 0; x < bitmap.Width(); ++x, pixels += channels) {
    const Rgb8 colour = bitmap.Pixel(x, y);
    pixels[0] = colour.r;
    pixels[1] = colour.g;
    pixels[2] = colour.b;
    if (channels == 4) pixels[3] = bitmap.Alpha(x, y);
  }
}

std::unique_ptr<Bitmap> DecodePng(std::span<const std::uint8_t> file) {
  PngImage image;
  if (!png_image_begin_read_from_memory(&image, file.data(), file.size())) return nullptr;
  const int channels = image.format & PNG_FORMAT_FLAG_ALPHA ? 4 : 3;
  image.format = channels == 4 ? PNG_FORMAT_RGBA : PNG_FORMAT_RGB;
  image.flags |= PNG_IMAGE_FLAG_16BIT_sRGB;

  auto bitmap = Bitmap::Create(static_cast<int>(image.width), static_cast<int>(image.height));
  if (!bitmap || (channels == 4 && !bitmap->AddAlpha())) return nullptr;
  // Needs the format chosen above, which sets the bytes per pixel: 10 by 4 pixels take 160 bytes
  // as RGBA and 120 as RGB.
  std::vector<std::uint8_t> pixels(PNG_IMAGE_SIZE(image));
  if (!png_image_finish_read(&image, nullptr, pixels.data(), 0, nullptr)) return nullptr;
  const std::size_t stride = PNG_IMAGE_ROW_STRIDE(image);
  for (int y = 0; y < bitmap->Height(); ++y) ReadPixels(*bitmap, y, &pixels[y * stride], channels);
  return bitmap;
}

std::vector<std::uint8_t> EncodePng(const Bitmap& bitmap) {
  PngImage image;
  image.width = static_cast<png_uint_32>(bitmap.Width());
  image.height = static_cast<png_uint_32>(bitmap.Height());
  image.format = bitmap.HasAlpha() ? PNG_FORMAT_RGBA : PNG_FORMAT_RGB;
  std::vector<std::uint8_t> pixels(PNG_IMAGE_SIZE(image));
  const std::size_t stride = PNG_IMAGE_ROW_STRIDE(image);
  for (int y = 0; y < bitmap.Height(); ++y) WritePixels(bitmap, y, &pixels[y * stride]);

  png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(image);
  std::vector<std::uint8_t> file(size);
  // `size` goes in as the upper bound and comes back as the number of bytes written, to which the
  // vector is then cut.
  if (!png_image_write_to_memory(&image, file.data(), &size, 0, pixels.data(), 0, nullptr)) return {};
  file.resize(size);
  return file;
}

}  // namespace host
