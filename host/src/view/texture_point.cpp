/*
 * Finds the texture coordinates of a place on a triangle by weighing those of its corners.
 */
#include "texture_point.h"

namespace host {

Vector TexturePoint(const PolygonObject& mesh, const TriangleScene::Triangle& triangle, const Vector& place) {
  const auto* uvw = dynamic_cast<const UvwTag*>(mesh.FindTag(type::kUvwTag));
  const auto polygon = static_cast<size_t>(triangle.polygon);
  if (!uvw || polygon >= uvw->Corners().size()) return {};
  const auto& corners = uvw->Corners()[polygon];
  const Vector normal = Cross(triangle.b - triangle.a, triangle.c - triangle.a);
  const double area = normal.SquaredLength();
  // The weights of the second and third corner; at triangle.b they are 1 and 0.
  const double b = Dot(Cross(place - triangle.a, triangle.c - triangle.a), normal) / area;
  const double c = Dot(Cross(triangle.b - triangle.a, place - triangle.a), normal) / area;
  // The second half has corners 0, 2 and 3 of the polygon, the first 0, 1 and 2.
  const size_t second = triangle.is_second_half ? 2 : 1;
  return corners[0] * (1 - b - c) + corners[second] * b + corners[second + 1] * c;
}

}  // namespace host
