// What a closed surface must be, whatever it shows.
#pragma once

#include <gtest/gtest.h>

#include <map>
#include <utility>

#include "rules/meshes/mesh_data.h"

namespace halvo {

// Every edge must have a face on both sides, which run along it in opposite directions. With all faces turned
// outwards by the right-hand rule, the volume is positive.
inline void ExpectClosed(const std::vector<Vector3D>& points, const std::vector<BuilderFace>& faces) {
  std::map<std::pair<std::int32_t, std::int32_t>, int> edges;
  double volume = 0;
  for (const BuilderFace& face : faces) {
    const int corners = face[3] == kNoCorner || face[3] == face[2] ? 3 : 4;
    for (int i = 0; i < corners; ++i) ++edges[{face[i], face[(i + 1) % corners]}];
    for (int i = 2; i < corners; ++i) {
      volume += Dot(points[face[0]], Cross(points[face[i - 1]], points[face[i]])) / 6;
    }
  }
  int faults = 0;
  for (const auto& [edge, count] : edges) {
    const auto back = edges.find({edge.second, edge.first});
    faults += count != 1 || back == edges.end();
  }
  EXPECT_EQ(faults, 0);
  EXPECT_GT(volume, 0);
}

// A MeshData mirrors its surface and turns its faces, so the same rule holds in it.
inline void ExpectClosed(const MeshData& mesh) {
  std::vector<Vector3D> points;
  for (const auto& vertex : mesh.vertices) points.push_back(ToVector(vertex));
  ExpectClosed(points, mesh.faces);
}

}  // namespace halvo
