/*
 * Takes what the calculation block and the throw scale send back as custom values and turns it
 * into changes of the projector. SetGadgetParameter sorts them by id. The block may change the
 * optics mode first, then hands on the one input that belongs to that mode; the scale sets only
 * the throw ratio.
 */
#include "projector/page/gadget_edits.h"

#include <algorithm>
#include <cmath>

#include "engine/geometry/units.h"
#include "engine/lens/optics_edits.h"
#include "projector/state/gadget_data.h"
#include "projector/state/projector_update.h"
#include "rules/projector/optics_input.h"
#include "scene/placement.h"

namespace halvo {
namespace {

void AskForDistance(ProjectorState& state, host::Object& projector, double distance) {
  // The distance the block last showed goes along with the one asked for, or nullopt if no block
  // is stored.
  const auto shown = projector.Data().GetCustom<GadgetData<CalcBlockData>>(param::kCalcBlock);
  ApplyTargetPlacement(state.placement, projector, state.model.Resolve(projector.Data()).spec.get(), distance,
                       shown ? std::optional(shown->record.l_cm) : std::nullopt);
}

void AskForWidth(ProjectorState& state, host::Object& projector, double width) {
  const double asked = projector.Data().GetReal(param::kAskedWidth);
  // An earlier asked width goes before the screen's actual one. With 400 asked and 398 on the
  // screen, asking for 400 again does nothing.
  const double before = asked > 0.001 ? asked : projector.Data().GetReal(param::kScreenWidth);
  if (std::abs(width - before) > 1e-6) SetScreenWidthInScene(state, projector, width);
}

void ApplyCalcBlockRequest(ProjectorState& state, host::Object& projector, const CalcBlockData& block) {
  host::Container& data = projector.Data();
  if (block.mode != data.GetInt(param::kOpticsMode)) {
    // The block's own mode is stored, while the switch below goes by what EngineMode makes of it.
    data.Set(param::kOpticsMode, block.mode);
    projector.MarkChanged(host::change::kDescription);
  }
  const std::int32_t mode = EngineMode(block.mode);
  switch (mode) {
    case kIlluminanceMode:
      data.Set(param::kLux, FloorCalcBlockInput(mode, block.lux_in, kCentimetres));
      break;
    case kPixelSizeMode:
      data.Set(param::kPixelSize, FloorCalcBlockInput(mode, block.pixel_in_mm, kCentimetres));
      break;
    case kDistanceMode:
      AskForDistance(state, projector, block.l_cm);
      break;
    default:
      // The default case takes the remaining modes as a request for width, with negative input
      // raised to 0.
      AskForWidth(state, projector, std::max(0.0, block.sw_in_cm));
      break;
  }
}

void ApplyThrowRatio(host::Container& data, const TrScaleData& scale) {
  const auto shown = data.GetCustom<GadgetData<TrScaleData>>(param::kThrowScale);
  // The stored scale decides whether editing is allowed; the incoming one is asked only when none
  // is stored.
  if (!(shown ? shown->record : scale).editable) return;
  const double ratio = std::max(0.001, scale.ratio);
  // Skips differences up to 1e-9, so sending back an unchanged ratio writes nothing.
  if (std::abs(ratio - data.GetReal(param::kThrowRatio)) > 1e-9) data.Set(param::kThrowRatio, ratio);
}

}  // namespace

// True means that the id belongs to a gadget, even when the value had the wrong type and nothing
// was changed. False leaves the id to the caller.
bool SetGadgetParameter(ProjectorState& state, host::Object& projector, std::int32_t id,
                        const host::Value& value) {
  if (id == param::kCalcBlock) {
    const auto block = host::AsCustom<GadgetData<CalcBlockData>>(value);
    if (block) ApplyCalcBlockRequest(state, projector, block->record);
    return true;
  }
  if (id == param::kThrowScale) {
    const auto scale = host::AsCustom<GadgetData<TrScaleData>>(value);
    if (scale) ApplyThrowRatio(projector.Data(), scale->record);
    return true;
  }
  return false;
}

}  // namespace halvo
