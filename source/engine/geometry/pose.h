// Where something stands in the scene, as the host sees it: centimetres, Y up, left-handed.
// The engine's own calculations use Matrix4x4 (metres, Z up).
#pragma once

#include "engine/geometry/vector3d.h"

namespace halvo {

struct Pose {
  Vector3D off;
  Vector3D v1{1, 0, 0};
  Vector3D v2{0, 1, 0};
  Vector3D v3{0, 0, 1};

  friend constexpr bool operator==(const Pose&, const Pose&) = default;
};

constexpr Vector3D ToWorld(const Pose& pose, const Vector3D& p) {
  return pose.off + pose.v1 * p.x + pose.v2 * p.y + pose.v3 * p.z;
}

// A pose that flattens space has no inverse: the point comes back as it is.
constexpr Vector3D ToLocal(const Pose& pose, const Vector3D& p) {
  const Vector3D across = Cross(pose.v2, pose.v3);
  const double volume = Dot(pose.v1, across);
  if (volume == 0) return p;
  const Vector3D d = p - pose.off;
  return {Dot(across, d) / volume, Dot(Cross(pose.v3, pose.v1), d) / volume,
          Dot(Cross(pose.v1, pose.v2), d) / volume};
}

}  // namespace halvo
