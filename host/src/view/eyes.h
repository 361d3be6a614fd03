#pragma once

#include "host/viewport.h"

namespace host {

struct Eye {
  Vector place;
  Vector direction;  // of length 1
};

// The ways from the camera through the pixels of a view.
class Eyes {
 public:
  explicit Eyes(const View& view)
      : place_(view.CameraMatrix().off),
        first_(view.ScreenToWorld({0, 0, 1}) - place_),
        right_(view.ScreenToWorld({1, 0, 1}) - place_ - first_),
        down_(view.ScreenToWorld({0, 1, 1}) - place_ - first_),
        near_(view.NearClip()) {}
  const Vector& Place() const { return place_; }
  // From where the camera begins to see.
  Eye Through(double x, double y) const {
    const Vector way = first_ + right_ * x + down_ * y;  // 1 cm deep
    return {place_ + way * near_, way.Normalized()};
  }

 private:
  Vector place_, first_, right_, down_;
  double near_;
};

}  // namespace host
