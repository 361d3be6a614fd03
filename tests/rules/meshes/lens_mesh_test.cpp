/*
 * Builds straight, bent and U-shaped lenses and checks errors, counts, exit and glass. The counts
 * are written as rings of points and faces around the tube, so a change in its profile shows as a
 * multiple of the segments. The glass is the last part of the face list, which is why one index is
 * enough to mark it.
 */
#include "rules/meshes/lens_mesh.h"

#include <gtest/gtest.h>

#include <limits>

#include "rules/meshes/surface.h"

namespace halvo {
namespace {

TEST(BuildLensMesh, RefusesSizesThatMakeNoLens) {
  struct Case {
    LensShape shape;
    const char* error;
  };
  // Some rows break two rules at once and so fix the order of the checks: the diameter comes
  // before the type, and L2 before L1 for the bent lens.
  const Case cases[] = {
      {{.type = 5, .diameter = 0}, "lens diameter must be > 0"},
      {{.diameter = std::numeric_limits<double>::quiet_NaN()}, "lens diameter must be > 0"},
      {{.type = 0, .l1 = 0}, "straight lens: L1 must be > 0"},
      {{.type = 1, .l1 = 0, .l2 = 0}, "bent lens: L2 must be > 0"},
      {{.type = 2, .l1 = 0}, "bent-180 lens: L1 must be > 0"},
      {{.type = 1, .l1 = 0.0499}, "bent-90 lens: L1 must be at least half the diameter"},
      {{.type = 2, .l2 = 0.1}, "bent-180 lens: L2 must exceed the diameter and L3 be > 0"},
      {{.type = 5}, "unknown lens type"},
  };
  for (const Case& c : cases) {
    const LensMeshResult lens = BuildLensMesh(c.shape, 24, 1);
    EXPECT_EQ(lens.error, c.error);
    EXPECT_FALSE(lens.ok);
    EXPECT_TRUE(lens.mesh.vertices.empty());
    // A refused lens has no faces, and -1 can't be mistaken for the first one.
    EXPECT_EQ(lens.glass_first_face, -1);
  }
}

TEST(BuildLensMesh, EveryLensIsClosedAndEndsWhereItsLengthsSay) {
  struct Case {
    LensShape shape;
    std::int32_t segments;
    std::int32_t bend_segments;
    std::size_t points;
    std::size_t faces;
    std::int32_t glass;
    Vector3D exit;
    Vector3D direction;
  };
  // A straight lens has 8 rings of points and 2 centres, 8 * 24 + 2 = 194, and 9 rings of faces,
  // the last two being glass from 7 * 24 = 168. Fewer than 3 segments become 3. A bend of at most
  // one segment adds one ring, one of n adds n + 1; type 2 bends twice, so 6 segments add 2 * 7 =
  // 14 rings.
  const Case cases[] = {
      {{}, 24, 1, 194, 216, 168, {0, 0, -0.2}, {0, 0, -1}},
      {{}, 0, 1, 3 * 8 + 2, 3 * 9, 3 * 7, {0, 0, -0.2}, {0, 0, -1}},
      {{.type = 1, .l1 = 0.05}, 24, 0, 194 + 24, 216 + 24, 168 + 24, {0.3, 0, -0.05}, {1, 0, 0}},
      {{.type = 1}, 24, 2, 194 + 72, 216 + 72, 168 + 72, {0.3, 0, -0.2}, {1, 0, 0}},
      {{.type = 2}, 24, 1, 194 + 48, 216 + 48, 168 + 48, {0.2, 0, -0.05}, {0, 0, 1}},
      {{.type = 2}, 24, 6, 194 + 24 * 14, 216 + 24 * 14, 168 + 24 * 14, {0.2, 0, -0.05}, {0, 0, 1}},
  };
  for (const Case& c : cases) {
    SCOPED_TRACE(&c - cases);
    const LensMeshResult lens = BuildLensMesh(c.shape, c.segments, c.bend_segments);
    ASSERT_TRUE(lens.ok) << lens.error;
    EXPECT_EQ(lens.mesh.vertices.size(), c.points);
    EXPECT_EQ(lens.mesh.faces.size(), c.faces);
    EXPECT_EQ(lens.glass_first_face, c.glass);
    // The exit may differ by rounding, but the direction has to be exact.
    EXPECT_NEAR((lens.lens_exit - c.exit).Length(), 0, 1e-15);
    EXPECT_EQ(lens.proj_dir, c.direction);
    ExpectClosed(lens.mesh);
  }
}

TEST(BuildLensMesh, AVeryShortLensHasNoFlange) {
  // The flange accounts for two of the nine rings of faces, and a lens this short does without it.
  EXPECT_EQ(BuildLensMesh({.l1 = 1e-6}, 24, 1).mesh.faces.size(), 24u * 7);
  EXPECT_EQ(BuildLensMesh({.l1 = 1e-4}, 24, 1).mesh.faces.size(), 24u * 9);
}

TEST(BuildLensMesh, MarksTheGlass) {
  const LensMeshResult lens = BuildLensMesh({}, 24, 1);
  EXPECT_EQ(lens.mesh.material_names, (std::vector<std::string>{"LensOff", "LensOn"}));
  ASSERT_EQ(lens.mesh.face_materials.size(), 216u);
  // Face 167 is the last of the housing and 168 the first of the glass; the values index the two
  // material names.
  EXPECT_EQ(lens.mesh.face_materials[167], 0);
  EXPECT_EQ(lens.mesh.face_materials[168], 1);
  EXPECT_EQ(lens.smooth_angle_deg, 40);
}

TEST(BuildLensMesh, KeepsTheNumberOfSegmentsWithinReason) {
  // The counts multiply, so taking them as given would overflow or exhaust the memory. They are
  // cut down silently and the lens still succeeds.
  const LensMeshResult lens = BuildLensMesh({.type = 2}, 2'000'000'000, 2'000'000'000);
  EXPECT_TRUE(lens.ok);
  EXPECT_LT(lens.mesh.faces.size(), 1'000'000u);
}

}  // namespace
}  // namespace halvo
