/*
 * Builds box-shaped frames and checks that they are closed, have the outer size asked for and
 * tubes of the right width. The point and face counts show which variant was built, as tubes are
 * left out where they find no room.
 */
#include "rules/meshes/frame_mesh.h"

#include <gtest/gtest.h>

#include "rules/meshes/surface.h"

namespace halvo {
namespace {

TEST(BuildFrameMesh, IsClosedWithAndWithoutRoomForTubes) {
  struct Case {
    double width, height, depth, thickness;
    std::size_t points, faces;
  };
  const Case cases[] = {
      {2, 2, 2, 0.09, 336, 352},
      {2, 1, 0.5, 0, 304, 320},    // no tubes along the depth
      {2, 1, 0.5, 0.3, 304, 320},  // too thick: the same
      {0.5, 0.5, 0.5, 0.1, 240, 256},
  };
  for (const Case& c : cases) {
    SCOPED_TRACE(&c - cases);
    const FrameMeshResult frame = BuildFrameMesh(c.width, c.height, c.depth, c.thickness);
    ASSERT_TRUE(frame.ok);
    EXPECT_EQ(frame.mesh.vertices.size(), c.points);
    EXPECT_EQ(frame.mesh.faces.size(), c.faces);
    ExpectClosed(frame.mesh);
    // Compared exactly: the tubes lie inside the given size and add nothing to it.
    EXPECT_EQ(MeshBounds(frame.mesh).Extent(), (Vector3D{c.width, c.height, c.depth}));
  }
}

TEST(BuildFrameMesh, NeedsThreePositiveSizes) {
  EXPECT_FALSE(BuildFrameMesh(0, 1, 1, 0.1).ok);
  EXPECT_FALSE(BuildFrameMesh(1, 1, -1, 0.1).ok);
}

TEST(BuildFrameMesh, TubesHaveTheWidthThatWasAskedFor) {
  const FrameMeshResult frame = BuildFrameMesh(2, 2, 2, 0.25);
  for (const auto& [x, y, z] : frame.mesh.vertices) {
    // Tubes of 0.25 on a half size of 1 leave an opening up to 0.75; 0.7499 allows for rounding. A
    // point inside the opening on two axes would stand in the middle of a side.
    const int inside = (std::abs(x) < 0.7499) + (std::abs(y) < 0.7499) + (std::abs(z) < 0.7499);
    EXPECT_LE(inside, 1);  // along a tube only
  }
}

}  // namespace
}  // namespace halvo
