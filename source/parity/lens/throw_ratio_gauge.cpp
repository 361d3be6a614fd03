#include <stdexcept>

#include "engine/lens/throw_ratio_scale.h"
#include "parity/lens/gauge_scan.h"
#include "parity/replay/lots.h"
#include "parity/toolkit/throw_windows.h"
#include "rules/projector/optics_input.h"

namespace halvo::parity {
namespace {

// The projector keeps the count as a text, and an unknown one as an empty text.
json LensMounted(const json& input) {
  const bool locked = Flag(input, "lens_locked");
  const std::int32_t count = Integer(input, "cover_count");
  return MountedOrForced(locked, BuiltLensId(count >= 0 ? std::to_string(count) : ""));
}

json TrEditable(const json& input) {
  constexpr std::int32_t kViewportGauge = 0;
  constexpr std::int32_t kAttributeScale = 1;
  const auto surface = input.at("surface").get<std::string>();
  if (surface == "AttributeScale")
    return GaugeModeApplies(ParseOpticsMode(input.at("mode")), kAttributeScale);
  if (surface == "ViewportGauge") return GaugeModeApplies(ParseOpticsMode(input.at("mode")), kViewportGauge);
  throw std::runtime_error("unknown surface: " + surface);
}

json BarOrder(const json& input) {
  return GaugeBarIndexOrder(LensThrowWindowsFromJson(input.at("windows")));
}

json BarSpan(const json& input) {
  const RatioBounds bounds = ThrowWindowBounds(LensThrowWindowFromJson(input.at("window")));
  return bounds.ok ? json::array({bounds.low, bounds.high}) : json();
}

json TrChangeApplies(const json& input) {
  const OpticsMode mode = ParseOpticsMode(input.at("mode"));
  const auto [current, wanted] = InOrder(Number, input, "current_tr", "new_tr");
  return ThrowRatioEditDiffers(mode, wanted, current);
}

json LensPick(const json& input) {
  const LensThrowWindow window = LensThrowWindowFromJson(input.at("window"));
  const double ratio = Number(input, "current_tr");
  return LensScaleMarkToJson(CurrentLensScaleMark(window, Integer(input, "current_lens_id"), ratio));
}

json TrScale(const json& input) {
  const std::vector<LensThrowWindow> windows = LensThrowWindowsFromJson(input.at("windows"));
  return TrScaleToJson(windows, {.active_lens_id = Integer(input, "active_lens_id"),
                                 .ratio = Number(input, "tr"),
                                 .lens_locked = Flag(input, "lens_locked"),
                                 .custom_bounds = Flag(input, "custom_bounds"),
                                 .fallback_low = Number(input, "fallback_lo"),
                                 .fallback_high = Number(input, "fallback_hi"),
                                 .max_bands = IntegerOr(input, "max_bands", 0)});
}

constexpr Operation kOperations[] = {
    {"CoverageState", [](const json& input) { return CoverageToJson(Integer(input, "cover_count")); }},
    {"LensMounted", LensMounted},
    {"TrEditable", TrEditable},
    {"GaugeBarOrder", BarOrder},
    {"GaugeBarSpan", BarSpan},
    {"GaugeTrChangeApplies", TrChangeApplies},
    {"GaugeLensPick", LensPick},
    {"BuildTrScale", TrScale},
    {"DbScan", [](const json&) { return GaugeDbScan(); }},
};

}  // namespace

json GeneratorLotL14(const std::string& operation, const json& input) {
  return RunOperation(kOperations, operation, input, "generator: no L14 function ");
}

}  // namespace halvo::parity
