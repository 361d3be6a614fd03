// The engine's vector: three doubles, without a unit of its own.
#pragma once

namespace halvo {

struct Vector3D {
  double x = 0;
  double y = 0;
  double z = 0;

  friend constexpr bool operator==(const Vector3D&, const Vector3D&) = default;
  friend constexpr Vector3D operator+(const Vector3D& a, const Vector3D& b) {
    return {a.x + b.x, a.y + b.y, a.z + b.z};
  }
  friend constexpr Vector3D operator-(const Vector3D& a, const Vector3D& b) {
    return {a.x - b.x, a.y - b.y, a.z - b.z};
  }
  friend constexpr Vector3D operator-(const Vector3D& a) { return {-a.x, -a.y, -a.z}; }
  friend constexpr Vector3D operator*(const Vector3D& a, double f) { return {a.x * f, a.y * f, a.z * f}; }

  double Length() const;

  // These two throw std::invalid_argument: on a divisor of zero, on a vector whose squared length is zero.
  Vector3D Divide(double divisor) const;
  Vector3D Normalized() const;
};

constexpr double Dot(const Vector3D& a, const Vector3D& b) {
  return a.x * b.x + a.y * b.y + a.z * b.z;
}

constexpr double SquaredLength(const Vector3D& v) {
  return Dot(v, v);
}

constexpr Vector3D Cross(const Vector3D& a, const Vector3D& b) {
  return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}

}  // namespace halvo
