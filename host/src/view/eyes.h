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
        down_(view.ScreenToWorld({0, 1, 1}) - place_ - first_) {}
  Eye Through(double x, double y) const { return {place_, (first_ + right_ * x + down_ * y).Normalized()}; }

 private:
  Vector place_, first_, right_, down_;
};

}  // namespace host
