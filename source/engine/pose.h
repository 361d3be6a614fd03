// Where something stands in the scene, as the host sees it: centimetres, Y up, left-handed.
// The engine's own calculations use Matrix4x4 (metres, Z up).
#pragma once

#include "engine/vector3d.h"

namespace halvo {

struct Pose {
  Vector3D off;
  Vector3D v1{1, 0, 0};
  Vector3D v2{0, 1, 0};
  Vector3D v3{0, 0, 1};

  friend constexpr bool operator==(const Pose&, const Pose&) = default;
};

}  // namespace halvo
