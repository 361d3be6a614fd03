/*
 * Converts a parsed model's points, texture coordinates and faces into the host's mesh, dropping
 * the texture coordinates unless there is one for each point.
 */
#include "engine/stack/spec_mesh.h"

namespace halvo {

SpecMesh ModelToSpecMesh(const quern::ParsedModel3D& model, double scale) {
  SpecMesh mesh;
  mesh.points.reserve(model.vertices.size());
  for (const auto& [x, y, z] : model.vertices) mesh.points.push_back({x * scale, y * scale, -z * scale});

  if (model.uvs.size() == model.vertices.size()) {
    mesh.uvs.reserve(model.uvs.size());
    for (const auto& [u, v] : model.uvs) mesh.uvs.push_back({u, v, 0});
  }

  mesh.polygons.reserve(model.faces.size());
  for (const auto& [a, b, c, d] : model.faces) {
    // A negative fourth index marks a triangle: 0, 1, 2 becomes 0, 2, 1, 1.
    const bool triangle = d < 0;
    mesh.polygons.push_back(triangle ? SpecMesh::Polygon{a, c, b, b} : SpecMesh::Polygon{a, d, c, b});
  }
  return mesh;
}

}  // namespace halvo
