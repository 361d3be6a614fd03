#pragma once

#include <algorithm>
#include <memory>

#include "host/bitmap.h"
#include "host/math.h"

namespace host {

// Some rows of a picture, with depth, painted at twice their size so that edges come out smooth. Set every
// pixel first. Places count from the whole picture's corner.
class Raster {
 public:
  static constexpr int kScale = 2;

  // In pixels of the picture: its width, and the rows from `first` up to `end`.
  Raster(int width, int first, int end);
  int Width() const { return width_; }
  int Top() const { return top_; }
  int Bottom() const { return bottom_; }  // the last row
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
  };

  void Set(int x, int y, const Vector& colour, double depth);
  void Line(const Corner& from, const Corner& to, const Paint& paint);
  void Triangle(const Corner& a, const Corner& b, const Corner& c, const Paint& paint);
  void Blend(int x, int y, const Vector& colour, double opacity);

  // Into the rows that it stands for.
  void WriteTo(Bitmap& picture) const;

 private:
  static constexpr int kFar = 1 << 20;
  struct Pixel {
    float r, g, b, depth;
  };

  bool IsOn(int x, int y) const { return x >= 0 && y >= top_ && x < width_ && y <= bottom_; }
  void Mix(int x, int y, const Vector& colour, double opacity);
  bool IsVisible(int x, int y, double depth, const Paint& paint) const;
  size_t Index(int x, int y) const {
    return static_cast<size_t>(y - top_) * static_cast<size_t>(width_) + static_cast<size_t>(x);
  }

  int width_, top_, bottom_;
  std::unique_ptr<Pixel[]> pixels_;
};

}  // namespace host
