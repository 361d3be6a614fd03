#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "host/location.h"

namespace host {

struct Rgb8 {
  std::uint8_t r = 0, g = 0, b = 0;
  bool operator==(const Rgb8&) const = default;
};

enum class ImageFormat : std::int32_t { kTiff = 1100, kPng = 1023671 };

// A picture of 8-bit RGB with an optional alpha channel (not multiplied into the colours). The top row
// comes first.
class Bitmap {
 public:
  // Black. Null when the host refuses it, a side is below 1 or the picture would be absurdly large.
  static std::unique_ptr<Bitmap> Create(int width, int height);

  // PNG, JPEG and TIFF, recognised by their content. Null when there is no readable picture.
  static std::unique_ptr<Bitmap> Load(const Location& location);
  static std::unique_ptr<Bitmap> Load(std::span<const std::uint8_t> file);

  bool Save(const Location& location, ImageFormat format) const;

  int Width() const { return width_; }
  int Height() const { return height_; }

  // Three bytes a pixel, without padding.
  std::span<std::uint8_t> Row(int y);
  std::span<const std::uint8_t> Row(int y) const;

  // Outside the picture a pixel reads as black and opaque, and a write does nothing.
  Rgb8 Pixel(int x, int y) const;
  void SetPixel(int x, int y, Rgb8 colour);

  // Transparent at first. False when the host refuses it.
  bool AddAlpha();
  bool HasAlpha() const { return !alpha_.empty(); }
  std::uint8_t Alpha(int x, int y) const;
  void SetAlpha(int x, int y, std::uint8_t alpha);

 private:
  Bitmap(int width, int height);
  bool Contains(int x, int y) const { return x >= 0 && y >= 0 && x < width_ && y < height_; }
  std::size_t Index(int x, int y) const { return static_cast<std::size_t>(y) * width_ + x; }

  int width_;
  int height_;
  std::vector<std::uint8_t> rgb_;
  std::vector<std::uint8_t> alpha_;
};

}  // namespace host
