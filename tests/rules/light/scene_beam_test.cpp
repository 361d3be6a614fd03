/*
 * Checks the step from scene units to beam models: centimetres become metres and the second and
 * third axes change places. One shared cone goes through the plain conversion, the lux query and
 * the variant that also needs an inverse.
 */
#include "rules/light/scene_beam.h"

#include <gtest/gtest.h>

#include <stdexcept>

namespace halvo {
namespace {

ProjectorCone Cone() {
  ProjectorCone cone;
  cone.frame.off = {100, 200, 300};
  cone.screen_width = 400;
  cone.aspect = 0.5;
  cone.throw_ratio = 1.5;
  cone.distance = 600;
  cone.lumens = 8000;
  return cone;
}

TEST(SceneBeam, TurnsCentimetresAndAxes) {
  const BeamModel beam = BeamModelFromSceneUnits(Cone(), "Left");
  EXPECT_EQ(beam.name, "Left");
  // (100, 200, 300) becomes (1, 3, 2): divided by 100, then y and z swapped.
  EXPECT_EQ(beam.cone_world.Translation(), (Vector3D{1, 3, 2}));
  EXPECT_EQ(beam.cone_world.AxisX(), (Vector3D{1, 0, 0}));
  EXPECT_EQ(beam.cone_world.AxisY(), (Vector3D{0, 0, 1}));
  EXPECT_EQ(beam.cone_world.AxisZ(), (Vector3D{0, 1, 0}));
  EXPECT_DOUBLE_EQ(beam.screen_width, 4);
  EXPECT_DOUBLE_EQ(beam.nominal_distance, 6);
}

TEST(SceneBeam, LightsPointsAgainstItsThirdAxis) {
  double lux = -1;
  double distance = -1;
  EXPECT_TRUE(SceneConeLuxAtPoint(Cone(), {100, 200, 0}, lux, distance));
  EXPECT_DOUBLE_EQ(distance, 300);
  EXPECT_GT(lux, 0);
  // This point lies 300 behind the projector. Both outputs still hold the values of the hit
  // before, so the zeros show that a miss overwrites them.
  EXPECT_FALSE(SceneConeLuxAtPoint(Cone(), {100, 200, 600}, lux, distance));
  EXPECT_EQ(lux, 0);
  EXPECT_EQ(distance, 0);
}

TEST(SceneBeam, NeedsAxesForAnInverseOnly) {
  ProjectorCone flat = Cone();
  // Zero axes make a matrix that can't be inverted; the plain conversion never tries to.
  flat.frame.v1 = flat.frame.v2 = flat.frame.v3 = {};
  EXPECT_NO_THROW(BeamModelFromSceneUnits(flat, {}));
  EXPECT_THROW(BeamModelWithInverse(flat), std::runtime_error);
  const BeamWithInverse both = BeamModelWithInverse(Cone());
  EXPECT_EQ(both.world_to_beam.TransformPoint({1, 3, 2}), Vector3D{});
}

}  // namespace
}  // namespace halvo
