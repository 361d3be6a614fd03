/*
 * Scales a builder's mesh into a MeshData, keeping the order of points and faces so that indices
 * into either stay valid, and measures a finished mesh.
 */
#include "rules/meshes/mesh_data.h"

#include "projectordatabase/catalogue/queries.h"

namespace halvo {

MeshData BuilderToMeshData(const FaceListMesh& built, double scale) {
  MeshData mesh;
  mesh.vertices.reserve(built.points.size());
  for (const Vector3D& p : built.points) mesh.vertices.push_back({p.x * scale, p.y * scale, -p.z * scale});

  mesh.faces.reserve(built.faces.size());
  for (const auto& [a, b, c, d] : built.faces) {
    // The first corner stays: 0, 1, 2, 3 becomes 0, 3, 2, 1.
    mesh.faces.push_back(d == kNoCorner ? BuilderFace{a, c, b, kNoCorner} : BuilderFace{a, d, c, b});
  }
  return mesh;
}

Bounds MeshBounds(const MeshData& mesh) {
  const quern::ModelExtents extents = quern::ComputeModelExtents(mesh.vertices);
  return {ToVector(extents.min), ToVector(extents.max), extents.valid};
}

}  // namespace halvo
