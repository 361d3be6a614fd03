/*
 * Checks how the measures of a custom body and lens are brought into range and where the light
 * then leaves the lens. SanitizeCustomBody and ClampLensMount change both shapes in place, while
 * PlaceLensOnBody returns a placement with the mount, the exit, the direction and the axes. The
 * mount lies on the front face at z = 0, and a straight lens projects towards positive z.
 */
#include "rules/meshes/lens_placement.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <numbers>

namespace halvo {
namespace {

// NaN equals nothing, not even itself, so a result that still held it would fail the comparison
// with the finite expected values.
constexpr double kNoNumber = std::numeric_limits<double>::quiet_NaN();

// Sine and cosine of a quarter or half turn are not exact in floating point, so turned vectors
// need a tolerance.
void ExpectNear(const Vector3D& found, const Vector3D& expected) {
  EXPECT_NEAR(found.x, expected.x, 1e-15);
  EXPECT_NEAR(found.y, expected.y, 1e-15);
  EXPECT_NEAR(found.z, expected.z, 1e-15);
}

TEST(SanitizeCustomBody, LengthRulesFollowTheGivenLensType) {
  struct Case {
    LensShape given;
    LensShape expected;
  };
  const Case cases[] = {
      {{.type = 7, .diameter = 0.1, .l2 = 0.05}, {.type = 2, .diameter = 0.1, .l2 = 0.1 + 0.001}},
      {{.type = 1, .l1 = 0, .l2 = 0.05}, {.type = 1, .l1 = 0, .l2 = 0.05}},
      {{.type = 0, .l1 = 0, .l2 = 0, .l3 = 0}, {.type = 0, .l1 = 0.001, .l2 = 0.001, .l3 = 0.001}},
      {{.type = -3, .l1 = -1}, {.type = 0, .l1 = 0.001}},
      {{.diameter = 0.3, .rotation_deg = -90}, {.diameter = 0.2, .rotation_deg = 270}},
      {{.diameter = 0, .rotation_deg = 720}, {.diameter = 0.01, .rotation_deg = 0}},
      {{.rotation_deg = -1e-20}, {.rotation_deg = 0}},
      {{.diameter = kNoNumber, .l1 = kNoNumber, .rotation_deg = kNoNumber}, {.diameter = 0.2, .l1 = 0.001}},
  };
  // The type is held to 0..2, and l2 of a type 2 lens must exceed the diameter: 0.1 + 0.001. Type
  // 1 may keep an l1 of 0, type 0 may not. Angles wrap, so -90 becomes 270. An angle of -1e-20
  // plus 360 rounds to 360, which must still end as 0.
  for (const Case& c : cases) {
    SCOPED_TRACE(&c - cases);
    BodyShape body{0.5, 0.2, 0};
    LensShape lens = c.given;
    SanitizeCustomBody(body, lens);
    EXPECT_EQ(body, (BodyShape{0.5, 0.2, 0.01}));
    EXPECT_EQ(lens, c.expected);
  }
}

TEST(ClampLensMount, KeepsTheLensOnTheFace) {
  BodyShape body{.width = 0, .height = 0, .lens_offset_x = 5, .lens_offset_y = -5};
  LensShape lens{.diameter = 0};
  ClampLensMount(body, lens);
  // The empty face counts as 0.8 by 0.4. Half of it less the lens radius limits the offsets: 0.4 -
  // 0.05 = 0.35 and 0.2 - 0.05 = 0.15.
  EXPECT_EQ(lens.diameter, 0.1);
  EXPECT_DOUBLE_EQ(body.lens_offset_x, 0.35);
  EXPECT_DOUBLE_EQ(body.lens_offset_y, -0.15);
}

TEST(ClampLensMount, KeepsABentLensClearOfTheBody) {
  BodyShape body{.lens_offset_y = -0.05};
  LensShape lens{.type = 2, .diameter = 0.1, .l2 = 0.12};
  ClampLensMount(body, lens);
  EXPECT_DOUBLE_EQ(lens.l2, 0.151);
}

TEST(PlaceLensOnBody, FollowsTheBendOfEachLensType) {
  struct Case {
    LensShape lens;
    Vector3D exit;
    Vector3D direction;
  };
  const Case cases[] = {
      {{.type = 0, .l1 = 0.2}, {0, 0, 0.2}, {0, 0, 1}},
      {{.type = 1, .l1 = 0.05}, {0, 0.3, 0.1}, {0, 1, 0}},
      {{.type = 1, .l1 = 0.05, .rotation_deg = 90}, {-0.3, 0, 0.1}, {-1, 0, 0}},
      {{.type = 2, .l1 = 0.25, .rotation_deg = 180}, {0, -0.2, 0.1}, {0, 0, -1}},
      {{.type = 1, .l1 = 0.05, .rotation_deg = -30}, {0, 0.3, 0.1}, {0, 1, 0}},
      {{.type = 1, .l1 = 0.05, .rotation_deg = 400}, {0, 0.3, 0.1}, {0, 1, 0}},
  };
  // Here angles do not wrap as in SanitizeCustomBody: -30 and 400 give the same exit as 0, where
  // wrapping would turn the lens to 330 and 40.
  for (const Case& c : cases) {
    SCOPED_TRACE(&c - cases);
    const LensPlacement placement = PlaceLensOnBody({}, c.lens);
    ExpectNear(placement.lens_exit, c.exit);
    ExpectNear(placement.proj_dir, c.direction);
  }
}

TEST(PlaceLensOnBody, HoldsTheMountOnTheFaceAndRollsTheLensUpright) {
  const LensPlacement placement = PlaceLensOnBody({.lens_offset_x = 1, .lens_offset_y = 0.1}, {});
  EXPECT_DOUBLE_EQ(placement.cx, 0.35);
  EXPECT_EQ(placement.cy, 0.1);
  EXPECT_EQ(placement.lens_origin, (Vector3D{placement.cx, placement.cy, 0}));
  EXPECT_EQ(placement.roll_rad, -std::numbers::pi / 2);
  // The axes stay right-handed: (0, 1, 0) x (1, 0, 0) = (0, 0, -1).
  ExpectNear(placement.lens_axis_x, {0, 1, 0});
  ExpectNear(placement.lens_axis_y, {1, 0, 0});
  ExpectNear(placement.lens_axis_z, {0, 0, -1});
}

}  // namespace
}  // namespace halvo
