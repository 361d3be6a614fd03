// Places in the scene: centimetres, Y up, left-handed, objects look along their +Z axis.
#pragma once

namespace host {

struct Vector {
  double x = 0;
  double y = 0;
  double z = 0;

  constexpr Vector() = default;
  constexpr explicit Vector(double all) : x(all), y(all), z(all) {}
  constexpr Vector(double x_, double y_, double z_) : x(x_), y(y_), z(z_) {}

  constexpr Vector& operator+=(const Vector& b) { return *this = *this + b; }
  constexpr Vector& operator-=(const Vector& b) { return *this = *this - b; }

  friend constexpr bool operator==(const Vector&, const Vector&) = default;
  friend constexpr Vector operator+(const Vector& a, const Vector& b) {
    return {a.x + b.x, a.y + b.y, a.z + b.z};
  }
  friend constexpr Vector operator-(const Vector& a, const Vector& b) {
    return {a.x - b.x, a.y - b.y, a.z - b.z};
  }
  friend constexpr Vector operator-(const Vector& a) { return {-a.x, -a.y, -a.z}; }
  friend constexpr Vector operator*(const Vector& a, double f) { return {a.x * f, a.y * f, a.z * f}; }
  friend constexpr Vector operator*(double f, const Vector& a) { return a * f; }

  constexpr double SquaredLength() const { return x * x + y * y + z * z; }
  double Length() const;
  // A vector without length stays zero.
  Vector Normalized() const;
};

constexpr double Dot(const Vector& a, const Vector& b) {
  return a.x * b.x + a.y * b.y + a.z * b.z;
}
constexpr Vector Cross(const Vector& a, const Vector& b) {
  return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}

// An offset and three axes. `a * b` applies b first.
struct Matrix {
  Vector off;
  Vector v1{1, 0, 0};
  Vector v2{0, 1, 0};
  Vector v3{0, 0, 1};

  friend constexpr bool operator==(const Matrix&, const Matrix&) = default;

  // A direction: turned and scaled, not moved.
  constexpr Vector Turn(const Vector& d) const { return v1 * d.x + v2 * d.y + v3 * d.z; }
  friend constexpr Vector operator*(const Matrix& m, const Vector& point) { return m.off + m.Turn(point); }
  friend constexpr Matrix operator*(const Matrix& a, const Matrix& b) {
    return {a * b.off, a.Turn(b.v1), a.Turn(b.v2), a.Turn(b.v3)};
  }

  // A matrix that flattens space has no inverse; the identity is returned.
  Matrix Inverse() const;
  Vector Scale() const { return {v1.Length(), v2.Length(), v3.Length()}; }
};

// Heading, pitch and bank in radians, as x, y and z (the host's rotation order 6): the object is banked
// about Z, then pitched about X (positive looks up), then headed about Y (positive turns towards -X).
Matrix RotationFromHpb(const Vector& hpb);
// Ignores the scale of the axes. Looking straight up or down the heading is 0 and the bank holds the turn.
Vector HpbFromRotation(const Matrix& matrix);

}  // namespace host
