/*
 * Checks how an object's axis moves along the beam, to the screen point, the middle, the back of
 * the body or the projector, while the rig origin keeps its place in the world. The pose, state
 * and inputs of the fixture are shared by the steps of a test: SolvePlacement records into the
 * state, and the axis it returns becomes the pose for the next step. So the order of the steps
 * counts.
 */
#include "engine/beam/placement.h"

#include <gtest/gtest.h>

namespace halvo {
namespace {

void ExpectNear(const Vector3D& actual, const Vector3D& expected) {
  EXPECT_LE((actual - expected).Length(), 1e-9) << actual.x << ", " << actual.y << ", " << actual.z;
}

// A projector that looks along the world's X axis, with its screen 400 away.
class Placement : public testing::Test {
 protected:
  Placement() {
    object.off = {10, 20, 30};
    object.v1 = {0, 0, -1};
    object.v3 = {1, 0, 0};
  }

  // A move without an axis leaves the pose alone, though the state may still have changed.
  PlacementMove Take(std::int32_t handle) {
    const PlacementMove move = SolvePlacement(state, object, inputs, handle);
    if (move.axis) object.off = *move.axis;
    return move;
  }

  Pose object;
  PlacementState state;
  // A width of 200 times 2 gives the 400 to the screen, and half of 60 gives the 30 behind the
  // rig.
  PlacementInputs inputs{200, 2, 60, false};
  const Vector3D rig{10, 20, 30};
};

TEST(Pose, LocalPointsComeBackFromTheWorld) {
  const Pose pose{{1, 2, 3}, {0, 2, 0}, {0, 0, 1}, {-1, 0, 0.5}};
  ExpectNear(ToLocal(pose, ToWorld(pose, {4, 5, 6})), {4, 5, 6});
  // Zero axes can't be inverted, so the point comes back as it is, without even the offset taken
  // off.
  EXPECT_EQ(ToLocal({{1, 2, 3}, {}, {}, {}}, {4, 5, 6}), (Vector3D{4, 5, 6}));
}

TEST_F(Placement, TheAxisVisitsTheScreenPointAndComesBack) {
  EXPECT_TRUE(Take(placement_handle::kScreenPoint).store);
  ExpectNear(object.off, {410, 20, 30});
  ExpectNear(RigOriginInWorld(state, object), rig);
  ExpectNear(PivotOffset(state, object), {0, 0, 400});

  // Turning the object moves the plain offset, but the rig is held.
  object.v1 = {1, 0, 0};
  object.v3 = {0, 0, 1};
  ExpectNear(RigOriginInWorld(state, object), rig);

  Take(placement_handle::kProjector);
  EXPECT_EQ(object.off, rig);
  EXPECT_EQ(state.axis_offset, Vector3D{});
  EXPECT_FALSE(state.held_rig_origin);
}

TEST_F(Placement, TheAxisVisitsTheMiddleOfTheBeam) {
  Take(placement_handle::kHalfway);
  ExpectNear(object.off, {210, 20, 30});
  Take(placement_handle::kScreenPoint);
  ExpectNear(object.off, {410, 20, 30});
  ExpectNear(*state.held_rig_origin, rig);
}

TEST_F(Placement, TheBodysBackLiesHalfItsDepthBehind) {
  Take(placement_handle::kBodyBack);
  ExpectNear(object.off, {-20, 20, 30});
  ExpectNear(RigOriginInWorld(state, object), rig);
  // Taking the same handle twice must not step back another 30.
  Take(placement_handle::kBodyBack);
  ExpectNear(object.off, {-20, 20, 30});
}

TEST_F(Placement, AWidthDragRecordsItsStart) {
  EXPECT_FALSE(Take(placement_handle::kScreenWidth).axis);
  EXPECT_DOUBLE_EQ(state.start_throw_distance, 400);
}

TEST_F(Placement, WithoutAScreenPointTheAxisStays) {
  inputs.width = 0;
  for (const std::int32_t handle : {placement_handle::kScreenPoint, placement_handle::kHalfway}) {
    Take(handle);
    EXPECT_EQ(object.off, rig);
    EXPECT_EQ(state.handle, handle);
  }
  EXPECT_FALSE(DistanceToScreenPoint(state, object));
}

TEST_F(Placement, ATypedDistanceMovesTowardTheScreen) {
  Take(placement_handle::kProjector);
  ASSERT_TRUE(state.screen_point);
  // The axis is 400 away already, so there is no move to return.
  EXPECT_FALSE(MoveToScreenDistance(state, object, 400));
  object.off = MoveToScreenDistance(state, object, 300).value();
  ExpectNear(object.off, {110, 20, 30});
  EXPECT_NEAR(*DistanceToScreenPoint(state, object), 300, 1e-9);
}

}  // namespace
}  // namespace halvo
