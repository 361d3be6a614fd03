#pragma once

#include <algorithm>
#include <memory>

#include "host/bitmap.h"
#include "host/math.h"

namespace host {

// A picture with depth, painted at twice its size so that edges come out smooth. Set every pixel first.
class Raster {
 public:
  static constexpr int kScale = 2;

  Raster(int width, int height);
  int Width() const { return width_; }
  int Height() const { return height_; }
  // Of a place that may be too far off for a whole number: then any pixel beyond the picture.
  static int PixelAt(double place) {
    return place > -kFar ? static_cast<int>(std::min<double>(place, kFar)) : -kFar;
  }

  struct Corner {
    Vector place;  // x, y: pixels of the raster; z: distance from the camera, above zero
    Vector colour{1, 1, 1};
    double u = 0, v = 0;
  };
  struct Paint {
    double opacity = 1;
    bool depth_test = false;
    double nearer = 0;  // the part of its distance that it comes forward
    const Bitmap* bitmap = nullptr;
    // Only these rows are painted; more than there are does no harm. Threads may share a picture by rows.
    int first_row = 0;
    int last_row = 1 << 30;
  };

  void Set(int x, int y, const Vector& colour, double depth);
  void Line(const Corner& from, const Corner& to, const Paint& paint);
  void Triangle(const Corner& a, const Corner& b, const Corner& c, const Paint& paint);
  void Blend(int x, int y, const Vector& colour, double opacity);

  // Null when the host refuses the bitmap.
  std::unique_ptr<Bitmap> ToBitmap() const;

 private:
  static constexpr int kFar = 1 << 20;
  struct Pixel {
    float r, g, b, depth;
  };

  bool IsVisible(int x, int y, double depth, const Paint& paint) const;
  size_t Index(int x, int y) const {
    return static_cast<size_t>(y) * static_cast<size_t>(width_) + static_cast<size_t>(x);
  }

  int width_, height_;
  std::unique_ptr<Pixel[]> pixels_;
};

}  // namespace host
