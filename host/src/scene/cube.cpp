/*
 * Builds a box of eight points and six quads from the object's size parameter, or nothing when no
 * mesh could be made.
 */
#include "cube.h"

namespace host {

BuildResult Cube::Build(Object& object, const BuildHelp*) {
  auto mesh = NewPolygonObject(8, 0);
  if (!mesh) return {};
  const Vector half = object.Data().GetVector(param::kCubeSize, Vector(200)) * 0.5;
  for (int i = 0; i < 8; ++i) {
    // Bits 0, 1 and 2 of i give the signs of x, y and z: corner 5, binary 101, lies at (half.x,
    // -half.y, half.z).
    mesh->Points()[static_cast<size_t>(i)] = {(i & 1) ? half.x : -half.x, (i & 2) ? half.y : -half.y,
                                              (i & 4) ? half.z : -half.z};
  }
  // Seen from outside, corners run clockwise.
  mesh->Polygons() = {{0, 2, 3, 1}, {4, 5, 7, 6}, {0, 4, 6, 2}, {1, 3, 7, 5}, {0, 1, 5, 4}, {2, 6, 7, 3}};
  return mesh;
}

}  // namespace host
