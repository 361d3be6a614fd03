/*
 * Works out where a lens and its body go when a new build changes the base pivot or the beam
 * direction. Build keys tell whether that happened, and ChooseAxisHold picks the kind of
 * correction, if any. The two solvers move the lens only along a beam axis: SolveRigPose along
 * that of the old build, SolveProjectorPose along that of the new one.
 */
#include "engine/beam/axis_hold.h"

namespace halvo {

AxisHoldBuildKey MakeAxisHoldBuildKey(const Vector3D& base_pivot, const std::optional<Vector3D>& mesh_shift,
                                      const std::optional<Vector3D>& direction) {
  constexpr Vector3D kAhead{0, -1, 0};
  const Vector3D given = direction.value_or(kAhead);
  // A direction shorter than 1e-10 can't be normalised reliably and counts as straight ahead.
  return {mesh_shift ? base_pivot + *mesh_shift : base_pivot,
          SquaredLength(given) < 1e-20 ? kAhead : given.Normalized()};
}

// The thresholds are compared with squared lengths: to tolerate a shift of 0.1, pass 0.01.
bool BuildKeyChanged(const AxisHoldBuildKey& before, const AxisHoldBuildKey& after, double pivot_threshold,
                     double direction_threshold) {
  return SquaredLength(after.base_pivot - before.base_pivot) > pivot_threshold ||
         SquaredLength(after.proj_dir - before.proj_dir) > direction_threshold;
}

// An armed target handle rules out moving the body; it allows the slide or nothing.
AxisHold ChooseAxisHold(const AxisHoldGuards& guards) {
  if (!guards.automatic_switch || !guards.proj_base_mode || !guards.previous_build) return AxisHold::kNoHold;
  if (guards.target_handle_armed) {
    const bool slides = guards.build_changed && !guards.free_from_target && guards.base_pivot_valid;
    return slides ? AxisHold::kSlideLensAnchor : AxisHold::kNoHold;
  }
  return guards.from_database && guards.previous_base_placed ? AxisHold::kMoveBody : AxisHold::kNoHold;
}

RigPoseResult SolveRigPose(const RigBuildChange& change, const AimUpState& state, int iterations) {
  // The axis of the old build, and where its lens was.
  const Matrix4x4 old_pose = PoseFromBeam(change.aim, change.old_direction);
  Vector3D axis = old_pose.TransformVector(change.old_direction);
  axis = SquaredLength(axis) < 1e-20 ? Vector3D{0, 1, 0} : axis.Normalized();
  const Vector3D old_lens = change.old_base_world - old_pose.TransformVector(change.old_base_body);

  const auto lens_at = [&](const Matrix4x4& pose) {
    // The place of the lens that would leave the base where it was, then brought onto the old
    // axis. With the old lens at the origin and the axis (0, 1, 0), a wanted (2, 3, 0) becomes (0,
    // 3, 0).
    const Vector3D wanted = change.old_base_world - pose.TransformVector(change.new_base_body);
    return old_lens + axis * Dot(wanted - old_lens, axis);
  };

  // Moving the lens changes the way to the target, and turning the body moves the lens again.
  Matrix4x4 pose = PoseFromBeam(change.aim, change.new_direction);
  // Without a target, the pose keeps the given aim.
  for (int i = 0; change.target && i < iterations; ++i) {
    const Vector3D way = *change.target - lens_at(pose);
    // A lens that is practically on the target has no direction to it.
    if (SquaredLength(way) < 1e-10) break;
    // A fresh copy each time, so that no round starts from an up state the round before may have
    // changed.
    AimUpState copy = state;
    const Vector3D direction = way.Normalized();
    pose = AimBodyRotation(direction, ResolveAimUp(direction, copy), change.new_direction, change.bank);
  }

  // Worked out again, since the last turn of the body has moved the lens.
  const Vector3D lens = lens_at(pose);
  const auto hits = [&](const Vector3D& target) {
    const Vector3D way = target - lens;
    if (SquaredLength(way) < 1e-10) return true;
    const Vector3D beam = NormalizedOrZero(pose.TransformVector(NormalizedOrZero(change.new_direction)));
    // Allows an angle of about 0.0026 degrees, so a result that hasn't settled within the
    // iterations is reported as a miss.
    return Dot(beam, way.Normalized()) > 0.999999999;
  };
  return {lens, lens + pose.TransformVector(change.new_base_body), pose, axis,
          !change.target || hits(*change.target)};
}

AnchorSlideResult SolveProjectorPose(const BeamFrame& aim, const AxisHoldBuildKey& after,
                                     const AxisHoldBuildKey& before, const Vector3D& lens_anchor) {
  const Matrix4x4 new_pose = PoseFromBeam(aim, after.proj_dir);
  Vector3D axis = new_pose.TransformVector(after.proj_dir);
  // Without an axis there is nothing to slide along; the anchor is returned unchanged and marked
  // as not solved.
  if (SquaredLength(axis) <= 1e-20) return {lens_anchor, {}, 0, 0, false};
  axis = axis.Normalized();
  // The base hangs on the lens: what it would move, the lens goes back.
  const Vector3D back = PoseFromBeam(aim, before.proj_dir).TransformVector(before.base_pivot) -
                        new_pose.TransformVector(after.base_pivot);
  const double along = Dot(back, axis);
  // The fourth value is what the slide can't make up. For a way back of (3, 4, 0) and the axis (0,
  // 1, 0), the lens moves by 4 and 3 remain.
  return {lens_anchor + axis * along, axis, along, (back - axis * along).Length(), true};
}

}  // namespace halvo
