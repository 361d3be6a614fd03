/*
 * Keeps a projector's body in place when its lens changes. HoldMachineOnLensChange turns the new
 * spec into a build key, compares it with the key the rig kept from the last build, and lets
 * ChooseAxisHold pick one of two ways. Either the projector itself moves to where the new lens is,
 * or the held projector point slides along the beam. Both ways read the old key before they store
 * the new one in the rig, so the next comparison starts from the new lens.
 */
#include "projector/lens_hold.h"

#include "projector/aim.h"
#include "projector/projector_update.h"
#include "projector/rules/parameters.h"
#include "scene/convert.h"

namespace halvo {
namespace {

// Scene lengths are multiplied by this on their way into the solver and divided by it on the way
// back: 250 in the scene is 2.5 there.
constexpr double kMetres = 0.01;

// Leaves automatic_switch and build_changed to the caller, which alone knows the new key.
AxisHoldGuards GuardsOf(const ProjectorGenerator& generator, const host::Container& data) {
  const PlacementState& placement = generator.placement;
  return {.previous_build = generator.rig.key.has_value(),
          .previous_base_placed = generator.rig.way_to_base.has_value(),
          .proj_base_mode = data.GetInt(param::kProjectionBase) == 1,
          .from_database = data.GetInt(param::kSource) == 0,
          .target_handle_armed = placement.handle != placement_handle::kTarget && placement.held_rig_origin,
          .free_from_target = data.GetBool(param::kFreeFromTarget),
          .base_pivot_valid = true};
}

BeamFrame BeamInWorld(const ProjectorGenerator& generator, const host::Object& projector) {
  return BeamFrameOf(TurnOf(projector.Global()) * generator.rig.beam);
}

// The machine stays, and the projector moves to where the new lens is. The lens stays on the old axis.
bool MoveToNewLens(ProjectorGenerator& generator, host::Object& projector, const AxisHoldBuildKey& key) {
  // Needs both the rig's key and its way_to_base, which are dereferenced here without a check.
  host::Container& data = projector.Data();
  RigState& rig = generator.rig;
  const auto target = AimPoint(generator.placement, data);
  // Read before the rig is overwritten: both the old base position and the final move are measured
  // from this point.
  const host::Vector old_lens = ProjectorPointInWorld(generator.placement, projector);
  const RigPoseResult pose =
      SolveRigPose({.aim = BeamInWorld(generator, projector),
                    .old_direction = rig.key->proj_dir,
                    .old_base_body = rig.key->base_pivot * kMetres,
                    .old_base_world = ToEngineAxes(old_lens + *rig.way_to_base) * kMetres,
                    .new_direction = key.proj_dir,
                    .new_base_body = key.base_pivot * kMetres,
                    .bank = data.GetReal(param::kBanking),
                    .target = target ? std::optional(ToEngineAxes(*target) * kMetres) : std::nullopt},
                   FramingOverridesOf(data), 8);

  const host::Vector move = FromEngineAxes(pose.lens_world * (1 / kMetres)) - old_lens;
  // Stored even when the move below turns out too small to make, or the same lens would count as a
  // change again.
  rig.key = key;
  rig.way_to_base = FromEngineAxes((pose.base_world - pose.lens_world) * (1 / kMetres));
  // The limit is on the squared length, so moves up to 0.001 scene units are dropped. Written as a
  // negation, it rejects NaN too.
  if (!(move.SquaredLength() > 1e-6)) return false;
  MoveInWorld(generator, projector, move);
  return true;
}

// While the projector point is held apart from the axis, it is that which slides along the beam.
bool SlideHeldLens(ProjectorGenerator& generator, const host::Object& projector,
                   const AxisHoldBuildKey& key) {
  // A reference, so that the slide below writes straight into the placement. The held point and
  // the rig's key must both be set.
  auto& held = generator.placement.held_rig_origin;
  const AnchorSlideResult slide =
      SolveProjectorPose(BeamInWorld(generator, projector), key, *generator.rig.key, SwapYAndZ(*held));
  generator.rig.key = key;
  // Without a slide the held point stays as it was, though the new key has been stored.
  if (slide.slid) held = SwapYAndZ(slide.lens_world);
  return slide.slid;
}

}  // namespace

// Returns true when the projector or its held point was moved.
bool HoldMachineOnLensChange(ProjectorGenerator& generator, host::Object& projector,
                             const ProjectorSpec& spec, bool hold_body) {
  if (!spec.projector_found) return false;
  // An absent vector is passed on as nullopt, not as zeros, so the key can tell the two apart.
  const auto given = [](bool has, const Vector3D& v) {
    return has ? std::optional(SwapYAndZ(v)) : std::nullopt;
  };
  const AxisHoldBuildKey key =
      MakeAxisHoldBuildKey(SwapYAndZ(spec.base_pivot), given(spec.has_mesh_shift, spec.mesh_shift),
                           given(spec.has_proj_dir, spec.proj_dir));
  const auto& last_key = generator.rig.key;
  AxisHoldGuards guards = GuardsOf(generator, projector.Data());
  guards.automatic_switch = true;
  // Without an earlier build there is nothing to compare with, and the build counts as unchanged.
  guards.build_changed = last_key && BuildKeyChanged(*last_key, key, 1e-6, 1e-10);
  switch (ChooseAxisHold(guards)) {
    case AxisHold::kMoveBody:
      // With hold_body false the old key stays in the rig, so the difference is still there for a
      // later call.
      return hold_body && MoveToNewLens(generator, projector, key);
    case AxisHold::kSlideLensAnchor:
      return SlideHeldLens(generator, projector, key);
    default:
      return false;
  }
}

}  // namespace halvo
