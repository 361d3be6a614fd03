// What a camera sees, as a pyramid without a far end, and whether a box reaches into it.
#pragma once

#include <array>
#include <cstddef>

#include "engine/geometry/image_window.h"
#include "engine/geometry/pose.h"
#include "engine/geometry/space_box.h"

namespace halvo {

struct Plane {
  Vector3D normal;  // towards the inner side
  double offset = 0;

  constexpr bool IsInside(const Vector3D& point) const { return Dot(normal, point) + offset >= 0; }
};

using ViewPyramid = std::array<Plane, 5>;
using BoxCorners = std::array<Vector3D, 8>;

inline BoxCorners CornersOf(const SpaceBox& box) {
  BoxCorners corners;
  for (std::size_t i = 0; i < corners.size(); ++i) {
    corners[i] = {i & 1 ? box.high.x : box.low.x, i & 2 ? box.high.y : box.low.y,
                  i & 4 ? box.high.z : box.low.z};
  }
  return corners;
}

// The camera looks along its third axis; the lengths of its axes don't matter. The margin widens the window
// on each side, in parts of it.
ViewPyramid BuildCameraFrustum(const Pose& camera, const TangentWindow& window, double margin);

// Also true for some boxes that just miss an edge of the pyramid.
bool BoxInFrustum(const ViewPyramid& pyramid, const BoxCorners& corners);

}  // namespace halvo
