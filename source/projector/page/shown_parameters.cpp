#include "projector/page/shown_parameters.h"

#include <algorithm>

#include "engine/geometry/clamped.h"
#include "projector/state/projector_update.h"
#include "rules/model/lens_shift.h"
#include "rules/model/parameter_ranges.h"

namespace halvo {
namespace {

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
    value = std::max(0.0, projector.GetReal(id, 1.0));
  } else if (IsHorizontalShift(id) || IsVerticalShift(id)) {
    value = ShownShift(ReadParameters(projector), IsHorizontalShift(id));
  } else {
    return false;
  }
  return true;
}

bool SetShownParameter(ModelCache& cache, host::Container& projector, std::int32_t id,
                       const host::Value& value) {
  if (const auto range = RangeOfParameter(id)) {
    const double held = Clamped(host::AsReal(value), range->lowest, range->highest);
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

}  // namespace halvo
