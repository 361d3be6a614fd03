// A box along the axes of space.
#pragma once

#include <algorithm>
#include <limits>

#include "engine/geometry/vector3d.h"

namespace halvo {

// Empty until something is added.
struct SpaceBox {
  // Inverted limits, so that the first point added replaces both, and adding an empty box changes
  // nothing.
  Vector3D low{kFar, kFar, kFar};
  Vector3D high{-kFar, -kFar, -kFar};

  friend constexpr bool operator==(const SpaceBox&, const SpaceBox&) = default;

  constexpr bool IsEmpty() const { return low.x > high.x; }
  constexpr Vector3D Centre() const { return (low + high) * 0.5; }
  // Negative and infinite for an empty box, so test IsEmpty first.
  constexpr Vector3D HalfSize() const { return (high - low) * 0.5; }

  constexpr void Add(const SpaceBox& other) {
    low = {std::min(low.x, other.low.x), std::min(low.y, other.low.y), std::min(low.z, other.low.z)};
    high = {std::max(high.x, other.high.x), std::max(high.y, other.high.y), std::max(high.z, other.high.z)};
  }
  constexpr void Add(const Vector3D& point) { Add(SpaceBox{point, point}); }

 private:
  // Finite rather than infinite: the centre of an empty box is then the origin and not NaN.
  static constexpr double kFar = std::numeric_limits<double>::max();
};

}  // namespace halvo
