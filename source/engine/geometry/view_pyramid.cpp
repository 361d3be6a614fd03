/*
 * Builds a camera's view as five planes through the eye, normals pointing inwards, and tests boxes
 * against them. The side planes come from the window's tangents: a point is right of x0 when its x
 * is at least x0 times its depth.
 */
#include "engine/geometry/view_pyramid.h"

#include <algorithm>

namespace halvo {
namespace {

// An axis without length stays as it is.
Vector3D Unit(const Vector3D& v) {
  const double length = v.Length();
  return length > 0 ? v * (1 / length) : v;
}

}  // namespace

ViewPyramid BuildCameraFrustum(const Pose& camera, const TangentWindow& window, double margin) {
  const double dx = (window.x1 - window.x0) * margin, dy = (window.y1 - window.y0) * margin;
  const Vector3D x = Unit(camera.v1), y = Unit(camera.v2), z = Unit(camera.v3);
  const auto through_eye = [&](const Vector3D& direction) {
    const Vector3D normal = Unit(direction);
    return Plane{normal, -Dot(normal, camera.off)};
  };
  ViewPyramid pyramid{through_eye(z), through_eye(x - z * (window.x0 - dx)),
                      through_eye(z * (window.x1 + dx) - x), through_eye(y - z * (window.y0 - dy)),
                      through_eye(z * (window.y1 + dy) - y)};
  // Moves the front plane slightly ahead, so that the eye itself doesn't count as seen.
  pyramid[0].offset -= 1e-6;
  return pyramid;
}

bool BoxInFrustum(const ViewPyramid& pyramid, const BoxCorners& corners) {
  // A box is ruled out when all its corners lie outside one and the same plane.
  return std::ranges::all_of(pyramid, [&](const Plane& plane) {
    return std::ranges::any_of(corners, [&](const Vector3D& corner) { return plane.IsInside(corner); });
  });
}

}  // namespace halvo
