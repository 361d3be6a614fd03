/*
 * Limits the numbers that describe a projector by looking up each parameter's id in one table of
 * closed ranges. The clamp and other callers of the lookup share that table, so a changed bound
 * reaches them together.
 */
#include "rules/model/parameter_ranges.h"

#include <type_traits>

#include "engine/geometry/clamped.h"
#include "rules/model/custom_preset.h"

namespace halvo {

std::optional<ParameterRange> RangeOfParameter(param::Id id) {
  constexpr ParameterRange kSize{1, 1000}, kLength{0, 1000}, kShift{0, 1000}, kThrowRatio{0.01, 100};
  switch (id) {
    case param::kBodyWidth:
    case param::kBodyHeight:
    case param::kBodyDepth:
    case param::kFrameWidth:
    case param::kFrameHeight:
    case param::kFrameDepth:
      return kSize;
    case param::kLensDiameter:
    case param::kFrameTube:
      return ParameterRange{0.1, 1000};
    case param::kLensL1:
    case param::kLensL2:
    case param::kLensL3:
      return kLength;
    case param::kMatrixH:
    case param::kMatrixV:
      return ParameterRange{1, kMostPresetPixels};
    case param::kLumens:
      return ParameterRange{1, 1000000};  // 0 would be read as not known
    case param::kThrowRatioMin:
    case param::kThrowRatioMax:
      return kThrowRatio;
    case param::kShiftUp:
    case param::kShiftDown:
    case param::kShiftLeft:
    case param::kShiftRight:
      return kShift;  // large ones are percentages
    case param::kStackUnits:
    case param::kStackUnitsCross:
      return ParameterRange{1, 64};  // more would keep the host busy for minutes
    case param::kStackPitch:
    case param::kStackGap:
      return ParameterRange{0, 10000};
    default:
      // An id without a case has no limit, so its field passes through the clamp unchanged.
      return std::nullopt;
  }
}

void HoldParametersInRange(ProjectorParameters& p) {
  ForEachParameter(p, [](param::Id id, auto& field) {
    using Field = std::remove_reference_t<decltype(field)>;
    // Decided at compile time, because the visitor is instantiated for each field type; a field
    // that is neither a double nor a 32-bit integer is skipped even if its id has a range.
    if constexpr (std::is_same_v<Field, double> || std::is_same_v<Field, std::int32_t>) {
      if (const auto range = RangeOfParameter(id)) {
        // The bounds are doubles, so an integer field is cast back: a matrix width of 0 becomes 1.
        field = static_cast<Field>(Clamped(field, range->lowest, range->highest));
      }
    }
  });
}

}  // namespace halvo
