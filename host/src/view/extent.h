/*
 * Helpers for boxes along the axes: the lower and upper bounds of two points, the corners of a
 * box, and a box that grows with each point added.
 */
#pragma once

#include <algorithm>
#include <array>

#include "host/object.h"

namespace host {

inline Vector Lowest(const Vector& a, const Vector& b) {
  return {std::min(a.x, b.x), std::min(a.y, b.y), std::min(a.z, b.z)};
}
inline Vector Highest(const Vector& a, const Vector& b) {
  return {std::max(a.x, b.x), std::max(a.y, b.y), std::max(a.z, b.z)};
}

inline std::array<Vector, 8> CornersOf(const BoundingBox& box) {
  std::array<Vector, 8> corners;
  const Vector& half = box.half_size;
  // Each bit of i picks the side on one axis: 5 is binary 101, so +x, -y, +z.
  for (unsigned i = 0; i < corners.size(); ++i) {
    corners[i] = box.centre +
                 Vector((i & 1) ? half.x : -half.x, (i & 2) ? half.y : -half.y, (i & 4) ? half.z : -half.z);
  }
  return corners;
}

// The box around every point it was shown.
class Extent {
 public:
  void Add(const Vector& point) {
    // The first point replaces the initial values, or the box would take in the origin as well.
    low_ = is_empty_ ? point : Lowest(low_, point);
    high_ = is_empty_ ? point : Highest(high_, point);
    is_empty_ = false;
  }
  BoundingBox Box() const { return {(low_ + high_) * 0.5, (high_ - low_) * 0.5}; }

 private:
  bool is_empty_ = true;
  Vector low_, high_;
};

}  // namespace host
