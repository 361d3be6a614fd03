// A frame or a general 4 x 4 matrix: columns 0 to 2 are the axes, column 3 is the origin.
#pragma once

#include <array>
#include <optional>

#include "engine/geometry/vector3d.h"

namespace halvo {

struct Matrix4x4 {
  std::array<std::array<double, 4>, 4> m{{{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}}};

  static constexpr Matrix4x4 Identity() { return {}; }
  static Matrix4x4 FromFrame(const Vector3D& origin, const Vector3D& x, const Vector3D& y, const Vector3D& z);

  Vector3D AxisX() const;
  Vector3D AxisY() const;
  Vector3D AxisZ() const;
  Vector3D Translation() const;

  // Neither uses row 3.
  Vector3D TransformPoint(const Vector3D& p) const {
    const auto row = [&](int r) { return m[r][0] * p.x + m[r][1] * p.y + m[r][2] * p.z + m[r][3]; };
    return {row(0), row(1), row(2)};
  }
  Vector3D TransformVector(const Vector3D& v) const;

  // Nothing when a pivot falls below 1e-12, whatever the size of the elements. The other one then throws
  // std::runtime_error.
  std::optional<Matrix4x4> InverseIfAny() const;
  Matrix4x4 Inverse() const;

  friend bool operator==(const Matrix4x4&, const Matrix4x4&) = default;
};

}  // namespace halvo
