/*
 * Carries the projector rules over to the scene. Most functions resolve the model, run a rule on
 * the parameters through ApplyRule and then store its texts and records or move the object
 * accordingly. MatchLensToRatio ties them together: it picks the lens, enforces the limits and
 * refreshes the shown information. The functions that move or turn the object also update the
 * generator's placement and rig state, so that this state and the object agree afterwards.
 */
#include "projector/projector_update.h"

#include "projector/aim.h"
#include "projector/gadget_data.h"
#include "projector/lens_hold.h"
#include "projector/rules/limits/projector_limits.h"
#include "projector/rules/optics/lens_choice.h"
#include "projector/rules/optics/optics_info.h"
#include "projector/rules/optics/projector_edits.h"
#include "projector/rules/stacking/stack_rules.h"
#include "scene/convert.h"
#include "scene/placement.h"

namespace halvo {
namespace {

// What isn't the input is asked for as it is, so that the image stays when the user makes it the input.
CalcBlockData WithPresentImage(CalcBlockData block) {
  // In pixel size mode, for instance, the asked pixel size stays as entered, while lux_in takes
  // over the computed lux. A later switch to illuminance then starts from the present picture.
  if (EngineMode(block.mode) != kPixelSizeMode) block.pixel_in_mm = block.pixel_mm;
  if (EngineMode(block.mode) != kIlluminanceMode) block.lux_in = block.lux;
  return block;
}

}  // namespace

// Texts and gadget records come from the same run of the rule, so they describe the same
// parameters. The rule may edit these as well, which is why it goes through ApplyRule.
void FormatOpticsInfo(ProjectorGenerator& generator, host::Object& projector, bool hold) {
  const ResolvedModel model = generator.model.Resolve(projector.Data());
  const OpticsInfo info = ApplyRule(projector.Data(), [&](ProjectorParameters& p) {
    return FormatOpticsInfo(p, model.Sources(), model.catalogue.get(), hold);
  });
  for (const ParameterText& text : info.texts) projector.Data().Set(text.id, text.text);
  projector.Data().Set(param::kCalcBlock, GadgetData(WithPresentImage(info.calc_block)));
  projector.Data().Set(param::kThrowScale, GadgetData(info.throw_scale));
  projector.Data().Set(param::kInfoSheet, GadgetData(info.info_sheet));
}

void SetScreenWidthInScene(ProjectorGenerator& generator, host::Object& projector, double width) {
  const ResolvedModel model = generator.model.Resolve(projector.Data());
  const auto distance = DistanceToScreenPoint(generator.placement, FromHost(projector.Global()));
  ApplyRule(projector.Data(), [&](ProjectorParameters& p) {
    // A distance of 0 is passed when the projector is free from its target or when there is no
    // screen point to measure to.
    SetScreenWidthFields(p, model.Sources(), width, p.free_from_target ? 0 : distance.value_or(0));
  });
}

void EnforceProjectorLimits(ProjectorGenerator& generator, host::Object& projector) {
  const ResolvedModel model = generator.model.Resolve(projector.Data());
  ApplyRule(projector.Data(), [&](ProjectorParameters& p) { EnforceProjectorLimits(p, model.Sources()); });
}

// Returns whether the rule changed the lens. Only then is the machine held in place where asked,
// and the distance is synchronised if that holding took effect.
bool SyncLensSelection(ProjectorGenerator& generator, host::Object& projector, bool hold_body) {
  const ResolvedModel model = generator.model.Resolve(projector.Data());
  if (!ApplyRule(projector.Data(),
                 [&](ProjectorParameters& p) { return SyncLensSelection(p, model.Sources()); })) {
    return false;
  }
  // Resolved a second time, because the parameters now name another lens and the first result
  // belongs to the old one.
  const ResolvedModel with_lens = generator.model.Resolve(projector.Data());
  if (with_lens.spec && HoldMachineOnLensChange(generator, projector, *with_lens.spec, hold_body)) {
    SyncOpticsDistanceToAnchor(generator.placement, projector);
  }
  return true;
}

void MatchLensToRatio(ProjectorGenerator& generator, host::Object& projector, bool hold_body) {
  // Another lens on a machine that stays is elsewhere, from where the first may be the right one again.
  for (const bool hold : {hold_body, false}) {
    if (!SyncLensSelection(generator, projector, hold)) return;
    EnforceProjectorLimits(generator, projector);
    FormatOpticsInfo(generator, projector);
  }
}

bool CheckStackOrigin(ProjectorGenerator& generator, host::Object& projector) {
  // The beam matrix used below comes from the built rig, so there is nothing to measure along
  // before that.
  if (!generator.rig.built) return false;
  const ResolvedModel model = generator.model.Resolve(projector.Data());
  const auto move = ApplyRule(projector.Data(),
                              [&](ProjectorParameters& p) { return CheckStackOrigin(p, model.spec.get()); });
  if (!move) return false;
  // Along the picture's edges, as the stack stands. The screen point goes along, so that the beam keeps its
  // direction.
  const host::Matrix& beam = generator.rig.beam;
  // The beam's first axis points to the left, hence the minus for x. A move of x = 10 and y = 5
  // gives 5 times v2 minus 10 times v1, which is then turned into the world.
  const host::Vector way = projector.Global().Turn(beam.v2 * move->y - beam.v1 * move->x);
  auto& screen_point = generator.placement.screen_point;
  if (screen_point) screen_point = *screen_point + FromHost(way);
  MoveInWorld(generator, projector, way);
  projector.MarkChanged(host::change::kData);
  return true;
}

// The way is in world coordinates, but positions are set relative to the parent. Below an
// unturned, unscaled parent at x = 100, an object at 150 that moves by 10 gets the world place 160
// and the position 60. A held rig origin shifts by the same way, and last_axis takes the new
// place.
void MoveInWorld(ProjectorGenerator& generator, host::Object& projector, const host::Vector& way) {
  PlacementState& placement = generator.placement;
  if (placement.held_rig_origin) placement.held_rig_origin = *placement.held_rig_origin + FromHost(way);
  const host::Vector place = projector.Global().off + way;
  projector.SetPosition(projector.ParentGlobal().Inverse() * place);
  placement.last_axis = FromHost(place);
  generator.rig.moved_by_module = true;
}

// A rotation lock on the object is lifted for the one call and put back afterwards, but only if it
// was set before. The turn is recorded last, from the object's actual global matrix.
void SetRotationPastTag(ProjectorGenerator& generator, host::Object& projector, const host::Vector& hpb) {
  host::Tag* tag = projector.FindTag(host::type::kProtectionTag);
  const bool locked = tag && tag->Data().GetBool(host::param::kProtectRotation);
  if (locked) tag->Data().Set(host::param::kProtectRotation, int32_t{0});
  projector.SetRotation(hpb);
  if (locked) tag->Data().Set(host::param::kProtectRotation, int32_t{1});
  generator.rig.seen_turn = TurnOf(projector.Global());
}

void TurnTowards(ProjectorGenerator& generator, host::Object& projector, const host::Vector& direction,
                 const host::Vector& up) {
  // The wanted orientation is built in the world. Multiplying by the inverse of the parent's turn
  // makes it relative to the parent, as SetRotation needs it.
  const host::Matrix in_world = LookAlong(MakeBeamFrame(ToEngineAxes(direction), ToEngineAxes(up), 0));
  const host::Matrix parent = TurnOf(projector.ParentGlobal());
  SetRotationPastTag(generator, projector, host::HpbFromRotation(parent.Inverse() * in_world));
}

}  // namespace halvo
