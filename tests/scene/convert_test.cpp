/*
 * Checks how beam frames in engine axes become rotations of host objects, for a level beam and for
 * a tilted aim.
 */
#include "scene/convert.h"

#include <gtest/gtest.h>

namespace halvo {
namespace {

void ExpectNear(const host::Vector& a, const host::Vector& b) {
  EXPECT_LT((a - b).Length(), 1e-12) << a.x << " " << a.y << " " << a.z;
}

TEST(Convert, AnObjectLooksAlongTheBeamWithItsPictureUpright) {
  const host::Matrix level = LookAlong(BodyBeamFrame(ToEngineAxes({0, 0, 1})));
  ExpectNear(level.v1, {1, 0, 0});
  ExpectNear(level.v2, {0, 1, 0});
  ExpectNear(level.v3, {0, 0, 1});
}

TEST(Convert, APoseFromTheEngineTurnsTheBodyOntoTheAim) {
  const host::Vector body{0, 0, -1};
  const host::Vector aim = host::Vector(3, -1, 2).Normalized();
  const BeamFrame frame = MakeBeamFrame(ToEngineAxes(aim), {0, 0, 1}, 0);
  const host::Matrix rotation = RotationFromEngine(PoseFromBeam(frame, ToEngineAxes(body)));
  ExpectNear(rotation.Turn(body), aim);
  ExpectNear(host::Cross(rotation.v1, rotation.v2), rotation.v3);  // not mirrored
  // No roll was asked for, so only the tilt lowers the up axis: the aim's y is -1 / sqrt(14),
  // about -0.27, which leaves about 0.96.
  EXPECT_GT(rotation.v2.y, 0.9);
}

}  // namespace
}  // namespace halvo
