/*
 * Keeps the machine in place when its lens changes, by comparing the base, mesh shift and
 * direction of the new lens with the key of the last build. HoldMachineOnLensChange gathers the
 * guards and lets ChooseAxisHold pick one of two ways: the projector itself moves, or only the
 * held projector point slides along the beam. Both replace the stored key, so that the next change
 * is measured from this lens.
 */
#include "projector/state/lens_hold.h"

#include "projector/state/aim.h"
#include "projector/state/projector_update.h"
#include "rules/projector/parameters.h"
#include "scene/convert.h"
#include "scene/placement.h"

namespace halvo {
namespace {

// Metres in a scene unit, which is a centimetre. The pose is solved in metres, so 250 goes in as
// 2.5 and comes back divided by the same factor.
constexpr double kMetres = 0.01;

// The first two guards tell whether rig.key and rig.way_to_base are set, which the two moves below
// dereference without a check of their own.
AxisHoldGuards GuardsOf(const ProjectorState& state, const host::Container& data) {
  const PlacementState& placement = state.placement;
  return {.previous_build = state.rig.key.has_value(),
          .previous_base_placed = state.rig.way_to_base.has_value(),
          .proj_base_mode = data.GetInt(param::kProjectionBase) == 1,
          .from_database = data.GetInt(param::kSource) == 0,
          .target_handle_armed = placement.handle != placement_handle::kHalfway && placement.held_rig_origin,
          .free_from_target = data.GetBool(param::kFreeFromTarget),
          .base_pivot_valid = true};
}

BeamFrame BeamInWorld(ConstProjector projector) {
  return BeamFrameOf(TurnOf(projector->Global()) * projector.state.rig.beam);
}

// The machine stays, and the projector moves to where the new lens is. The lens stays on the old axis.
bool MoveToNewLens(Projector projector, const AxisHoldBuildKey& key) {
  host::Container& data = projector->Data();
  RigState& rig = projector.state.rig;
  const auto target = AimPoint(projector.state.placement, data);
  // Taken before anything moves, since both the old base and the final move are measured from it.
  const host::Vector old_lens = ProjectorPointInWorld(projector.state.placement, *projector);
  const RigPoseResult pose =
      SolveRigPose({.aim = BeamInWorld(projector),
                    .old_direction = rig.key->proj_dir,
                    .old_base_body = rig.key->base_pivot * kMetres,
                    .old_base_world = ToEngineAxes(old_lens + *rig.way_to_base) * kMetres,
                    .new_direction = key.proj_dir,
                    .new_base_body = key.base_pivot * kMetres,
                    .bank = data.GetReal(param::kBanking),
                    .target = target ? std::optional(ToEngineAxes(*target) * kMetres) : std::nullopt},
                   FramingOverridesOf(data), 8);

  const host::Vector move = FromEngineAxes(pose.lens_world * (1 / kMetres)) - old_lens;
  // The key and the way to the base are kept even when the move turns out too small, because the
  // lens has changed all the same.
  rig.key = key;
  rig.way_to_base = FromEngineAxes((pose.base_world - pose.lens_world) * (1 / kMetres));
  // The length is squared, so this is a thousandth of a unit. Written with a negation, it also
  // refuses a move that is not a number.
  if (!(move.SquaredLength() > 1e-6)) return false;
  MoveInWorld(projector, move);
  return true;
}

// While the projector point is held apart from the axis, it is that which slides along the beam.
bool SlideHeldLens(ConstProjector projector, const AxisHoldBuildKey& key) {
  auto& held = projector.state.placement.held_rig_origin;
  // Needs the old key beside the new one, so the stored key is replaced only afterwards.
  const AnchorSlideResult slide =
      SolveProjectorPose(BeamInWorld(projector), key, *projector.state.rig.key, SwapYAndZ(*held));
  projector.state.rig.key = key;
  if (slide.slid) held = SwapYAndZ(slide.lens_world);
  return slide.slid;
}

}  // namespace

bool HoldMachineOnLensChange(Projector projector, const ProjectorSpec& spec, bool hold_body) {
  if (!spec.projector_found) return false;
  const auto given = [](bool has, const Vector3D& v) {
    return has ? std::optional(SwapYAndZ(v)) : std::nullopt;
  };
  const AxisHoldBuildKey key =
      MakeAxisHoldBuildKey(SwapYAndZ(spec.base_pivot), given(spec.has_mesh_shift, spec.mesh_shift),
                           given(spec.has_proj_dir, spec.proj_dir));
  const auto& last_key = projector.state.rig.key;
  AxisHoldGuards guards = GuardsOf(projector.state, projector->Data());
  guards.automatic_switch = true;
  // Without an earlier key there is nothing to compare with, and the build doesn't count as
  // changed.
  guards.build_changed = last_key && BuildKeyChanged(*last_key, key, 1e-6, 1e-10);
  switch (ChooseAxisHold(guards)) {
    case AxisHold::kMoveBody:
      // Without hold_body nothing is touched, not even the stored key.
      return hold_body && MoveToNewLens(projector, key);
    case AxisHold::kSlideLensAnchor:
      return SlideHeldLens(projector, key);
    default:
      return false;
  }
}

}  // namespace halvo
