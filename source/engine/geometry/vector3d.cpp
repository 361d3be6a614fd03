/*
 * Holds the vector operations that need a square root or can throw. They refuse exactly zero, so a
 * caller that must avoid tiny lengths has to test for them first, as LookAtMatrix does.
 */
#include "engine/geometry/vector3d.h"

#include <cmath>
#include <stdexcept>

namespace halvo {

double Vector3D::Length() const {
  return std::sqrt(x * x + y * y + z * z);
}

Vector3D Vector3D::Divide(double divisor) const {
  if (divisor == 0) throw std::invalid_argument("Vector3D: division by zero");
  return {x / divisor, y / divisor, z / divisor};
}

Vector3D Vector3D::Normalized() const {
  const double length = Length();
  if (length == 0) throw std::invalid_argument("Vector3D: cannot normalize zero vector");
  return {x / length, y / length, z / length};
}

}  // namespace halvo
