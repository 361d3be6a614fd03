// The scene counts in centimetres, the cases in metres. Where a calculation runs on values of the scene, the
// cases expect the rounding of the way there and back.
#pragma once

#include "engine/geometry/vector3d.h"

namespace halvo::parity {

constexpr double ThroughCentimetres(double metres) {
  return metres * 100 * 0.01;
}
constexpr Vector3D ThroughCentimetres(const Vector3D& metres) {
  return metres * 100 * 0.01;
}

}  // namespace halvo::parity
