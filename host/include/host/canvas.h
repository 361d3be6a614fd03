#pragma once

#include <memory>
#include <string_view>

#include "host/bitmap.h"
#include "host/pixels.h"

namespace host {

// A drawing surface without antialiasing. Corners are inclusive pixels, y runs downwards. Later shapes
// cover earlier ones.
class Canvas {
 public:
  // Black. Null when the host refuses it or a side is below 1.
  static std::unique_ptr<Canvas> Create(int width, int height);
  ~Canvas();
  Canvas(const Canvas&) = delete;
  Canvas& operator=(const Canvas&) = delete;

  using Point = host::Point;

  void SetColour(Rgb8 colour);
  void FillRectangle(Point corner, Point opposite);
  void FillEllipse(Point corner, Point opposite);
  void FillPolygon(std::span<const Point> points);
  void SetPixel(int x, int y, Rgb8 colour);
  Rgb8 Pixel(int x, int y) const;

  // A copy of what has been drawn, opaque. Null when the host refuses the bitmap.
  std::unique_ptr<Bitmap> ToBitmap() const;

  // Text as the host writes it over the viewport.
  static int TextWidth(std::string_view text);
  static int TextHeight();

 private:
  Canvas() = default;
  struct Surface;
  std::unique_ptr<Surface> surface_;
};

}  // namespace host
