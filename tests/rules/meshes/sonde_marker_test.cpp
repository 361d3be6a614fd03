/*
 * Builds the marker pin in its coarse and its detailed form and checks that both are closed and
 * equally large.
 */
#include "rules/meshes/sonde_marker.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "rules/meshes/surface.h"

namespace halvo {
namespace {

TEST(BuildSondeMarkerMesh, IsAClosedPinAtBothLevelsOfDetail) {
  struct Case {
    bool detailed;
    std::size_t points, faces;
    long triangles;
  };
  // The counts obey Euler's formula for a closed surface: 520 quads have 520 * 4 / 2 = 1040 edges,
  // and 522 - 1040 + 520 = 2.
  for (const Case& c : {Case{false, 257, 264, 18}, Case{true, 522, 520, 0}}) {
    SCOPED_TRACE(c.detailed);
    const FaceListMesh pin = BuildSondeMarkerMesh(c.detailed, 2);
    EXPECT_EQ(pin.points.size(), c.points);
    EXPECT_EQ(pin.faces.size(), c.faces);
    // A triangle is stored as a quad that repeats its third corner.
    EXPECT_EQ(std::ranges::count_if(pin.faces, [](const BuilderFace& f) { return f[2] == f[3]; }),
              c.triangles);
    ExpectClosed(pin.points, pin.faces);

    const auto [smallest, largest, valid] = MeshBounds(BuilderToMeshData(pin, -0.5));
    EXPECT_NEAR(smallest.x, -0.105, 1e-12);
    EXPECT_NEAR(largest.x, 0.137, 1e-12);
    EXPECT_NEAR(largest.y - smallest.y, 0.508, 1e-12);
    EXPECT_NEAR(smallest.z, -0.746, 1e-12);
    EXPECT_NEAR(largest.z, 0.254, 1e-12);
  }
}

}  // namespace
}  // namespace halvo
