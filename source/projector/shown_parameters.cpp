/*
 * Converts between the stored parameters of a projector and the values that are shown for them. A
 * shift is stored in image widths and shown multiplied by a factor for its axis; the slide switch
 * and intensity only get defaults and a lower bound. Both public functions return false for an id
 * they don't handle, and only shifts can be set here.
 */
#include "projector/shown_parameters.h"

#include <algorithm>
#include <cmath>

#include "engine/shift_rules.h"
#include "engine/shift_units.h"
#include "projector/projector_update.h"
#include "projector/rules/limits/projector_limits.h"

namespace halvo {
namespace {

// From a shift in image widths to the one that is shown.
double ShownShiftFactor(const ProjectorParameters& p, bool horizontal) {
  return IsCustom(p) ? ShiftPercentFactor(horizontal, p.matrix_h, p.matrix_v)
                     : ShiftPercentFactor(horizontal, p.used_matrix_h, p.used_matrix_v);
}

void EditShift(ProjectorParameters& p, const ProjectorSpec* spec, bool horizontal, double shown) {
  // Has to come before the shift fields are read as the start of the fit.
  MigrateLegacyShift(p);
  const double factor = ShownShiftFactor(p, horizontal);
  // With a factor of 50, a shown 25 becomes a stored 0.5. The test keeps a factor near zero from
  // being a divisor.
  double wanted = factor > 1e-9 ? shown / factor : shown;
  if (IsCustom(p)) wanted = ClampShiftAxis(CustomShiftTravelRaw(p), horizontal, wanted);

  const auto machines = StackCellOffsets(StackLayoutOf(p, spec), PositiveWidth(p));
  // Both axes are written back from the result, although only one was edited.
  const Point2 shift =
      FitShiftByBisection(horizontal ? Axis::kHorizontal : Axis::kVertical, ImageCircleOfNode(p, spec),
                          machines, true, {p.shift_h, p.shift_v}, wanted);
  p.shift_h = shift.x;
  p.shift_v = shift.y;
}

constexpr bool IsHorizontalShift(std::int32_t id) {
  return id == param::kShiftH || id == param::kShownShiftH;
}
constexpr bool IsVerticalShift(std::int32_t id) {
  return id == param::kShiftV || id == param::kShownShiftV;
}

}  // namespace

bool GetShownParameter(const host::Container& projector, std::int32_t id, host::Value& value) {
  if (id == param::kSlideOn) {
    value = int32_t{projector.GetBool(id, true)};
  } else if (id == param::kSlideIntensity) {
    // A missing intensity reads as 1, a negative one as 0.
    value = std::max(0.0, projector.GetReal(id, 1.0));
  } else if (IsHorizontalShift(id) || IsVerticalShift(id)) {
    const bool horizontal = IsHorizontalShift(id);
    const double stored = projector.GetReal(horizontal ? param::kShiftH : param::kShiftV);
    value = SnapTowardZero(stored * ShownShiftFactor(ReadParameters(projector), horizontal), 0.0001);
  } else {
    return false;
  }
  return true;
}

bool SetShownParameter(ModelCache& cache, host::Container& projector, std::int32_t id,
                       const host::Value& value) {
  if (!IsHorizontalShift(id) && !IsVerticalShift(id)) return false;
  // This local keeps the spec alive while the rule runs, since EditShift gets only a raw pointer
  // to it.
  const ResolvedModel model = cache.Resolve(projector);
  ApplyRule(projector, [&](ProjectorParameters& p) {
    EditShift(p, model.spec.get(), IsHorizontalShift(id), host::AsReal(value));
  });
  return true;
}

}  // namespace halvo
