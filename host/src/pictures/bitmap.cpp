/*
 * Holds pictures as packed RGB bytes with an optional separate alpha plane, and loads and saves
 * them through the image codecs. Failures come back as null or false, and single-pixel access
 * outside the picture is ignored or gets a default.
 */
#include "host/bitmap.h"

#include <cstdint>

#include "headless/refusals.h"
#include "image_files.h"

namespace host {
namespace {

// 16384 by 16384 is exactly this many and still allowed.
constexpr std::int64_t kMostPixels = std::int64_t{1} << 28;

}  // namespace

std::unique_ptr<Bitmap> Bitmap::Create(int width, int height) {
  // Widened before multiplying, so that large sides can't overflow int.
  if (width < 1 || height < 1 || std::int64_t{width} * height > kMostPixels) return nullptr;
  if (IsRefused(Resource::kBitmap)) return nullptr;
  return std::unique_ptr<Bitmap>(new Bitmap(width, height));
}

std::unique_ptr<Bitmap> Bitmap::Load(const Location& location) {
  const auto file = ReadFile(location);
  return file ? Load(*file) : nullptr;
}

std::unique_ptr<Bitmap> Bitmap::Load(std::span<const std::uint8_t> file) {
  return DecodeImage(file);
}

bool Bitmap::Save(const Location& location, ImageFormat format) const {
  if (IsRefused(Resource::kSaving)) return false;
  const auto file = format == ImageFormat::kPng ? EncodePng(*this) : EncodeTiff(*this);
  // An empty encoding counts as a failure, and no file is written.
  return !file.empty() && WriteFile(location, file);
}

Bitmap::Bitmap(int width, int height)
    : width_(width), height_(height), rgb_(3 * static_cast<std::size_t>(width) * height) {}

std::span<std::uint8_t> Bitmap::Row(int y) {
  // Unlike the pixel methods, this doesn't check y; the caller must.
  return std::span(rgb_).subspan(3 * Index(0, y), 3 * static_cast<std::size_t>(width_));
}

std::span<const std::uint8_t> Bitmap::Row(int y) const {
  return std::span(rgb_).subspan(3 * Index(0, y), 3 * static_cast<std::size_t>(width_));
}

Rgb8 Bitmap::Pixel(int x, int y) const {
  if (!Contains(x, y)) return {};
  const std::uint8_t* pixel = &rgb_[3 * Index(x, y)];
  return {pixel[0], pixel[1], pixel[2]};
}

void Bitmap::SetPixel(int x, int y, Rgb8 colour) {
  if (!Contains(x, y)) return;
  std::uint8_t* pixel = &rgb_[3 * Index(x, y)];
  pixel[0] = colour.r;
  pixel[1] = colour.g;
  pixel[2] = colour.b;
}

bool Bitmap::AddAlpha() {
  if (IsRefused(Resource::kAlphaChannel)) return false;
  // One entry per pixel; a second call keeps the alpha already set.
  if (!HasAlpha()) alpha_.resize(rgb_.size() / 3);
  return true;
}

std::uint8_t Bitmap::Alpha(int x, int y) const {
  // Without an alpha plane, or outside, a pixel counts as opaque.
  return HasAlpha() && Contains(x, y) ? alpha_[Index(x, y)] : 255;
}

void Bitmap::SetAlpha(int x, int y, std::uint8_t alpha) {
  if (HasAlpha() && Contains(x, y)) alpha_[Index(x, y)] = alpha;
}

}  // namespace host
