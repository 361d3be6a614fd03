/*
 * Pins down the numbers of the beam geometry with cases small enough to work out by hand: the
 * picture's rectangle at a distance, the cones, collars and gates around the beam, and the camera
 * and slide mappings that reproduce it. Most inputs are a throw ratio, the height as a fraction of
 * the width, and two shifts counted in picture widths. The width at a distance is the distance
 * divided by the ratio, and the other expected values build on that.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "engine/geometry/image_window.h"
#include "engine/geometry/projected_rect.h"
#include "engine/geometry/projection_cone.h"

namespace halvo {
namespace {

void ExpectRect(const ProjectedRect& r, const ProjectedRect& expected) {
  EXPECT_DOUBLE_EQ(r.cx, expected.cx);
  EXPECT_DOUBLE_EQ(r.cy, expected.cy);
  EXPECT_DOUBLE_EQ(r.half_w, expected.half_w);
  EXPECT_DOUBLE_EQ(r.half_h, expected.half_h);
  EXPECT_DOUBLE_EQ(r.distance, expected.distance);
}

TEST(ProjectedRect, GrowsWithTheDistanceButTheScreenDoesNot) {
  const ProjectionParams p{2, 0.5625, 1, 0.1, 0.2};
  // At 4 with a ratio of 2 the picture is 2 wide, so half_w is 1 and the shifts 0.1 and 0.2 move
  // the centre by 0.2 and 0.4.
  ExpectRect(ProjectedRectAt(p, 4), {0.2, 0.4, 1, 0.5625, 4});
  // The size comes from the fixed width of 1, but the centre still follows the beam, which is 2
  // wide here.
  ExpectRect(ProjectedScreenAt(p, 4), {0.2, 0.4, 0.5, 0.28125, 4});
  ExpectRect(ProjectedRectAt(p, 0), {});
  // A ratio of zero gives an empty rectangle that keeps its distance, while a distance of zero
  // clears all fields.
  ExpectRect(ProjectedRectAt({0, 0.5625, 1, 0.1, 0.2}, 4), {.distance = 4});
}

TEST(ProjectedRect, CornersAndImagePointsAgree) {
  const ProjectionParams p{2, 0.5625, 1, 0.1, 0.2};
  const Corners corners = ProjectedCorners(ProjectedRectAt(p, 4));
  EXPECT_DOUBLE_EQ(corners[0].x, -0.8);
  EXPECT_DOUBLE_EQ(corners[0].y, 0.9625);
  // The same order as the corners: upper left, upper right, lower right, lower left, in fractions
  // of the picture from its centre.
  const double uv[4][2] = {{-0.5, 0.5}, {0.5, 0.5}, {0.5, -0.5}, {-0.5, -0.5}};
  for (int i = 0; i < 4; ++i) {
    const Vector3D point = ImagePoint({}, {1, 0, 0}, {0, 1, 0}, {0, 0, -1}, p, 4, uv[i][0], uv[i][1]);
    EXPECT_LT((point - corners[i]).Length(), 1e-12) << i;
  }
}

TEST(ProjectedRect, AnotherLensKeepsEitherDistanceOrSize) {
  const ProjectionParams p{2, 0.5, 3, 0.1, 0.2};
  const LensChange held_distance = LensChangeFrames(p, true, 0, 2, 4);
  // The old ratio of 0 is replaced by 0.001 before dividing: 4 / 0.001 is 4000 wide.
  EXPECT_DOUBLE_EQ(held_distance.before.half_w, 2000);
  ExpectRect(held_distance.after, {0.2, 0.4, 1, 0.5, 4});
  // With the size held at a width of 3, the distance follows the ratio: 3 * 1 before and 3 * 2
  // after.
  const LensChange held_size = LensChangeFrames(p, false, 1, 2, 4);
  ExpectRect(held_size.before, {0.3, 0.6, 1.5, 0.75, 3});
  ExpectRect(held_size.after, {0.3, 0.6, 1.5, 0.75, 6});
}

TEST(StackUnitCone, MissesTheSharedCornersOnlyWhenItFallsShort) {
  const Corners shared{{{1, 2, -3}, {4, 5, -3}, {6, 7, -3}, {8, 9, -3}}};
  EXPECT_EQ(ConeOfStackUnit({0, 1, 0}, shared, false, 0, 0, 2, 0.5, 4).corners, shared);
  // The unit's own picture is 2 wide at 4. Its shift of 0.5 puts the centre at x = 1, so x runs
  // from 0 to 2, and y runs 0.5 to either side of the unit's height of 1.
  const Corners own = ConeOfStackUnit({0, 1, 0}, shared, true, 0.5, 0, 2, 0.5, 4).corners;
  EXPECT_EQ(own[0], (Vector3D{0, 1.5, -4}));
  EXPECT_EQ(own[2], (Vector3D{2, 0.5, -4}));
  EXPECT_EQ(ConeOfStackUnit({}, shared, true, 0.5, 0, 0, 0.5, 4).corners[1].x, 4 / 1e-6);
}

TEST(ProjectionCone, StraightBeamsNeedNoTilt) {
  const TiltedFrame frame = TiltedConeFrame({2, 0.5, 0, 0}, kConeMargin, kConeTangentCap);
  EXPECT_EQ(frame.x, (Vector3D{1, 0, 0}));
  EXPECT_EQ(frame.y, (Vector3D{0, 1, 0}));
  EXPECT_EQ(frame.z, (Vector3D{0, 0, 1}));
  // Half the width over the distance is 1 / (2 * 2), widened by the margin of 1.02.
  EXPECT_DOUBLE_EQ(frame.max_u, 1.02 / 4);
  EXPECT_DOUBLE_EQ(frame.max_v, 1.02 * 0.5 / 4);
  EXPECT_EQ(TiltedConeFrame({0.01, 0.5, 0, 0}, kConeMargin, kConeTangentCap).max_u, kConeTangentCap);
}

TEST(ProjectionCone, HoldsEveryCornerOfAShiftedPicture) {
  const LensImage image{1.2, 0.6, 0.4, -0.7};
  // A margin of 1 makes the cone tight, so the widest corners must lie exactly on its limits and
  // not just inside them.
  const TiltedCone cone = FitTiltedProjectionCone(image, 1, kConeTangentCap);
  double widest_u = 0;
  double widest_v = 0;
  for (const Vector3D& corner : ProjectedCorners(ProjectedRectAt({1.2, 0.6, 1, 0.4, -0.7}, 5))) {
    const double depth = Dot(corner, cone.axis);
    widest_u = std::max(widest_u, std::abs(Dot(corner, cone.tilt_x)) / depth);
    widest_v = std::max(widest_v, std::abs(Dot(corner, cone.tilt_y)) / depth);
  }
  EXPECT_NEAR(widest_u, cone.max_u, 1e-12);
  EXPECT_NEAR(widest_v, cone.max_v, 1e-12);
  EXPECT_EQ(cone.tilt_z, -cone.axis);
}

TEST(ProjectionCone, CollarsSurroundTheBeamOrDoNotExist) {
  const auto collar = CollarCorners({2, 0.5, 0, 0}, 0.1, 1.1);
  ASSERT_TRUE(collar);
  EXPECT_DOUBLE_EQ((*collar)[0].x, -0.1 * 1.1 * 1.02 / 4);
  // Index 2 is an upper corner here, whereas ProjectedCorners has a lower one in that place.
  EXPECT_DOUBLE_EQ((*collar)[2].y, 0.1 * 1.1 * 1.02 * 0.5 / 4);
  EXPECT_DOUBLE_EQ((*collar)[1].z, -0.1);
  // So far off the axis that one corner lies behind the plane across the beam.
  EXPECT_FALSE(CollarCorners({0.01, 1, 0.45, 0}, 0.1, 1.1));
}

TEST(ProjectionCone, TheGoboOfAnUntiltedConeReachesTheFarthestCorner) {
  const LensImage image{2, 0.5, 0.1, 0};
  // The shift of 0.1 adds to the half width of 0.5, so the farthest corner lies 0.6 across and
  // 0.25 up, each divided by the ratio.
  const double corner = std::hypot(0.6 / 2, 0.25 / 2);
  EXPECT_DOUBLE_EQ(FitUntiltedConeTangent(image, 1, 99), corner);
  const GoboWindow window = UntiltedGoboWindow(image);
  EXPECT_DOUBLE_EQ(window.cone_tangent, 1.02 * corner);
  // The side is counted in picture widths: the cone is two tangents wide at distance 1, where the
  // picture measures 1 / 2.
  EXPECT_DOUBLE_EQ(window.side, 4 * window.cone_tangent);
  EXPECT_DOUBLE_EQ(window.u0, 0.4 - window.side / 2);
  // v counts in picture heights, hence the division by 0.5.
  EXPECT_DOUBLE_EQ(window.v0, (0.25 - window.side / 2) / 0.5);
}

TEST(ProjectionCone, GatesGrowWithWideBeamsAndLargeScenes) {
  EXPECT_DOUBLE_EQ(ProjectionGateScale({2, 0.5, 0, 0}, 0.1), 0.05);
  EXPECT_DOUBLE_EQ(OpenBoxCacheScale(0.25, 5), 20);
  EXPECT_DOUBLE_EQ(OpenBoxCacheScale(3, 5), 10);
  EXPECT_DOUBLE_EQ(OpenBoxCacheScale(0, 5), 10);
  EXPECT_EQ(GateBoxScale(1, 0.5, 0.1, 0.2, 5), (GateBox{10, 10, 5, 10, 1, 2}));
  EXPECT_DOUBLE_EQ(ShadowGateClearanceFor(10), 0.02);
  EXPECT_NEAR(ShadowGateClearanceFor(100), 0.02 * std::pow(1.15, 8), 1e-12);
  EXPECT_EQ(ShadowGateClearanceFor(1000), 0.25);
}

TEST(ProjectionCone, LookingAlongUpTakesAnotherReference) {
  // The direction is parallel to up, so their cross product is zero and can't supply a side axis.
  const Matrix4x4 look = LookAtMatrix({0, 1, 0}, {0, 1, 0}, 0);
  EXPECT_EQ(look.AxisX(), (Vector3D{0, 0, 1}));
  EXPECT_EQ(look.AxisY(), (Vector3D{1, 0, 0}));
  EXPECT_EQ(LookAtMatrix({}, {0, 1, 0}, 1), Matrix4x4::Identity());
  const Matrix4x4 rolled = LookAtMatrix({0, 0, 1}, {0, 1, 0}, std::numbers::pi / 2);
  EXPECT_LT((rolled.AxisX() - Vector3D{0, 1, 0}).Length(), 1e-12);
}

TEST(ImageWindow, CameraSeesWhatTheProjectorThrows) {
  const LensImage image{1.5, 0.5, 0.1, 0.2};
  const CameraIntrinsics camera = ProjectorCameraIntrinsics(image);
  // The focal length is the sensor width times the ratio, 36 * 1.5, and the vertical shift turns
  // from widths into heights, 0.2 / 0.5.
  EXPECT_EQ(camera.focal_mm, 54);
  EXPECT_EQ(camera.sensor_mm, 36);
  EXPECT_EQ(camera.offset_y_heights, 0.4);

  const TangentWindow window = ProjectorImageWindow(image);
  EXPECT_DOUBLE_EQ(window.x0, -0.4 / 1.5);
  EXPECT_DOUBLE_EQ(window.x1, 0.6 / 1.5);
  EXPECT_DOUBLE_EQ(window.y1, 0.45 / 1.5);

  const TangentWindow cull = CameraCullWindow(camera, 0.5, 0.02);
  // Half the picture, the shift and the margin add up to 0.5 + 0.1 + 0.02. The window is
  // symmetric, so it covers the wider side on both.
  EXPECT_DOUBLE_EQ(cull.x1, 0.62 / 1.5);
  EXPECT_DOUBLE_EQ(cull.y1, 0.92 * 0.5 / 1.5);
  EXPECT_EQ(cull.x0, -cull.x1);
}

TEST(ImageWindow, MapsSlidesAndMeasuresAngles) {
  const SlideMapping slide = ProjectorSlideMapping({2, 0.5, 0.1, 0.2});
  EXPECT_DOUBLE_EQ(slide.norm_u, 0.5);
  EXPECT_DOUBLE_EQ(slide.norm_v, 0.25);
  EXPECT_DOUBLE_EQ(slide.centre_u, 0.4);
  // The shift of 0.2 widths is 0.4 heights, which leaves 0.5 - 0.4.
  EXPECT_DOUBLE_EQ(slide.centre_v, 0.1);
  // One face of a cube seen from its middle is a sixth of everything.
  EXPECT_NEAR(RectangleSolidAngle(-1, 1, -1, 1), 4 * std::numbers::pi / 6, 1e-12);
}

}  // namespace
}  // namespace halvo
