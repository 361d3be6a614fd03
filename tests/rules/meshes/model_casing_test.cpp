/*
 * Checks how the body and the lens of a projector model are fitted together when each may be a
 * mesh, a preset or absent. ResolveModelCasing measures the meshes, fills gaps with ordinary
 * shapes and offers what presets need in its procedural member. ResolveProceduralDbCasing settles
 * that part from shapes and measured bounds. In both, the mount is the middle of the body's front
 * face, and the body extends from there towards negative z.
 */
#include "rules/meshes/model_casing.h"

#include <gtest/gtest.h>

namespace halvo {
namespace {

// Two corners of a box are all that its bounds need.
MeshData Box(const quern::ModelPoint& smallest, const quern::ModelPoint& largest) {
  MeshData mesh;
  mesh.vertices = {smallest, largest, smallest};
  // A face needs three corners, so the first vertex is there twice; -1 marks the absent fourth
  // corner.
  mesh.faces = {{0, 1, 2, -1}};
  return mesh;
}

// A preset has no vertices to measure. The tests below use kind 0 for a body and kind 1 for a
// lens.
MeshData Preset(std::int32_t kind) {
  MeshData mesh;
  mesh.procedural = true;
  mesh.preset.kind = kind;
  return mesh;
}

TEST(ResolveProceduralDbCasing, ALensAloneIsBuiltAtTheOrigin) {
  const auto casing = ResolveProceduralDbCasing({}, LensShape{.l1 = 0.2}, {1, 0.5, 2}, {}, {}, false);
  EXPECT_FALSE(casing.build_body);
  EXPECT_TRUE(casing.build_lens);
  EXPECT_EQ(casing.mount, Vector3D{});
  EXPECT_TRUE(casing.has_mesh_shift);
  // A straight lens ends l1 in front of its mount, so moving the mesh back by 0.2 brings the exit
  // to the origin.
  EXPECT_EQ(casing.mesh_shift, (Vector3D{0, 0, -0.2}));
  EXPECT_EQ(casing.lens_protrusion, 0.2);
}

TEST(ResolveProceduralDbCasing, ABuiltBodyStandsBehindTheLensMesh) {
  const Bounds lens{{-0.05, -0.05, 0.1}, {0.05, 0.05, 0.3}, true};
  const auto casing = ResolveProceduralDbCasing(BodyShape{1, 0.5, 0.8}, {}, {}, {}, lens, true);
  EXPECT_TRUE(casing.build_body);
  EXPECT_FALSE(casing.build_lens);
  // The front face goes where the lens mesh begins, at z = 0.1, and the centre lies half the depth
  // of 0.8 behind it. The expected z is written as 0.1 - 0.4 because that difference is not the
  // same double as -0.3, and the comparison is exact.
  EXPECT_EQ(casing.mount, (Vector3D{0, 0, 0.1}));
  EXPECT_EQ(casing.body_box_origin, casing.mount);
  EXPECT_EQ(casing.body_center, (Vector3D{0, 0, 0.1 - 0.4}));
  EXPECT_EQ(casing.body_base, (Vector3D{0, -0.25, 0.1 - 0.4}));
  EXPECT_FALSE(casing.has_mesh_shift);
}

TEST(ResolveProceduralDbCasing, WithoutPresetsOnlyAKnownBodyGivesAMount) {
  EXPECT_EQ(ResolveProceduralDbCasing({}, {}, {1, 0.5, 2}, {}, {}, false).mount, Vector3D{});
  const auto casing = ResolveProceduralDbCasing({}, {}, {1, 0.5, 2}, Vector3D{1, 2, 3}, {}, false);
  // The face lies half the depth in front of the centre: 3 + 2 / 2 = 4. The call above has a size
  // but no centre, so its mount stays at the origin.
  EXPECT_EQ(casing.mount, (Vector3D{1, 2, 4}));
  EXPECT_EQ(casing.body_center, Vector3D{});
  EXPECT_EQ(casing.lens, kCasingLens);
}

TEST(ResolveModelCasing, AModelWithoutMeshesGetsAnOrdinaryBodyAndLens) {
  const ModelCasing casing = ResolveModelCasing(nullptr, nullptr);
  EXPECT_EQ(casing.body_size, (Vector3D{0.8, 0.4, 1.1}));
  EXPECT_TRUE(casing.fallback_body);
  // The pivot is at the bottom, half the height below and half the depth behind the front face.
  EXPECT_EQ(casing.base_pivot, (Vector3D{0, -0.2, -0.55}));
  EXPECT_EQ(casing.body_box_origin, Vector3D{});
  EXPECT_TRUE(casing.fallback_lens);
  EXPECT_EQ(casing.fallback_lens_params, (LensShape{.l1 = 0.05, .l2 = 0.05, .l3 = 0.05}));
  EXPECT_EQ(casing.fallback_lens_frame.lens_exit, (Vector3D{0, 0, 0.05}));
}

TEST(ResolveModelCasing, MeasuresBothMeshes) {
  const MeshData body = Box({-0.5, 0, -1}, {0.5, 0.005, 1});
  MeshData lens = Box({0, 0, 0}, {0.25, 0.125, 0.5});
  lens.box_origin = {true, {0.25, 0.5, 0.75}};
  lens.direction_point = {true, {1.25, 0.5, 0.75}};

  const ModelCasing casing = ResolveModelCasing(&body, &lens);
  EXPECT_EQ(casing.body_size, (Vector3D{1, 0.4, 2}));  // too flat to be a height
  EXPECT_FALSE(casing.fallback_body);
  EXPECT_EQ(casing.body_base, (Vector3D{0, 0, 0}));
  // The origin uses the measured bounds, not the replaced height: y is 0.005 / 2, and z is the
  // front of the box.
  EXPECT_EQ(casing.body_box_origin, (Vector3D{0, 0.0025, 1}));
  EXPECT_FALSE(casing.fallback_lens);
  // The diameter is the smaller of the two sides across the lens, 0.25 and 0.125.
  EXPECT_EQ(casing.lens_diameter, 0.125);
  EXPECT_EQ(casing.lens_protrusion, 0.5);
  // The direction point lies 1 along x from the box origin, so the model is turned to bring x onto
  // z. The origin (0.25, 0.5, 0.75) thereby becomes (-0.75, 0.5, 0.25), and the shift is its
  // negative.
  EXPECT_DOUBLE_EQ(casing.mesh_shift.x, 0.75);
  EXPECT_EQ(casing.mesh_shift.y, -0.5);
  EXPECT_DOUBLE_EQ(casing.mesh_shift.z, -0.25);
  EXPECT_NEAR(casing.proj_dir.z, 1, 1e-15);  // the model's x axis, turned
}

TEST(ResolveModelCasing, APresetReplacesTheMeshOfItsPart) {
  const MeshData body = Preset(0);
  const MeshData lens = Box({-0.1, -0.1, 0.2}, {0.1, 0.1, 0.5});
  const ModelCasing on_mesh = ResolveModelCasing(&body, &lens);
  EXPECT_TRUE(on_mesh.has_procedural_body);
  EXPECT_TRUE(on_mesh.fallback_body);
  EXPECT_TRUE(on_mesh.has_lens_mesh);
  EXPECT_FALSE(on_mesh.fallback_lens);
  EXPECT_DOUBLE_EQ(on_mesh.body_box_origin.z, 0.2);

  const ModelCasing alone = ResolveModelCasing(&body, nullptr);
  EXPECT_TRUE(alone.procedural.build_lens);
  EXPECT_FALSE(alone.has_lens_mesh);
  // A lens built beside a body preset is not a fallback lens, although no lens was given.
  EXPECT_FALSE(alone.fallback_lens);
  EXPECT_EQ(alone.mesh_shift, (Vector3D{0, 0, -0.05}));

  const MeshData body_mesh = Box({-1, -1, -2}, {1, 1, 0});
  const MeshData lens_preset = Preset(1);
  const ModelCasing mixed = ResolveModelCasing(&body_mesh, &lens_preset);
  EXPECT_TRUE(mixed.has_body_mesh);
  EXPECT_TRUE(mixed.has_procedural_lens);
  // The body mesh has its centre at z = -1 and a depth of 2, so its front face is at -1 + 1 = 0.
  EXPECT_EQ(mixed.procedural.mount, Vector3D{});
  EXPECT_EQ(mixed.lens_diameter, 0.1);
}

}  // namespace
}  // namespace halvo
