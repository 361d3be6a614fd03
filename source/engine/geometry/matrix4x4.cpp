/*
 * Builds, reads and inverts matrices that act on column vectors. Elements are stored by row, so
 * FromFrame writes each axis down a column, and the accessors collect it from three rows.
 */
#include "engine/geometry/matrix4x4.h"

#include <cmath>
#include <stdexcept>
#include <utility>

namespace halvo {

Matrix4x4 Matrix4x4::FromFrame(const Vector3D& origin, const Vector3D& x, const Vector3D& y,
                               const Vector3D& z) {
  return {{{{x.x, y.x, z.x, origin.x}, {x.y, y.y, z.y, origin.y}, {x.z, y.z, z.z, origin.z}, {0, 0, 0, 1}}}};
}

Vector3D Matrix4x4::AxisX() const {
  return {m[0][0], m[1][0], m[2][0]};
}
Vector3D Matrix4x4::AxisY() const {
  return {m[0][1], m[1][1], m[2][1]};
}
Vector3D Matrix4x4::AxisZ() const {
  return {m[0][2], m[1][2], m[2][2]};
}
Vector3D Matrix4x4::Translation() const {
  return {m[0][3], m[1][3], m[2][3]};
}

Vector3D Matrix4x4::TransformVector(const Vector3D& v) const {
  const auto row = [&](int r) { return m[r][0] * v.x + m[r][1] * v.y + m[r][2] * v.z; };
  return {row(0), row(1), row(2)};
}

std::optional<Matrix4x4> Matrix4x4::InverseIfAny() const {
  // Gauss-Jordan elimination on [M | I].
  std::array<std::array<double, 8>, 4> a{};
  for (int r = 0; r < 4; ++r) {
    for (int c = 0; c < 4; ++c) a[r][c] = m[r][c];
    a[r][4 + r] = 1;
  }
  for (int i = 0; i < 4; ++i) {
    int pivot = i;
    for (int r = i + 1; r < 4; ++r) {
      // The largest element left in the column becomes the divisor, which keeps rounding errors
      // small and copes with a zero on the diagonal.
      if (std::abs(a[r][i]) > std::abs(a[pivot][i])) pivot = r;
    }
    if (std::abs(a[pivot][i]) < 1e-12) return std::nullopt;
    // Whole rows of eight change places, so the right half follows and the inverse needs no
    // reordering.
    std::swap(a[pivot], a[i]);

    // Copied, because the first step of the loop turns this element into 1.
    const double divisor = a[i][i];
    for (int j = i; j < 8; ++j) a[i][j] /= divisor;
    for (int k = 0; k < 4; ++k) {
      if (k == i) continue;
      const double f = a[k][i];
      a[k][i] -= a[i][i] * f;
      // Starts after the pivot column, which is already cleared; the columns before it are zero in
      // the pivot row.
      for (int j = i + 1; j < 8; ++j) a[k][j] = a[i][j] * -f + a[k][j];
    }
  }
  Matrix4x4 inverse;
  for (int r = 0; r < 4; ++r) {
    for (int c = 0; c < 4; ++c) inverse.m[r][c] = a[r][4 + c];
  }
  return inverse;
}

Matrix4x4 Matrix4x4::Inverse() const {
  if (const auto inverse = InverseIfAny()) return *inverse;
  throw std::runtime_error("Matrix4x4: singular matrix, cannot invert");
}

}  // namespace halvo
