/*
 * Serves the L1 operations on lens formulas, throw windows and lens choice, each with JSON in and
 * JSON out. A handler reads its fields straight into the arguments of one engine call and reshapes
 * the result. Three of them start from relations or a formula; the others take finished windows,
 * counts or losses from the input, so no operation depends on an earlier one and no state is kept.
 * The loss interpolation is worked out here and not in the engine. CalcParityLotL1 finds the
 * handler by name in kOperations.
 */
#include "engine/lens_menu.h"
#include "parity/lots.h"
#include "parity/toolkit/throw_windows.h"

namespace halvo::parity {
namespace {

// Fields missing from the row take the defaults written here, but a field that is present with the
// wrong type makes value() throw. Both image circle fields stay empty whatever the row says.
quern::LensRelation LensRelationFromJson(const json& row) {
  return {.IdProjector = row.value("IdProjector", 0),
          .IdLens = row.value("IdLens", 0),
          .CommercialRatioMin = row.value("CommercialRatioMin", 0.0),
          .CommercialRatioMax = row.value("CommercialRatioMax", 0.0),
          .FormulaRatioLWSW = row.value("FormulaRatioLWSW", ""),
          .FormulaRatioLTSW = row.value("FormulaRatioLTSW", ""),
          .FormulaRatioLWL = row.value("FormulaRatioLWL", ""),
          .FormulaRatioLTL = row.value("FormulaRatioLTL", ""),
          .ImageCirclePolygon = {},
          .ImageCirclePoints = {},
          .IsDefault = row.value("IsDefault", 0) != 0,
          .PriorityLensesRange = row.value("PriorityLensesRange", 0)};
}

json EvaluateFormula(const json& input) {
  // Argument order matters, since the matrix sizes and the lengths convert into each other
  // silently: matrix first, then width, then distance.
  const FormulaValue result =
      EvaluateLensFormula(input.at("formula").get<std::string>(), Integer(input, "matrix_h"),
                          Integer(input, "matrix_v"), Number(input, "sw_m"), Number(input, "l_m"));
  // Null marks a formula that could not be evaluated. The explicit json(...) gives both branches
  // the same type.
  return result.ok ? json(result.value) : json();
}

json EvaluateWindow(const json& input) {
  return LensThrowWindowToJson(EvaluateLensThrowWindow(
      LensRelationFromJson(input.at("relation")), ParseOpticsMode(input.at("mode")),
      Integer(input, "matrix_h"), Integer(input, "matrix_v"), Number(input, "sw_m"), Number(input, "l_m")));
}

json CollectWindows(const json& input) {
  std::vector<quern::LensRelation> relations;
  // Each row is converted, whichever projector it names. The id that goes with the list is the
  // engine's only hint of which projector is meant.
  for (const json& row : input.at("relations")) relations.push_back(LensRelationFromJson(row));
  return LensThrowWindowsToJson(CollectLensThrowWindows(
      relations, Integer(input, "id_projector"), ParseOpticsMode(input.at("mode")),
      Integer(input, "matrix_h"), Integer(input, "matrix_v"), Number(input, "sw_m"), Number(input, "l_m")));
}

json ResolveRange(const json& input) {
  // The three flags stand side by side and are all of one type, as are the two bounds, so a
  // swapped pair would still compile.
  const ThrowRatioRange range = ResolveThrowRatioRange(
      LensThrowWindowsFromJson(input.at("windows")), Integer(input, "active_lens_id"),
      Flag(input, "lens_locked"), Flag(input, "use_formula_range"), Flag(input, "is_custom"),
      Number(input, "custom_tr_min"), Number(input, "custom_tr_max"));
  // An invalid range still has its two ends written, with "trusted" false beside them.
  return {{"tr_min", range.minimum}, {"tr_max", range.maximum}, {"trusted", range.valid}};
}

json Envelope(const json& input) {
  const RatioBounds bounds = ThrowRatioEnvelope(LensThrowWindowsFromJson(input.at("windows")));
  // An array of two numbers, or null when the windows give no reach.
  return bounds.ok ? json{bounds.low, bounds.high} : json();
}

json WindowCovers(const json& input) {
  // The tolerance is optional and falls back on the engine's own constant.
  return LensWindowCovers(LensThrowWindowFromJson(input.at("window")), Number(input, "tr"),
                          input.value("tolerance", kCoverTolerance));
}

json CountCovering(const json& input) {
  return CountLensesCovering(LensThrowWindowsFromJson(input.at("windows")), Number(input, "tr"));
}

json ChooseLens(const json& input) {
  // The choice is made on the list as it comes, under the key sorted_windows; this function does
  // no sorting.
  const LensChoice choice = ChooseLensForThrowRatio(LensThrowWindowsFromJson(input.at("sorted_windows")),
                                                    Integer(input, "current_lens_id"), Number(input, "tr"));
  // The keys differ from the engine's field names: cover_count goes out as match_count, changed as
  // switched and by_nearest as from_gap_fallback.
  return {{"lens_id", choice.lens_id},
          {"match_count", choice.cover_count},
          {"switched", choice.changed},
          {"from_gap_fallback", choice.by_nearest}};
}

json Status(const json& input) {
  // Indexed by the status value itself, so the order of the names is fixed and a value above 2
  // would read past the end.
  constexpr const char* kNames[] = {"Feasible", "OutOfRange", "Unknown"};
  return kNames[StatusFromCoverCount(Integer(input, "cover_count"), Flag(input, "is_custom"),
                                     Flag(input, "has_projector"))];
}

json OfferedLenses(const json& input) {
  // get throws unless this is an array of numbers. The order of the ids is kept.
  const auto ids = input.at("sorted_lens_ids").get<std::vector<std::int32_t>>();
  return LensesOfferedInMenu(ids, LensThrowWindowsFromJson(input.at("windows")),
                             Integer(input, "active_lens_id"), Flag(input, "lens_locked"),
                             Number(input, "tr"));
}

json LightLossPercent(const json& input) {
  // Both losses come first, then both ends of the commercial range, then the ratio; all five are
  // plain numbers that the compiler can't tell apart.
  return LensLightLossPercent(Number(input, "loss_w"), Number(input, "loss_t"),
                              Number(input, "commercial_min"), Number(input, "commercial_max"),
                              Number(input, "tr"))
      .percent;
}

// A plain interpolation to check the module's own against; it says -1 when nothing is published.
json LuminosityLossAtThrowRatio(const json& input) {
  const double wide = Number(input, "loss_w");
  const double tele = Number(input, "loss_t");
  const double low = Number(input, "ratio_min");
  const double high = Number(input, "ratio_max");
  const double ratio = Number(input, "throw_ratio");
  // The negated test catches NaN as well as negative values. A missing wide loss is replaced by
  // the tele loss at any ratio.
  if (!(wide >= 0)) return tele >= 0 ? tele : -1;
  // From here on the wide loss is known. It stands alone when the tele loss is missing, when the
  // range is empty or when the ratio does not exceed the low end, so high - low is above 0 further
  // down.
  if (!(tele >= 0) || !(high > low) || !(ratio > low)) return wide;
  if (ratio >= high) return tele;
  // Losses of 5 and 9 over ratios 2 to 4 give 0.5 * 4 + 5 = 7 at ratio 3. At 4 and above the
  // answer stays 9, and at 2 and below it stays 5.
  return (ratio - low) / (high - low) * (tele - wide) + wide;
}

constexpr Operation kOperations[] = {
    {"EvaluateLensFormula", EvaluateFormula},
    {"EvaluateLensThrowWindow", EvaluateWindow},
    {"CollectLensThrowWindows", CollectWindows},
    {"ResolveThrowRatioRange", ResolveRange},
    {"ThrowRatioEnvelope", Envelope},
    {"LensWindowCovers", WindowCovers},
    {"CountLensesCovering", CountCovering},
    {"ChooseLensForThrowRatio", ChooseLens},
    {"StatusFromCoverCount", Status},
    {"LensesOfferedInMenu", OfferedLenses},
    {"LensLightLossPercent", LightLossPercent},
    {"LuminosityLossAtThrowRatio", LuminosityLossAtThrowRatio},
};

}  // namespace

// The last argument is the start of the message for a name that the table does not hold.
json CalcParityLotL1(const std::string& operation, const json& input) {
  return RunOperation(kOperations, operation, input, "unknown function: ");
}

}  // namespace halvo::parity
