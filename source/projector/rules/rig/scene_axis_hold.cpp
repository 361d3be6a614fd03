/*
 * Lets callers in the scene's axes use the engine's pose solvers: inputs are converted, the solver
 * runs, and the result is converted back. SolveRigPoseInSceneUnits converts positions with
 * PointToEngine and PointToScene but only swaps Y and Z in directions, which have no unit.
 */
#include "projector/rules/rig/scene_axis_hold.h"

#include "engine/scene_axes.h"

namespace halvo {

SceneRigPose SolveRigPoseInSceneUnits(const SceneRigChange& change, const AimUpState& state) {
  constexpr int kIterations = 8;
  RigBuildChange in_engine{.aim = BeamFrameOfScene(change.aim),
                           .old_direction = SwapYAndZ(change.old_direction),
                           .old_base_body = PointToEngine(change.old_base_body),
                           .old_base_world = PointToEngine(change.old_base_world),
                           .new_direction = SwapYAndZ(change.new_direction),
                           .new_base_body = PointToEngine(change.new_base_body),
                           .bank = change.bank,
                           .target = {}};
  // Stays empty without a target, so the solver can tell "no target" from a target at the origin.
  if (change.target) in_engine.target = PointToEngine(*change.target);
  const RigPoseResult pose = SolveRigPose(in_engine, state, kIterations);
  return {PointToScene(pose.lens_world), PointToScene(pose.base_world), SwapYAndZ(pose.axis_dir),
          SceneRotation(pose.body_rotation)};
}

AnchorSlideResult PlaceProjectorInHostSpace(const Pose& rig_rotation, const AxisHoldBuildKey& before,
                                            const AxisHoldBuildKey& after, const Vector3D& lens_anchor) {
  const auto in_engine = [](const AxisHoldBuildKey& key) {
    return AxisHoldBuildKey{SwapYAndZ(key.base_pivot), SwapYAndZ(key.proj_dir)};
  };
  // The solver takes the new key before the old one, the reverse of this function's own order.
  AnchorSlideResult slide = SolveProjectorPose(BeamFrameOfScene(rig_rotation), in_engine(after),
                                               in_engine(before), SwapYAndZ(lens_anchor));
  slide.lens_world = SwapYAndZ(slide.lens_world);
  slide.axis_dir = SwapYAndZ(slide.axis_dir);
  return slide;
}

}  // namespace halvo
