#include "projector/state/projector_update.h"

#include <cmath>
#include <set>

#include "host/application.h"
#include "projector/state/gadget_data.h"
#include "projector/state/lens_hold.h"
#include "projectordatabase/catalogue/queries.h"
#include "rules/model/projector_limits.h"
#include "rules/projector/lens_choice.h"
#include "rules/projector/projector_edits.h"
#include "rules/projector/stack_rules.h"
#include "rules/windows/optics_info.h"
#include "scene/convert.h"
#include "scene/placement.h"

namespace halvo {
namespace {

// What isn't the input is asked for as it is, so that the image stays when the user makes it the input.
CalcBlockData WithPresentImage(CalcBlockData block) {
  if (EngineMode(block.mode) != kPixelSizeMode) block.pixel_in_mm = block.pixel_mm;
  if (EngineMode(block.mode) != kIlluminanceMode) block.lux_in = block.lux;
  return block;
}

// True when it is another one.
bool PickLensForRatio(Projector projector) {
  const ResolvedModel model = projector.Model();
  return ApplyRule(projector->Data(),
                   [&](ProjectorParameters& p) { return SyncLensSelection(p, model.Sources()); });
}

// The lens is another one than the machine was built with.
void FollowLens(Projector projector, bool holds_machine) {
  const ResolvedModel model = projector.Model();
  if (model.spec && HoldMachineOnLensChange(projector, *model.spec, holds_machine)) {
    SyncOpticsDistanceToAnchor(projector.state.placement, *projector);
  }
}

// Solve is told whether the image gives way to the lens.
template <class Solve>
void SettleLens(Projector projector, double asked_ratio, UseLens lens, bool holds_machine,
                const Solve& solve) {
  if (lens == UseLens::kForRatio) SyncLensSelection(projector, holds_machine);
  solve(false);
  const double change = projector->Data().GetReal(param::kThrowRatio) - asked_ratio;
  if (lens == UseLens::kPicked || std::abs(change) <= 1e-9 * asked_ratio) return;
  // More light means a wider image, and a width that no lens makes goes to the nearest one. Another lens on a
  // machine that stays is elsewhere, from where yet another may be the right one. When that is one of the
  // former, none makes this image from where the machine stands. Then the machine gives way by what the two
  // differ, or the image does while it is the screen point that the user holds.
  const auto lens_now = [&] { return projector->Data().GetInt(param::kLensId); };
  std::set<std::int32_t> tried{lens_now()};
  while (PickLensForRatio(projector)) {
    const bool is_new = tried.insert(lens_now()).second;
    FollowLens(projector, holds_machine && is_new);
    solve(!is_new);
    if (!is_new) return;
  }
}

}  // namespace

void SolveOpticsInfo(Projector projector, bool hold, bool keep_lens) {
  const ResolvedModel model = projector.Model();
  ProjectorSources sources = model.Sources();
  sources.keep_lens = keep_lens;
  const OpticsInfo info = ApplyRule(projector->Data(), [&](ProjectorParameters& p) {
    return SolveOpticsInfo(p, sources, model.catalogue.get(), hold);
  });
  for (const ParameterText& text : info.texts) projector->Data().Set(text.id, text.text);
  projector->Data().Set(param::kCalcBlock, GadgetData(WithPresentImage(info.calc_block)));
  projector->Data().Set(param::kThrowScale, GadgetData(info.throw_scale));
  projector->Data().Set(param::kInfoSheet, GadgetData(info.info_sheet));
}

bool SetScreenWidthInScene(Projector projector, double width) {
  const ResolvedModel model = projector.Model();
  const auto distance = DistanceToScreenPoint(projector.state.placement, PoseOf(*projector));
  return ApplyRule(projector->Data(), [&](ProjectorParameters& p) {
    const double measured = p.free_from_target ? 0 : distance.value_or(0);
    if (!SetScreenWidthFields(p, model.Sources(), width, measured)) return false;
    AskForStoredImage(p, model.Sources());
    return true;
  });
}

void EnforceProjectorLimits(Projector projector) {
  const ResolvedModel model = projector.Model();
  ApplyRule(projector->Data(), [&](ProjectorParameters& p) { EnforceProjectorLimits(p, model.Sources()); });
}

bool SyncLensSelection(Projector projector, bool holds_machine) {
  if (!PickLensForRatio(projector)) return false;
  FollowLens(projector, holds_machine);
  return true;
}

void TakeLensOfModel(Projector projector, bool reset) {
  const ResolvedModel model = projector.Model();
  ApplyRule(projector->Data(), [&](ProjectorParameters& p) {
    if (SettleNodeLensChoice(p, model.catalogue.get(), reset) || !FoundSpec(p, model.spec.get())) return;
    p.lens_id = quern::DefaultLensIdOfProjector(*model.catalogue, p.projector_id);
    SettleNodeLensChoice(p, model.catalogue.get(), false);
  });
}

void SettleOptics(Projector projector, UseLens lens, bool holds_machine) {
  SettleLens(projector, projector->Data().GetReal(param::kThrowRatio), lens, holds_machine,
             [&](bool keep_lens) {
               EnforceProjectorLimits(projector);
               SolveOpticsInfo(projector, false, keep_lens);
             });
}

void SettleOpticsOfHeldScreen(Projector projector, double ratio_before) {
  SettleLens(projector, ratio_before, UseLens::kPresent, false,
             [&](bool keep_lens) { SolveOpticsInfo(projector, true, keep_lens); });
}

void ChooseLens(Projector projector, std::int32_t lens_id) {
  if (projector->Data().GetInt(param::kLensId) == lens_id) return;
  projector->Data().Set(param::kLensId, lens_id);
  FollowLens(projector, true);
  SettleOptics(projector, UseLens::kPicked);
}

bool CheckStackOrigin(Projector projector) {
  if (!projector.state.rig.built) return false;
  const ResolvedModel model = projector.Model();
  const auto move = ApplyRule(projector->Data(),
                              [&](ProjectorParameters& p) { return CheckStackOrigin(p, model.spec.get()); });
  if (!move) return false;
  // Along the picture's edges, as the stack stands. The screen point goes along, so that the beam keeps its
  // direction.
  const host::Matrix& beam = projector.state.rig.beam;
  const host::Vector way = TurnOf(projector->Global()).Turn(beam.v2 * move->y - beam.v1 * move->x);
  auto& screen_point = projector.state.placement.screen_point;
  if (screen_point) screen_point = *screen_point + FromHost(way);
  MoveInWorld(projector, way);
  projector->MarkChanged(host::change::kData);
  return true;
}

void SettleProjector(Projector projector) {
  CheckStackOrigin(projector);
  SettleOptics(projector, UseLens::kPresent, false);
  projector->MarkChanged(host::change::kData | host::change::kCache | host::change::kDescription);
  host::PostChangeEvent();
}

bool WasSolvedWithoutModel(const host::Object& projector) {
  return projector.Data().GetText(param::kMatrixText).ends_with(kWithoutRecord);
}

void MoveInWorld(Projector projector, const host::Vector& way) {
  PlacementState& placement = projector.state.placement;
  if (placement.held_rig_origin) placement.held_rig_origin = *placement.held_rig_origin + FromHost(way);
  const host::Vector place = projector->Global().off + way;
  projector->SetGlobalPosition(place);
  // The user may have moved it since, which is still to be followed.
  placement.last_axis = placement.last_axis ? *placement.last_axis + FromHost(way) : FromHost(place);
}

void SetTurnPastTag(Projector projector, const host::Matrix& turn) {
  host::Tag* tag = projector->FindTag(host::type::kProtectionTag);
  const bool locked = tag && tag->Data().GetBool(host::param::kProtectRotation);
  if (locked) tag->Data().Set(host::param::kProtectRotation, int32_t{0});
  projector->SetLocal({projector->Position(), turn.v1, turn.v2, turn.v3});
  if (locked) tag->Data().Set(host::param::kProtectRotation, int32_t{1});
  projector.state.rig.seen_turn = TurnOf(projector->Global());
}

void TurnTowards(Projector projector, const host::Vector& direction, const host::Vector& up) {
  // In the group's axes, which may be scaled unevenly.
  const host::Matrix to_group = projector->ParentGlobal().Inverse();
  const auto in_group = [&](const host::Vector& way) { return ToEngineAxes(to_group.Turn(way)); };
  SetTurnPastTag(projector, LookAlong(MakeBeamFrame(in_group(direction), in_group(up), 0)));
}

}  // namespace halvo
