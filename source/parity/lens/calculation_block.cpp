/*
 * Runs optics calculations on ProjectorParameters filled from JSON and returns the field or value
 * each one produces. Lengths given in metres are multiplied by 100 on the way in, and distances
 * are divided by 100 on the way out, while ratios and pixel sizes pass unscaled. CalcParityLotL13
 * first diverts three names to GadgetsLotL13 and sends the rest through kOperations. The three
 * custom-range operations start from the same parameters built by CustomThrowRange and differ in
 * the edit they apply or the field they read back.
 */
#include <cmath>
#include <stdexcept>

#include "engine/lens/optics_edits.h"
#include "parity/projector/gadget_lots.h"
#include "parity/replay/lots.h"
#include "parity/toolkit/optics_context.h"
#include "parity/toolkit/throw_windows.h"
#include "rules/projector/projector_edits.h"

namespace halvo::parity {
namespace {

json LockedLensCoverCount(const json& input) {
  // Placed in built_lens before the update; finding it there afterwards means no text was written,
  // and the result is then -1 instead of a lens id.
  constexpr const char* kUntouched = "777";
  OpticsContext context = ParseOpticsContext(input.at("context"));
  // Set after parsing, so the flag in the context decides whether light loss applies, whatever the
  // parser left there.
  context.apply_light_loss = Flag(input.at("context"), "lens_loss_preference");
  ProjectorParameters& p = context.params;
  // The parameter field counts from one above the parsed mode: a parsed 0 is stored as 1.
  p.optics_mode = ParseOpticsMode(input.at("mode")) + 1;
  p.screen_width = Number(input, "sw_m") * 100;
  p.distance = Number(input, "l_m") * 100;
  p.throw_ratio = Number(input, "tr");
  p.built_lens = kUntouched;
  UpdateBuiltLensText(p, context.Sources());
  return p.built_lens == kUntouched ? -1 : BuiltLensId(p.built_lens);
}

json RatioToReselectLens(const json& input) {
  OpticsContext context = ParseOpticsContext(input.at("context"));
  ParseOpticsInputs(input.at("inputs"), context.params);
  // Comes after ParseOpticsInputs, so scene_dist_m has the last word on the measured distance.
  context.params.measured_distance = Number(input, "scene_dist_m") * 100;
  const std::optional<double> ratio = ThrowRatioToReselectLens(context.params, context.Sources());
  // Null tells "no ratio to go to" apart from any numeric ratio.
  return ratio ? json(*ratio) : json();
}

json PixelSizeAfterToggle(const json& input) {
  ProjectorSpec spec;
  // The spec carries just the found mark and the drive flag; the rest keeps its defaults. The call
  // edits p in place, which is why the pixel size is read from p.
  spec.projector_found = true;
  ProjectorParameters p;
  p.optics_mode = ParseOpticsMode(input.at("mode")) + 1;
  p.pixel_size = Number(input, "pixel_mm");
  p.quad_pixel_drive = Flag(input, "enabled");
  spec.has_quad_pixel_drive = Flag(input, "has_quad_pixel_drive");
  PixelSizeAfterQuadPixelToggle(p, &spec);
  return p.pixel_size;
}

json NominalThrowDistance(const json& input) {
  const auto [width, ratio] = InOrder(Number, input, "sw_m", "tr");
  return ThrowDistanceForWidth(width * 100, ratio, 100) / 100;
}

json DistanceToScreen(const json& input) {
  constexpr double kThresholdCm = 0.001;
  // Only floor_m = 0.00001 passes, since it gives 0.001 cm; the tiny tolerance absorbs rounding in
  // the multiplication. A floor of 0 is off by 0.001 and throws.
  if (std::abs(Number(input, "floor_m") * 100 - kThresholdCm) > 1e-12) {
    throw std::runtime_error("C4D measures against 0.001 cm only");
  }
  const auto [measured, width, ratio] = InOrder(Number, input, "measured_m", "sw_m", "tr");
  return ScreenDistance(measured * 100, width * 100, ratio, kThresholdCm) / 100;
}

ProjectorParameters CustomThrowRange(const json& input) {
  ProjectorParameters p;
  p.source = 1;
  p.throw_ratio_min = Number(input, "lo");
  p.throw_ratio_max = Number(input, "hi");
  // The ratio matters only to the operation that returns it, so the range operations may leave it
  // out and get 1.0.
  p.throw_ratio = input.value("tr", 1.0);
  return p;
}

json RangeToJson(const ProjectorParameters& p) {
  return {{"lo", p.throw_ratio_min}, {"hi", p.throw_ratio_max}};
}

json NormalizeCustomThrowRange(const json& input) {
  ProjectorParameters p = CustomThrowRange(input);
  // Same edit as in ClampThrowRatioToCustomRange; here the bounds are read back, there the ratio.
  ClampCustomThrowRangeEdit(p);
  return RangeToJson(p);
}

json ClampTypedCustomThrowRange(const json& input) {
  ProjectorParameters p = CustomThrowRange(input);
  // Typed bounds go through ApplyCustomThrowRange, not the clamp used by
  // NormalizeCustomThrowRange, so the two operations must stay separate.
  ApplyCustomThrowRange(p);
  return RangeToJson(p);
}

json ClampThrowRatioToCustomRange(const json& input) {
  ProjectorParameters p = CustomThrowRange(input);
  ClampCustomThrowRangeEdit(p);
  return p.throw_ratio;
}

constexpr Operation kOperations[] = {
    {"RecalculateOptics", RecalculateOptics},
    {"LockedLensCoverCount", LockedLensCoverCount},
    {"ThrowRatioToReselectLens", RatioToReselectLens},
    {"PixelSizeAfterQuadPixelToggle", PixelSizeAfterToggle},
    {"NominalThrowDistance", NominalThrowDistance},
    {"ScreenDistance", DistanceToScreen},
    {"NormalizeCustomThrowRange", NormalizeCustomThrowRange},
    {"ClampTypedCustomThrowRange", ClampTypedCustomThrowRange},
    {"ClampThrowRatioToCustomRange", ClampThrowRatioToCustomRange},
};

}  // namespace

json CalcParityLotL13(const std::string& operation, const json& input) {
  // These names are caught before the table is consulted, so an entry added to kOperations under
  // one of them would not be reached.
  const bool of_gadgets = operation == "FloorCalcBlockInput" || operation == "FloorThrowRatioInput" ||
                          operation == "HonourRequest";
  if (of_gadgets) return GadgetsLotL13(operation, input);
  return RunOperation(kOperations, operation, input, "generator: no L13 function ");
}

}  // namespace halvo::parity
