/*
 * Puts single gauge questions to the engine: coverage, mounted lens, editability, bar order and
 * span, ratio edits, lens marks and the whole scale. Each handler takes its complete case from the
 * JSON input and keeps nothing between calls. TrScale does the most work, as it sets up projector
 * parameters and matches the resulting bands with their windows again. GeneratorLotL14 selects the
 * handler through kOperations.
 */
#include <stdexcept>

#include "engine/throw_ratio_scale.h"
#include "parity/lots.h"
#include "parity/toolkit/throw_windows.h"
#include "projector/rules/optics/optics_info.h"

namespace halvo::parity {
namespace {

json Coverage(const json& input) {
  // Only codes 1 and 2 have names of their own; all others read "None".
  switch (CoverageState(Integer(input, "cover_count"))) {
    case 1:
      return "One";
    case 2:
      return "Several";
    default:
      return "None";
  }
}

// The projector keeps the count as a text, and an unknown one as an empty text.
json LensMounted(const json& input) {
  const bool locked = Flag(input, "lens_locked");
  const std::int32_t count = Integer(input, "cover_count");
  // A count of 3 travels as "3" and -1 as an empty text. BuiltLensId turns either back into a
  // number before the lock is considered.
  return MountedOrForced(locked, BuiltLensId(count >= 0 ? std::to_string(count) : ""));
}

json TrEditable(const json& input) {
  constexpr std::int32_t kViewportGauge = 0;
  constexpr std::int32_t kAttributeScale = 1;
  const auto surface = input.at("surface").get<std::string>();
  if (surface == "AttributeScale")
    return GaugeModeApplies(ParseOpticsMode(input.at("mode")), kAttributeScale);
  if (surface == "ViewportGauge") return GaugeModeApplies(ParseOpticsMode(input.at("mode")), kViewportGauge);
  // Reached only when neither name matched, so a misspelt surface is an error and not a "false".
  throw std::runtime_error("unknown surface: " + surface);
}

json BarOrder(const json& input) {
  return GaugeBarIndexOrder(LensThrowWindowsFromJson(input.at("windows")));
}

json BarSpan(const json& input) {
  const RatioBounds bounds = ThrowWindowBounds(LensThrowWindowFromJson(input.at("window")));
  // Null stands for a window that has no usable bounds.
  return bounds.ok ? json::array({bounds.low, bounds.high}) : json();
}

json TrChangeApplies(const json& input) {
  // The new ratio goes before the current one.
  return ThrowRatioEditDiffers(ParseOpticsMode(input.at("mode")), Number(input, "new_tr"),
                               Number(input, "current_tr"));
}

json LensPick(const json& input) {
  const LensScaleMark mark =
      CurrentLensScaleMark(LensThrowWindowFromJson(input.at("window")), Integer(input, "current_lens_id"),
                           Number(input, "current_tr"));
  return {{"move_tr", mark.shown},
          {"tr", mark.mid_ratio},
          {"switch_lens", mark.other_lens},
          {"is_auto_switch", mark.other_lens}};
}

json TrScale(const json& input) {
  const std::vector<LensThrowWindow> windows = LensThrowWindowsFromJson(input.at("windows"));
  // Starts from default parameters on every call; only the lens, its lock, the source and the lock
  // option are set for the case.
  ProjectorParameters p;
  p.lens_id = Integer(input, "active_lens_id");
  p.lens_lock = Flag(input, "lens_locked");
  p.source = Flag(input, "custom_bounds") ? 1 : 0;
  p.locked_lens_option = true;
  // Receives one window index for each band, in the order of the bands. The loop below relies on
  // the two lists being equally long.
  std::vector<std::int32_t> window_indexes;
  const TrScaleData scale =
      BuildThrowScale(p, windows, Number(input, "tr"), Number(input, "fallback_lo"),
                      Number(input, "fallback_hi"), input.value("max_bands", 0), &window_indexes);

  json bands = json::array();
  for (std::size_t i = 0; i < scale.bands.size(); ++i) {
    const TrScaleBand& band = scale.bands[i];
    bands.push_back({{"window_index", window_indexes[i]},
                     {"lens_id", windows[static_cast<std::size_t>(window_indexes[i])].lens_id},
                     {"tr_min", band.tr_min},
                     {"tr_max", band.tr_max},
                     {"active", band.current},
                     {"rgb", VectorToJson(band.colour)}});
  }
  return {
      {"tr", scale.ratio}, {"bands", bands}, {"axis_min", scale.scale_min}, {"axis_max", scale.scale_max}};
}

constexpr Operation kOperations[] = {
    {"CoverageState", Coverage}, {"LensMounted", LensMounted}, {"TrEditable", TrEditable},
    {"GaugeBarOrder", BarOrder}, {"GaugeBarSpan", BarSpan},    {"GaugeTrChangeApplies", TrChangeApplies},
    {"GaugeLensPick", LensPick}, {"BuildTrScale", TrScale},
};

}  // namespace

json GeneratorLotL14(const std::string& operation, const json& input) {
  return RunOperation(kOperations, operation, input, "generator: no L14 function ");
}

}  // namespace halvo::parity
