/*
 * Checks the conversion of a parsed model into a mesh for the host: points are scaled and mirrored
 * in z, and faces are turned to match.
 */
#include "engine/stack/spec_mesh.h"

#include <gtest/gtest.h>

namespace halvo {
namespace {

TEST(SpecMesh, TurnsTheModelIntoTheHostsFrame) {
  quern::ParsedModel3D model;
  model.vertices = {{0.1, 0.2, 0.3}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
  model.uvs = {{0, 0}, {0.25, 0.5}, {1, 0}, {1, 1}};
  model.faces = {{0, 1, 2, 3}, {1, 2, 3, -1}};
  const SpecMesh mesh = ModelToSpecMesh(model, 100);

  EXPECT_EQ(mesh.points.at(0), (Vector3D{10, 20, -30}));
  EXPECT_EQ(mesh.uvs.at(1), (Vector3D{0.25, 0.5, 0}));
  // Mirroring would turn the faces inside out, so their order is reversed. A triangle repeats its
  // last index as the fourth.
  EXPECT_EQ(mesh.polygons, (std::vector<SpecMesh::Polygon>{{0, 3, 2, 1}, {1, 3, 2, 2}}));
}

TEST(SpecMesh, DropsUvsThatDoNotMatchThePoints) {
  quern::ParsedModel3D model;
  model.vertices = {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}};
  model.uvs = {{0, 0}, {1, 0}};
  model.faces = {{0, 1, 2, -1}};
  const SpecMesh mesh = ModelToSpecMesh(model, 1);
  EXPECT_TRUE(mesh.uvs.empty());
  EXPECT_EQ(mesh.polygons.size(), 1u);
}

}  // namespace
}  // namespace halvo
