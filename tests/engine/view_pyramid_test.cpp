/*
 * Builds the view volume of a camera and asks whether small cubes reach into it, with centres
 * placed just inside and just outside its sides, and then repeats one refused cube with a margin.
 */
#include "engine/geometry/view_pyramid.h"

#include <gtest/gtest.h>

namespace halvo {
namespace {

BoxCorners Cube(const Vector3D& centre, double half) {
  BoxCorners corners;
  for (std::size_t i = 0; i < corners.size(); ++i) {
    // Bits 0, 1 and 2 of i choose the signs of x, y and z: i = 5 gives (half, -half, half).
    corners[i] = centre + Vector3D{i & 1 ? half : -half, i & 2 ? half : -half, i & 4 ? half : -half};
  }
  return corners;
}

TEST(ViewPyramidTest, HoldsWhatReachesIntoIt) {
  // Looks along +X from (10, 0, 0); half as wide as it is far. The length of its axes doesn't matter.
  const Pose camera{{10, 0, 0}, {0, 0, -3}, {0, 3, 0}, {3, 0, 0}};
  const ViewPyramid pyramid = BuildCameraFrustum(camera, {-0.5, 0.5, -0.25, 0.25, 0.5, 0.25}, 0);
  // At x = 110 the camera is 100 away, so the sides lie near z = ±50 and y = ±25. A cube at z =
  // 50.5 reaches in to 49.5; one at 53 ends at 52.
  const struct {
    Vector3D centre;
    bool seen;
  } cases[] = {
      {{110, 0, 0}, true},    {{110, 0, 50.5}, true}, {{110, 0, -50.5}, true}, {{110, 0, 53}, false},
      {{110, 25.5, 0}, true}, {{110, 28, 0}, false},  {{110, -28, 0}, false},  {{9.5, 0, 0}, true},
      {{8, 0, 0}, false},     {{-100, 0, 0}, false},
  };
  for (const auto& [centre, seen] : cases) {
    EXPECT_EQ(BoxInFrustum(pyramid, Cube(centre, 1)), seen) << centre.x << ' ' << centre.y << ' ' << centre.z;
  }
  const ViewPyramid wider = BuildCameraFrustum(camera, {-0.5, 0.5, -0.25, 0.25, 0.5, 0.25}, 0.1);
  EXPECT_TRUE(BoxInFrustum(wider, Cube({110, 0, 53}, 1)));
}

}  // namespace
}  // namespace halvo
