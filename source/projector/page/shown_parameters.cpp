/*
 * Translates between the values that a projector displays or is asked for and those that its
 * container stores. Reading goes through GetShownParameter, which fills in defaults, turns the
 * lens shift into its shown form and completes the calculation block. Writing goes through
 * SetShownParameter for ranged fields and lens shifts, and through SetGadgetParameter for the two
 * gadget records. A gadget request is reduced to the inputs behind it, and the stored record stays
 * as it was. Getters and setters return false for ids that they don't handle, so that a caller can
 * go on with its own treatment.
 */
#include "projector/page/shown_parameters.h"

#include <algorithm>
#include <cmath>

#include "engine/geometry/clamped.h"
#include "engine/geometry/units.h"
#include "engine/lens/optics_edits.h"
#include "projector/state/gadget_data.h"
#include "projector/state/projector_update.h"
#include "rules/model/lens_shift.h"
#include "rules/model/parameter_ranges.h"
#include "rules/projector/optics_input.h"
#include "scene/placement.h"

namespace halvo {
namespace {

constexpr bool IsHorizontalShift(std::int32_t id) {
  return id == param::kShiftH || id == param::kShownShiftH;
}
constexpr bool IsVerticalShift(std::int32_t id) {
  return id == param::kShiftV || id == param::kShownShiftV;
}

// Scenes hold only part of the block, and the rest returns when the projector is built. One that was loaded
// switched off isn't, so that what its block lacks comes from where it is stored.
CalcBlockData Completed(CalcBlockData block, const host::Container& projector) {
  // Zero counts as lacking here, so a field that is really zero is also read from its stored
  // parameter, which gives the same when that is zero too.
  const auto complete = [&](double& value, param::Id stored) {
    if (value == 0) value = projector.GetReal(stored);
  };
  complete(block.sw_in_cm, param::kAskedWidth);
  complete(block.pixel_in_mm, param::kPixelSize);
  complete(block.lux_in, param::kLux);
  complete(block.l_cm, param::kDistance);
  complete(block.sh_cm, param::kSolvedHeight);
  return block;
}

// Empty when the projector stores no block, which GetShownParameter turns into false and
// AskForDistance into a missing present distance.
std::optional<CalcBlockData> ShownCalcBlock(const host::Container& projector) {
  const auto block = projector.GetCustom<GadgetData<CalcBlockData>>(param::kCalcBlock);
  return block ? std::optional(Completed(block->record, projector)) : std::nullopt;
}

// The block read here is still the one from before the request, since SetGadgetParameter doesn't
// store the new one. Its l_cm therefore tells the placement which distance was shown until now.
void AskForDistance(Projector projector, double distance) {
  const auto shown = ShownCalcBlock(projector->Data());
  ApplyTargetPlacement(projector.state.placement, *projector, projector.Model().spec.get(), distance,
                       shown ? std::optional(shown->l_cm) : std::nullopt);
}

// Compares with the width last asked for, or with the screen width while none above 0.001 was
// asked. With 0 asked and a screen of 500, a request for 500 changes nothing, and one for 400 goes
// on to the scene.
void AskForWidth(Projector projector, double width) {
  const double asked = projector->Data().GetReal(param::kAskedWidth);
  const double before = asked > 0.001 ? asked : projector->Data().GetReal(param::kScreenWidth);
  if (std::abs(width - before) > 1e-6) SetScreenWidthInScene(projector, width);
}

// Only the input that belongs to the requested mode is taken from the block; the other inputs in
// it are ignored. The mode is stored first, so that the edits below already find the new one.
void ApplyCalcBlockRequest(Projector projector, const CalcBlockData& block) {
  host::Container& data = projector->Data();
  if (block.mode != data.GetInt(param::kOpticsMode)) {
    data.Set(param::kOpticsMode, block.mode);
    projector->MarkChanged(host::change::kDescription);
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
      AskForDistance(projector, block.l_cm);
      break;
    default:
      AskForWidth(projector, std::max(0.0, block.sw_in_cm));
      break;
  }
}

// Whether the scale may be edited is decided by the stored record when there is one, so a request
// can't unlock itself. The ratio is held at 0.001 or more, and a difference of up to 1e-9 is not
// written.
void ApplyThrowRatio(host::Container& data, const TrScaleData& scale) {
  const auto shown = data.GetCustom<GadgetData<TrScaleData>>(param::kThrowScale);
  if (!(shown ? shown->record : scale).editable) return;
  const double ratio = std::max(0.001, scale.ratio);
  if (std::abs(ratio - data.GetReal(param::kThrowRatio)) > 1e-9) data.Set(param::kThrowRatio, ratio);
}

}  // namespace

bool GetShownParameter(const host::Container& projector, std::int32_t id, host::Value& value) {
  if (id == param::kSlideOn) {
    value = int32_t{projector.GetBool(id, true)};
  } else if (id == param::kSlideIntensity) {
    value = std::max(0.0, projector.GetReal(id, 1.0));
  } else if (id == param::kColour) {
    value = projector.GetVector(id, host::Vector(1));
  } else if (IsHorizontalShift(id) || IsVerticalShift(id)) {
    // The shift is worked out from all parameters at each read, as its shown form depends on more
    // than the one stored number.
    value = ShownShift(ReadParameters(projector), IsHorizontalShift(id));
  } else if (const auto block = id == param::kCalcBlock ? ShownCalcBlock(projector) : std::nullopt) {
    value = host::MakeValue(GadgetData(*block));
  } else {
    return false;
  }
  return true;
}

bool SetShownParameter(ModelCache& cache, host::Container& projector, std::int32_t id,
                       const host::Value& value) {
  if (const auto range = RangeOfParameter(id)) {
    const double held = Clamped(host::AsReal(value), range->lowest, range->highest);
    // The clamping is done on a real number. A whole number is turned back into one, so that the
    // parameter keeps the type it was given in.
    const bool is_whole = std::holds_alternative<std::int32_t>(value);
    projector.Set(id, is_whole ? host::Value(WholePart(held)) : host::Value(held));
    return true;
  }
  if (!IsHorizontalShift(id) && !IsVerticalShift(id)) return false;
  const ResolvedModel model = cache.Resolve(projector);
  ApplyRule(projector, [&](ProjectorParameters& p) {
    EditShownShift(p, model.spec.get(), IsHorizontalShift(id), host::AsReal(value));
  });
  return true;
}

bool SetGadgetParameter(Projector projector, std::int32_t id, const host::Value& value) {
  if (id == param::kCalcBlock) {
    const auto block = host::AsCustom<GadgetData<CalcBlockData>>(value);
    // Completed before it is applied: a zero that only means "not in this block" would otherwise
    // be written as the requested input.
    if (block) ApplyCalcBlockRequest(projector, Completed(block->record, projector->Data()));
    // Also true when the value holds no such record. The id is handled here, and the request is
    // dropped.
    return true;
  }
  if (id == param::kThrowScale) {
    const auto scale = host::AsCustom<GadgetData<TrScaleData>>(value);
    if (scale) ApplyThrowRatio(projector->Data(), scale->record);
    return true;
  }
  return false;
}

}  // namespace halvo
