/*
 * Does the vector and matrix arithmetic that is more than a line, and converts between rotations
 * and heading, pitch and bank angles in radians.
 */
#include "host/math.h"

#include <algorithm>
#include <cmath>

namespace host {

double Vector::Length() const {
  return std::sqrt(SquaredLength());
}

Vector Vector::Normalized() const {
  const double length = Length();
  // A vector without length gives zeros instead of dividing by zero.
  return length > 0 ? Vector{x / length, y / length, z / length} : Vector{};
}

Matrix Matrix::Inverse() const {
  const double det = Dot(v1, Cross(v2, v3));
  // A matrix that flattens space has no inverse and gives the default matrix.
  if (det == 0 || !std::isfinite(det)) return {};
  const Vector r1 = Cross(v2, v3) * (1 / det);
  const Vector r2 = Cross(v3, v1) * (1 / det);
  const Vector r3 = Cross(v1, v2) * (1 / det);
  Matrix inverse{{}, {r1.x, r2.x, r3.x}, {r1.y, r2.y, r3.y}, {r1.z, r2.z, r3.z}};
  // The offset is turned by the inverse axes, which have to be in place by now.
  inverse.off = -inverse.Turn(off);
  return inverse;
}

Matrix RotationFromHpb(const Vector& hpb) {
  const double ch = std::cos(hpb.x), sh = std::sin(hpb.x);
  const double cp = std::cos(hpb.y), sp = std::sin(hpb.y);
  const double cb = std::cos(hpb.z), sb = std::sin(hpb.z);
  const Matrix heading{{}, {ch, 0, sh}, {0, 1, 0}, {-sh, 0, ch}};
  const Matrix pitch{{}, {1, 0, 0}, {0, cp, -sp}, {0, sp, cp}};
  const Matrix bank{{}, {cb, -sb, 0}, {sb, cb, 0}, {0, 0, 1}};
  // Bank applies first, then pitch, then heading. HpbFromRotation depends on this order.
  return heading * (pitch * bank);
}

Vector HpbFromRotation(const Matrix& matrix) {
  const Vector v1 = matrix.v1.Normalized(), v2 = matrix.v2.Normalized(), v3 = matrix.v3.Normalized();
  // In the product above, v3 is (-sh * cp, sp, ch * cp), so this is the size of cp. Near zero,
  // heading and bank turn about the same axis, and the bank takes the whole turn.
  const double level = std::hypot(v3.x, v3.z);
  const double pitch = std::atan2(v3.y, level);
  // Below this the heading would be read from rounding errors.
  if (level < 1e-9) return {0, pitch, std::atan2(v2.x, v1.x)};
  // "0 -" rather than a sign: an angle of minus zero would show in texts.
  return {std::atan2(0 - v3.x, v3.z), pitch, std::atan2(0 - v1.y, v2.y)};
}

}  // namespace host
