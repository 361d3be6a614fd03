/*
 * Checks the geometry that aims a beam and keeps it in place when the projector or lens is
 * exchanged. MakeBeamFrame turns a direction, an up reference and a roll in radians into three
 * axes. ResolveAimUp finds that up reference and carries an AimUpState from call to call, so its
 * results depend on the order of calls. SolveRigPose and SolveProjectorPose then use such a frame
 * to place a changed build on the old axis.
 */
#include "engine/beam/beam_frame.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "engine/beam/axis_hold.h"

namespace halvo {
namespace {

constexpr double kDegree = std::numbers::pi / 180;

void ExpectNear(const Vector3D& actual, const Vector3D& expected, double tolerance = 1e-12) {
  EXPECT_LE((actual - expected).Length(), tolerance)
      << actual.x << ", " << actual.y << ", " << actual.z << " for " << expected.x << ", " << expected.y
      << ", " << expected.z;
}

TEST(BeamFrame, RollsAboutTheBeam) {
  struct Case {
    Vector3D direction, up;
    double roll;
    Vector3D right, frame_up;
  };
  // Directions need not have unit length. A roll of 90 degrees turns up to where right was.
  // Without a direction the frame falls back to a forward of (0, -1, 0), and the roll of 1 is not
  // applied.
  const Case cases[] = {
      {{0, 2, 0}, {0, 0, 1}, 0, {1, 0, 0}, {0, 0, 1}},
      {{0, 1, 0}, {0, 0, 1}, 90 * kDegree, {0, 0, -1}, {1, 0, 0}},
      {{0, 0, 1}, {0, 0, 1}, 0, {0, 1, 0}, {1, 0, 0}},   // along its up reference
      {{0, 0, 0}, {0, 0, 1}, 1, {-1, 0, 0}, {0, 0, 1}},  // no direction at all
  };
  for (const Case& c : cases) {
    const BeamFrame frame = MakeBeamFrame(c.direction, c.up, c.roll);
    ExpectNear(frame.right, c.right);
    ExpectNear(frame.up, c.frame_up);
    ExpectNear(frame.right, Cross(frame.forward, frame.up));
  }
}

TEST(BeamFrame, UpReferenceOfVerticalBeams) {
  EXPECT_EQ(BeamUpReference({0, 0, -1}), (Vector3D{0, -1, 0}));
  // A lean of 1e-7 still counts as vertical and takes y as up, while 1e-5 is enough to return to
  // z.
  EXPECT_EQ(BeamUpReference({1e-7, 0, 1}), (Vector3D{0, 1, 0}));
  EXPECT_EQ(BeamUpReference({1e-5, 0, 1}), (Vector3D{0, 0, 1}));
}

TEST(BeamFrame, TheBankCanBeReadBack) {
  const Vector3D forward{0.3, -0.8, 0.2};
  EXPECT_NEAR(BankAngleFromFrame(MakeBeamFrame(forward, {0, 0, 1}, 0.3), {0, 0, 1}), 0.3, 1e-12);
  // An angle near minus half a turn shows that sign and quadrant both survive, which an arc sine
  // alone could not give.
  EXPECT_NEAR(BankAngleFromFrame(MakeBeamFrame(forward, {0, 0, 1}, -3), {0, 0, 1}), -3, 1e-12);
}

TEST(BeamFrame, TheBodyIsTurnedUntilItProjectsAlongTheBeam) {
  const Vector3D body{0, 0.6, 0.8};
  const Vector3D beam = Vector3D{1, 2, -0.5}.Normalized();
  const Matrix4x4 rotation = AimBodyRotation(beam, {0, 0, 1}, body, 0.4);
  ExpectNear(rotation.TransformVector(body), beam);
  // The triple product of the axes is 1 for a rotation and -1 for a mirror image.
  EXPECT_NEAR(Dot(Cross(rotation.AxisX(), rotation.AxisY()), rotation.AxisZ()), 1, 1e-12) << "no mirror";
}

TEST(AimUp, TurnsSteadilyOverTheVertical) {
  // One state serves the whole sweep from +x over the vertical to -x. Past 90 degrees the expected
  // up points below the horizon, since going back to world z would flip the picture.
  AimUpState state;
  for (int degrees = 0; degrees <= 180; degrees += 5) {
    const double a = degrees * kDegree;
    ExpectNear(ResolveAimUp({std::cos(a), 0, std::sin(a)}, state), {-std::sin(a), 0, std::cos(a)});
    if (degrees == 0) ExpectNear(state.edge, {0, -1, 0});
  }
  EXPECT_TRUE(state.inverted);
}

TEST(AimUp, HasNoStepWhereTheRulesChange) {
  for (const double limit : {20.0, 40.0}) {
    // Held while the beam leaned along x, then read where it leans along y.
    const auto up_at = [](double from_vertical) {
      // A fresh state for each reading, so that the two sides of a limit differ only in their
      // angle.
      AimUpState state;
      ResolveAimUp({std::sin(0.1), 0, std::cos(0.1)}, state);
      const double a = from_vertical * kDegree;
      return ResolveAimUp({0, std::sin(a), std::cos(a)}, state);
    };
    ExpectNear(up_at(limit - 1e-7), up_at(limit + 1e-7), 1e-7);
  }
}

TEST(AimUp, StartsOnTheVerticalItself) {
  AimUpState state;
  const Vector3D up = ResolveAimUp({0, 0, -1}, state);
  EXPECT_TRUE(state.valid);
  // No particular heading is expected here, only a level unit vector that a slight lean afterwards
  // hardly changes.
  EXPECT_NEAR(up.Length(), 1, 1e-12);
  EXPECT_NEAR(up.z, 0, 1e-12);
  ExpectNear(ResolveAimUp({0.01, 0.01, -1}, state), up, 0.02);
}

TEST(AxisHold, ABuildChangesWithItsPivotOrDirection) {
  const auto key = MakeAxisHoldBuildKey({1, 2, 3}, Vector3D{0, 0, 1}, Vector3D{0, -2, 0});
  // The key adds the first two vectors into the pivot and brings the direction to unit length.
  EXPECT_EQ(key, (AxisHoldBuildKey{{1, 2, 4}, {0, -1, 0}}));
  EXPECT_EQ(MakeAxisHoldBuildKey({}, {}, Vector3D{}).proj_dir, (Vector3D{0, -1, 0}));
  const auto moved = [&](double by) { return MakeAxisHoldBuildKey({1 + by, 2, 4}, {}, {}); };
  // The tolerance applies to the squared distance: 0.0009 squared is 8.1e-7, below 1e-6, and
  // 0.0011 squared is 1.21e-6, above it.
  EXPECT_FALSE(BuildKeyChanged(key, moved(0.0009), 1e-6, 1e-10));
  EXPECT_TRUE(BuildKeyChanged(key, moved(0.0011), 1e-6, 1e-10));
  EXPECT_TRUE(BuildKeyChanged(key, MakeAxisHoldBuildKey({1, 2, 4}, {}, Vector3D{0.001, -1, 0}), 1e-6, 1e-10));
}

TEST(AxisHold, GuardsChooseWhatMoves) {
  constexpr AxisHoldGuards kAll{true, true, true, true, true, true, true, true, true};
  const auto without = [&](bool AxisHoldGuards::*guard) {
    AxisHoldGuards guards = kAll;
    guards.*guard = false;
    return ChooseAxisHold(guards);
  };
  // With all guards set nothing is held; clearing a single one decides between moving the body,
  // sliding the lens anchor and no hold.
  EXPECT_EQ(ChooseAxisHold(kAll), AxisHold::kNoHold);
  EXPECT_EQ(without(&AxisHoldGuards::target_handle_armed), AxisHold::kMoveBody);
  EXPECT_EQ(without(&AxisHoldGuards::free_from_target), AxisHold::kSlideLensAnchor);
  EXPECT_EQ(without(&AxisHoldGuards::previous_build), AxisHold::kNoHold);
}

RigBuildChange BentLensReplacesStraightOne() {
  RigBuildChange change;
  change.aim = MakeBeamFrame({0, 1, 0}, {0, 0, 1}, 0);
  change.old_direction = {0, -1, 0};
  // Runs from the lens to the base in the body's own axes. Turned half around it is (0, -0.5,
  // -0.3), and taking that from (2, 1, 0) gives the old lens position.
  change.old_base_body = {0, 0.5, -0.3};
  change.old_base_world = {2, 1, 0};
  change.new_direction = {0, 0, 1};
  change.new_base_body = {0, 0.4, -0.5};
  return change;
}

TEST(AxisHold, TheLensStaysOnTheOldAxis) {
  const RigBuildChange change = BentLensReplacesStraightOne();
  const RigPoseResult result = SolveRigPose(change, {}, 8);
  EXPECT_TRUE(result.aimed);
  ExpectNear(result.axis_dir, {0, 1, 0});
  // The old lens was at (2, 1.5, 0.3): the old body had been turned half around.
  EXPECT_NEAR(result.lens_world.x, 2, 1e-12);
  EXPECT_NEAR(result.lens_world.z, 0.3, 1e-12);
  ExpectNear(result.body_rotation.TransformVector(change.new_direction), {0, 1, 0});
  ExpectNear(result.base_world,
             result.lens_world + result.body_rotation.TransformVector(change.new_base_body));
  EXPECT_NEAR(result.base_world.y, change.old_base_world.y, 1e-12) << "nearest to its old place";
}

TEST(AxisHold, TheNewLensAimsAtTheTarget) {
  RigBuildChange change = BentLensReplacesStraightOne();
  change.target = Vector3D{2.5, 8, 1};
  const AimUpState state;
  const RigPoseResult result = SolveRigPose(change, state, 8);
  EXPECT_TRUE(result.aimed);
  EXPECT_FALSE(state.valid);
  // The direction to the target depends on where the lens ends up, and that moves with the
  // rotation, hence the looser tolerance.
  ExpectNear(result.body_rotation.TransformVector(change.new_direction),
             (*change.target - result.lens_world).Normalized(), 1e-6);
  EXPECT_FALSE(SolveRigPose(change, state, 0).aimed);
}

TEST(AxisHold, TheAnchorSlidesAlongTheBeamAndKeepsTheBaseInPlace) {
  const BeamFrame aim = MakeBeamFrame({0, 1, 0}, {0, 0, 1}, 0);
  const AxisHoldBuildKey before{{0, 0, 0}, {0, 1, 0}};
  const AxisHoldBuildKey after{{0.3, 0.5, 0.4}, {0, 1, 0}};
  const AnchorSlideResult slide = SolveProjectorPose(aim, after, before, {1, 1, 1});
  EXPECT_TRUE(slide.slid);
  // The new pivot lies 0.5 further along the beam, so the lens goes back by 0.5. The sideways
  // part, 0.3 and 0.4, has length 0.5 and cannot be made up by sliding.
  EXPECT_NEAR(slide.along, -0.5, 1e-12);
  EXPECT_NEAR(slide.across_left_to_body, 0.5, 1e-12);
  const Vector3D new_base = slide.lens_world + after.base_pivot;
  EXPECT_NEAR(new_base.y, 1, 1e-12);
  EXPECT_FALSE(SolveProjectorPose(aim, {}, before, {1, 1, 1}).slid);
}

}  // namespace
}  // namespace halvo
