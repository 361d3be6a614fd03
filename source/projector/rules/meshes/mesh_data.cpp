/*
 * Scales a built mesh, mirrors it along Z and measures the extent of the result.
 */
#include "projector/rules/meshes/mesh_data.h"

#include <algorithm>

namespace halvo {

MeshData BuilderToMeshData(const FaceListMesh& built, double scale) {
  MeshData mesh;
  mesh.vertices.reserve(built.points.size());
  for (const Vector3D& p : built.points) mesh.vertices.push_back({p.x * scale, p.y * scale, -p.z * scale});

  mesh.faces.reserve(built.faces.size());
  for (const auto& [a, b, c, d] : built.faces) {
    // Mirroring turns faces inside out, so the corners run the other way: a, b, c, d becomes a, d,
    // c, b.
    mesh.faces.push_back(d == kNoCorner ? BuilderFace{a, c, b, kNoCorner} : BuilderFace{a, d, c, b});
  }
  return mesh;
}

Bounds MeshBounds(const MeshData& mesh) {
  if (mesh.vertices.empty()) return {};

  // Starting from the first vertex instead of zero keeps the origin out of a box that doesn't
  // contain it.
  Bounds bounds{ToVector(mesh.vertices.front()), ToVector(mesh.vertices.front()), true};
  for (const auto& [x, y, z] : mesh.vertices) {
    bounds.smallest = {std::min(bounds.smallest.x, x), std::min(bounds.smallest.y, y),
                       std::min(bounds.smallest.z, z)};
    bounds.largest = {std::max(bounds.largest.x, x), std::max(bounds.largest.y, y),
                      std::max(bounds.largest.z, z)};
  }
  return bounds;
}

}  // namespace halvo
