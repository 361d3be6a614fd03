/*
 * Answers named questions about lens throw windows: what a formula gives, which ratios a lens
 * reaches, which lenses cover a ratio and which one to choose. Each handler turns JSON into engine
 * types, makes one engine call and writes the result back, with null where the engine reports no
 * value. Windows can be computed from catalogue relations or handed in ready-made, so the later
 * steps can be tried without the earlier ones. LuminosityLossAtThrowRatio is the exception, as it
 * does its own arithmetic. CalcParityLotL1 picks the handler from kOperations.
 */
#include "engine/lens/lens_menu.h"
#include "parity/replay/lots.h"
#include "parity/toolkit/throw_windows.h"

namespace halvo::parity {
namespace {

// Builds a relation from a row that may be partial: absent numbers become 0 and absent formulas
// empty texts. The image circle is always left empty. Designated initialisers must follow the
// order in which LensRelation declares its fields, so a new field has to go in at its own place.
quern::LensRelation RelationOfCase(const json& row) {
  return {.IdProjector = IntegerOr(row, "IdProjector", 0),
          .IdLens = IntegerOr(row, "IdLens", 0),
          .CommercialRatioMin = row.value("CommercialRatioMin", 0.0),
          .CommercialRatioMax = row.value("CommercialRatioMax", 0.0),
          .FormulaRatioLWSW = row.value("FormulaRatioLWSW", ""),
          .FormulaRatioLTSW = row.value("FormulaRatioLTSW", ""),
          .FormulaRatioLWL = row.value("FormulaRatioLWL", ""),
          .FormulaRatioLTL = row.value("FormulaRatioLTL", ""),
          .ImageCirclePolygon = {},
          .ImageCirclePoints = {},
          .IsDefault = IntegerOr(row, "IsDefault", 0) != 0,
          .PriorityLensesRange = IntegerOr(row, "PriorityLensesRange", 0)};
}

json EvaluateFormula(const json& input) {
  const std::string formula = Text(input, "formula");
  const auto [width, distance] = InOrder(Number, input, "sw_m", "l_m");
  // The engine takes the matrix before the width and the distance, the other way round from how
  // they are read here.
  const auto [matrix_h, matrix_v] = InOrder(Integer, input, "matrix_h", "matrix_v");
  const FormulaValue result = EvaluateLensFormula(formula, matrix_h, matrix_v, width, distance);
  // A formula that fails gives null, which keeps it apart from one whose value is really 0.
  return result.ok ? json(result.value) : json();
}

// Evaluates a single relation without asking for a projector, unlike CollectWindows.
json EvaluateWindow(const json& input) {
  const quern::LensRelation relation = RelationOfCase(input.at("relation"));
  const OpticsMode mode = ParseOpticsMode(input.at("mode"));
  const auto [width, distance] = InOrder(Number, input, "sw_m", "l_m");
  const auto [matrix_h, matrix_v] = InOrder(Integer, input, "matrix_h", "matrix_v");
  return LensThrowWindowToJson(EvaluateLensThrowWindow(relation, mode, matrix_h, matrix_v, width, distance));
}

json CollectWindows(const json& input) {
  std::vector<quern::LensRelation> relations;
  // Rows are passed on in the order of the input and none is dropped here; the projector id goes
  // to the engine together with the full list.
  for (const json& row : input.at("relations")) relations.push_back(RelationOfCase(row));
  const std::int32_t projector = Integer(input, "id_projector");
  const OpticsMode mode = ParseOpticsMode(input.at("mode"));
  const auto [width, distance] = InOrder(Number, input, "sw_m", "l_m");
  const auto [matrix_h, matrix_v] = InOrder(Integer, input, "matrix_h", "matrix_v");
  return LensThrowWindowsToJson(
      CollectLensThrowWindows(relations, projector, mode, matrix_h, matrix_v, width, distance));
}

json ResolveRange(const json& input) {
  const std::vector<LensThrowWindow> windows = LensThrowWindowsFromJson(input.at("windows"));
  const std::int32_t lens = Integer(input, "active_lens_id");
  const auto [locked, by_formula, custom] =
      InOrder(Flag, input, "lens_locked", "use_formula_range", "is_custom");
  const auto [minimum, maximum] = InOrder(Number, input, "custom_tr_min", "custom_tr_max");
  const ThrowRatioRange range =
      ResolveThrowRatioRange(windows, lens, locked, by_formula, custom, minimum, maximum);
  // The two ends are written even when the range is not valid, so a reader has to look at
  // "trusted" before using them.
  return {{"tr_min", range.minimum}, {"tr_max", range.maximum}, {"trusted", range.valid}};
}

json Envelope(const json& input) {
  const RatioBounds bounds = ThrowRatioEnvelope(LensThrowWindowsFromJson(input.at("windows")));
  // Braces around two numbers make a JSON array of low and high. Without a usable reach the answer
  // is null, not an empty array.
  return bounds.ok ? json{bounds.low, bounds.high} : json();
}

json WindowCovers(const json& input) {
  const LensThrowWindow window = LensThrowWindowFromJson(input.at("window"));
  const double ratio = Number(input, "tr");
  // A case may set its own tolerance, and otherwise gets the engine's constant. CountCovering
  // offers no such choice.
  return LensWindowCovers(window, ratio, input.value("tolerance", kCoverTolerance));
}

json CountCovering(const json& input) {
  const std::vector<LensThrowWindow> windows = LensThrowWindowsFromJson(input.at("windows"));
  return CountLensesCovering(windows, Number(input, "tr"));
}

json ChooseLens(const json& input) {
  // The windows are used in the order given. Nothing sorts them here, so the caller has to supply
  // them already sorted.
  const std::vector<LensThrowWindow> windows = LensThrowWindowsFromJson(input.at("sorted_windows"));
  const double ratio = Number(input, "tr");
  const LensChoice choice = ChooseLensForThrowRatio(windows, Integer(input, "current_lens_id"), ratio);
  return {{"lens_id", choice.lens_id},
          {"match_count", choice.cover_count},
          {"switched", choice.changed},
          {"from_gap_fallback", choice.by_nearest}};
}

json Status(const json& input) {
  // The status is used directly as an index, so these names must stay in the order of its values
  // 0, 1 and 2, and a new status needs a name here.
  constexpr const char* kNames[] = {"Feasible", "OutOfRange", "Unknown"};
  const std::int32_t covering = Integer(input, "cover_count");
  const auto [custom, has_projector] = InOrder(Flag, input, "is_custom", "has_projector");
  return kNames[StatusFromCoverCount(covering, custom, has_projector)];
}

json OfferedLenses(const json& input) {
  // The ids are a list of their own, separate from the windows, and go to the engine in the order
  // given.
  const auto ids = ToIntegers(input.at("sorted_lens_ids"));
  const std::vector<LensThrowWindow> windows = LensThrowWindowsFromJson(input.at("windows"));
  const double ratio = Number(input, "tr");
  const std::int32_t active = Integer(input, "active_lens_id");
  return LensesOfferedInMenu(ids, windows, active, Flag(input, "lens_locked"), ratio);
}

json LightLossPercent(const json& input) {
  const auto [wide, tele, low, high, ratio] =
      InOrder(Number, input, "loss_w", "loss_t", "commercial_min", "commercial_max", "tr");
  // The engine's result holds more than a number; only its percentage is reported.
  return LensLightLossPercent(wide, tele, low, high, ratio).percent;
}

// A plain interpolation to check the module's own against; it says -1 when nothing is published.
json LuminosityLossAtThrowRatio(const json& input) {
  const auto [wide, tele, low, high, ratio] =
      InOrder(Number, input, "loss_w", "loss_t", "ratio_min", "ratio_max", "throw_ratio");
  // Written as "not at least 0" so that NaN counts as unpublished, just as a negative loss does.
  // With only the tele loss known, that one holds at every ratio: wide -1 and tele 20 give 20.
  if (!(wide >= 0)) return tele >= 0 ? tele : -1;
  // An empty range, or a ratio at or below its low end, gives the wide loss. This test also keeps
  // the division below from having a zero divisor.
  if (!(tele >= 0) || !(high > low) || !(ratio > low)) return wide;
  if (ratio >= high) return tele;
  // Losses of 10 and 30 over ratios 1 to 3 give, at 1.5, a quarter of the way: 0.25 * 20 + 10 =
  // 15.
  return (ratio - low) / (high - low) * (tele - wide) + wide;
}

// The left column is what callers send, so these strings must stay as they are even if a handler
// is renamed.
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

json CalcParityLotL1(const std::string& operation, const json& input) {
  return RunOperation(kOperations, operation, input, "unknown function: ");
}

}  // namespace halvo::parity
