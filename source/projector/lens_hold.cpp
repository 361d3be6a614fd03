#include "projector/lens_hold.h"

#include "projector/aim.h"
#include "projector/projector_update.h"
#include "projector/rules/parameters.h"
#include "scene/convert.h"

namespace halvo {
namespace {

constexpr double kMetres = 0.01;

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

}  // namespace

void HoldLensOnChange(ProjectorGenerator& generator, host::Object& projector, const ProjectorSpec& spec) {
  host::Container& data = projector.Data();
  RigState& rig = generator.rig;
  AxisHoldGuards guards = GuardsOf(generator, data);
  guards.automatic_switch = true;
  if (!spec.projector_found || ChooseAxisHold(guards) != AxisHold::kMoveBody) return;

  const auto given = [](bool has, const Vector3D& v) {
    return has ? std::optional(SwapYAndZ(v)) : std::nullopt;
  };
  const AxisHoldBuildKey key =
      MakeAxisHoldBuildKey(SwapYAndZ(spec.base_pivot), given(spec.has_mesh_shift, spec.mesh_shift),
                           given(spec.has_proj_dir, spec.proj_dir));
  const auto target = AimPoint(generator.placement, data);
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

  const host::Vector lens = FromEngineAxes(pose.lens_world * (1 / kMetres));
  const host::Vector move = lens - old_lens;
  rig.key = key;
  rig.way_to_base = FromEngineAxes((pose.base_world - pose.lens_world) * (1 / kMetres));
  if (move.SquaredLength() > 1e-6) MoveInWorld(generator, projector, move);
}

void HoldLensAnchor(ProjectorGenerator& generator, host::Object& projector, const AxisHoldBuildKey& key) {
  host::Container& data = projector.Data();
  RigState& rig = generator.rig;
  const std::int32_t chosen = std::exchange(rig.chosen_lens, 0);
  AxisHoldGuards guards = GuardsOf(generator, data);
  guards.automatic_switch = chosen != 0 && chosen == data.GetInt(param::kLensId);
  guards.build_changed = rig.key && BuildKeyChanged(*rig.key, key, 1e-6, 1e-10);
  if (ChooseAxisHold(guards) != AxisHold::kSlideLensAnchor) return;
  const Vector3D held = SwapYAndZ(*generator.placement.held_rig_origin);
  const AnchorSlideResult slide = SolveProjectorPose(BeamInWorld(generator, projector), key, *rig.key, held);
  if (slide.slid) data.Set(param::kProjectorPoint, FromEngineAxes(slide.lens_world));
}

}  // namespace halvo
