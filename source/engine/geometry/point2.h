// Points of a plane: images, lens shifts, flat pieces of a surface.
#pragma once

#include <vector>

#include "projectordatabase/records/circle_point.h"

namespace halvo {

using Point2 = quern::CirclePoint;

constexpr Point2 operator+(const Point2& a, const Point2& b) {
  return {a.x + b.x, a.y + b.y};
}
constexpr Point2 operator-(const Point2& a, const Point2& b) {
  return {a.x - b.x, a.y - b.y};
}
constexpr Point2 operator*(const Point2& a, double f) {
  return {a.x * f, a.y * f};
}
constexpr double Dot(const Point2& a, const Point2& b) {
  return a.x * b.x + a.y * b.y;
}
constexpr double SquaredLength(const Point2& a) {
  return Dot(a, a);
}
constexpr double Cross(const Point2& a, const Point2& b) {
  return a.x * b.y - a.y * b.x;
}

// Closed by its last point joining the first.
using Polygon2 = std::vector<Point2>;

}  // namespace halvo
