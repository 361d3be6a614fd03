// Anti-aliased black strokes on a white picture. A stroke only ever darkens, so the order doesn't matter.
// Everything in pixels.
#pragma once

#include <cstdint>
#include <utility>

#include "rules/pictures/pixel_image.h"

namespace halvo {

struct PixelPoint {
  double x = 0;
  double y = 0;
};

// Right and bottom are exclusive.
struct ClipRect {
  std::int32_t x0 = 0;
  std::int32_t y0 = 0;
  std::int32_t x1 = 0;
  std::int32_t y1 = 0;
};

class GreyCanvas {
 public:
  GreyCanvas(std::int32_t width, std::int32_t height);

  // Strokes leave everything outside alone. The rectangle must lie within the picture.
  void SetClip(const ClipRect& clip) { clip_ = clip; }

  // The outer edge of the stroke lies on the rectangle. Nothing is drawn when the stroke would fill it.
  void StrokeRoundedRect(const PixelPoint& from, const PixelPoint& to, double width, double corner_radius);

  // The outer edge of the stroke lies on the circle. Nothing is drawn when the stroke would fill it.
  void StrokeRing(const PixelPoint& centre, double radius, double width);

  void StrokeSegment(const PixelPoint& from, const PixelPoint& to, double width);

  const GreyImage& image() const { return image_; }
  GreyImage TakeImage() && { return std::move(image_); }

 private:
  template <class Coverage>
  void PaintRow(std::int32_t row, double from, double to, const Coverage& coverage);

  GreyImage image_;
  ClipRect clip_;
};

}  // namespace halvo
