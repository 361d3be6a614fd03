/*
 * Runs named operations on the throw ratio gauge and turns their results into JSON. The
 * single-case operations read one case from the input, call the engine and write its answer.
 * DbScan instead walks the loaded catalogue: ScanModel takes each projector over the fixed
 * screens, where ScanScreen collects the lens windows, derives test ratios from their reach and
 * runs layouts, picks and scales on them, and then solves whole optics contexts. TrScaleToJson and
 * LensScaleMarkToJson serve both routes, so a scale or a mark has the same JSON shape in either.
 * GeneratorLotL14 is the way in, through the kOperations table.
 */
#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "engine/lens/throw_ratio_scale.h"
#include "parity/replay/lots.h"
#include "parity/toolkit/optics_context.h"
#include "parity/toolkit/throw_windows.h"
#include "projector/view/throw_scale_drawing.h"
#include "projectordatabase/catalogue/lookups.h"
#include "projectordatabase/catalogue/service.h"
#include "rules/projector/optics_input.h"
#include "rules/windows/optics_info.h"

namespace halvo::parity {
namespace {

// What one call of BuildThrowScale needs besides the windows. The defaults count: ScanScreen names
// five of the fields and so runs with custom_bounds false and max_bands 0.
struct TrScaleCase {
  std::int32_t active_lens_id = 0;
  double ratio = 0;
  bool lens_locked = false;
  bool custom_bounds = false;
  double fallback_low = 0;
  double fallback_high = 0;
  std::int32_t max_bands = 0;
};

// "One", "Several" or "None".
json CoverageToJson(std::int32_t cover_count) {
  // The count is first reduced to a code. A code other than 1 or 2 comes out as "None", whatever
  // the count was.
  switch (CoverageState(cover_count)) {
    case 1:
      return "One";
    case 2:
      return "Several";
    default:
      return "None";
  }
}

json LensScaleMarkToJson(const LensScaleMark& mark) {
  return {{"move_tr", mark.shown},
          {"tr", mark.mid_ratio},
          {"switch_lens", mark.other_lens},
          {"is_auto_switch", mark.other_lens}};
}

// Builds one scale from a fresh ProjectorParameters, so nothing carries over from one case to the
// next. Only the four fields set here differ from that type's defaults.
json TrScaleToJson(const std::vector<LensThrowWindow>& windows, const TrScaleCase& given) {
  ProjectorParameters p;
  p.lens_id = given.active_lens_id;
  p.lens_lock = given.lens_locked;
  p.source = given.custom_bounds ? 1 : 0;
  p.locked_lens_option = true;
  // BuildThrowScale fills this beside its bands: entry i tells which window band i belongs to.
  // Both lists must have the same length, and each entry must be a valid index into windows.
  std::vector<std::int32_t> window_indexes;
  const TrScaleData scale = BuildThrowScale(p, windows, given.ratio, given.fallback_low, given.fallback_high,
                                            given.max_bands, &window_indexes);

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

struct Screen {
  const char* mode;
  double width_m;
  double distance_m;
};
// Two screens, each in two modes. Distance over width is about 1.67 for the first and 1.875 for
// the second.
constexpr Screen kScreens[] = {{"SW", 3, 5}, {"SW", 8, 15}, {"L", 3, 5}, {"L", 8, 15}};

// Around both ends of what the lenses reach, and a usual one.
std::vector<double> RatiosToTest(const RatioBounds& reach) {
  // A reach of 1 to 4 gives 0.6, 1, 1.0001, 2, 3.94, 4, 4.06 and 6, then 1.5. The middle value is
  // the geometric mean, so it lies equally many times above the low end as below the high one.
  std::vector<double> ratios;
  const auto [ok, low, high] = reach;
  // An empty, reversed or non-positive reach has no ends to test around. The list then holds 1.5
  // alone, so callers always get at least one ratio.
  if (low > 0 && high > low) {
    ratios = {low * 0.6,    low,  low * 1.0001, std::sqrt(low * high),
              high * 0.985, high, high * 1.015, high * 1.5};
  }
  ratios.push_back(1.5);
  return ratios;
}

json RectangleToJson(const PixelRect& r) {
  return {r.left, r.top, r.right, r.bottom};
}

json LayoutToJson(const std::vector<LensThrowWindow>& windows, double ratio) {
  // The rectangle is the same for every call, so only the windows and the ratio vary between
  // layouts.
  const ThrowRatioScaleLayout layout = LayoutThrowRatioScale(windows, true, {0, 0, 1600, 900}, ratio);
  json slots = json::array();
  for (const ThrowRatioScaleBand& band : layout.windows) {
    const PixelRect& r = band.rectangle;
    // A plain list told apart by position: lens, minimum, maximum, then the left, top, right and
    // bottom edges. A reader depends on this order.
    slots.push_back({band.lens_id, band.minimum, band.maximum, r.left, r.top, r.right, r.bottom});
  }
  return {{"tr", ratio},
          {"valid", layout.valid},
          {"g", {layout.minimum, layout.maximum}},
          {"track", RectangleToJson(layout.track)},
          {"pos", layout.marker},
          {"slots", std::move(slots)}};
}

// Gives a flat list with the windows outside and the ratios inside: with 9 ratios, window 1 at
// ratio 2 is entry 1 * 9 + 2 = 11. Each entry is a pair, first with the window's own lens as the
// current one, then with the lens of the first window.
json PicksToJson(const std::vector<LensThrowWindow>& windows, const std::vector<double>& ratios) {
  json picks = json::array();
  for (const LensThrowWindow& window : windows) {
    for (const double ratio : ratios) {
      picks.push_back(
          json::array({LensScaleMarkToJson(CurrentLensScaleMark(window, window.lens_id, ratio)),
                       LensScaleMarkToJson(CurrentLensScaleMark(window, windows[0].lens_id, ratio))}));
    }
  }
  return picks;
}

// Everything here hangs on one list of windows: the reach comes from it, the ratios from the
// reach, and the layouts, picks and scales from both. With the usual nine ratios there are nine
// layouts and eighteen scales, unlocked before locked at each ratio.
json ScanScreen(const quern::ProjectorRow& projector, const LensThrowList& relations, const Screen& screen) {
  // A catalogue row may hold a zero matrix size, so both sides are raised to at least 1 before the
  // formulas see them.
  const std::vector<LensThrowWindow> windows = CollectLensThrowWindows(
      relations, projector.IdProjector, ParseOpticsMode(screen.mode), std::max(projector.MatrixH, 1),
      std::max(projector.MatrixV, 1), screen.width_m, screen.distance_m);
  const RatioBounds reach = ThrowRatioEnvelope(windows);
  const std::vector<double> ratios = RatiosToTest(reach);

  json shown = json::array();
  json spans = json::array();
  for (const LensThrowWindow& window : windows) {
    shown.push_back({window.lens_id, window.minimum, window.maximum, window.priority});
    const RatioBounds bounds = ThrowWindowBounds(window);
    // A window without usable bounds leaves a null, which keeps spans in step with the windows
    // list.
    spans.push_back(bounds.ok ? json::array({bounds.low, bounds.high}) : json());
  }
  json layouts = json::array();
  json scales = json::array();
  for (const double ratio : ratios) {
    layouts.push_back(LayoutToJson(windows, ratio));
    for (const bool locked : {false, true}) {
      // The last window's lens is taken as the active one, or 0 when there are no windows, because
      // back() on an empty vector is undefined.
      scales.push_back(TrScaleToJson(windows, {.active_lens_id = windows.empty() ? 0 : windows.back().lens_id,
                                               .ratio = ratio,
                                               .lens_locked = locked,
                                               .fallback_low = reach.low,
                                               .fallback_high = reach.high}));
    }
  }
  return {{"mode", screen.mode},           {"sw_m", screen.width_m},
          {"l_m", screen.distance_m},      {"windows", std::move(shown)},
          {"spans", std::move(spans)},     {"order", GaugeBarIndexOrder(windows)},
          {"layouts", std::move(layouts)}, {"picks", PicksToJson(windows, ratios)},
          {"scales", std::move(scales)}};
}

// The last relation marked as default wins, and without one the first relation does: lenses 4, 7
// and 9 with 7 and 9 marked give 9, with none marked 4. The relations must not be empty, since
// front() is read before the loop. The same lens goes in as selected and as built.
OpticsContext ContextOf(const quern::ProjectorRow& projector,
                        const std::vector<quern::LensRelation>& relations, bool lens_locked) {
  quern::RowId lens = relations.front().IdLens;
  for (const quern::LensRelation& relation : relations) {
    if (relation.IsDefault) lens = relation.IdLens;
  }
  return ParseOpticsContext({{"id_projector", projector.IdProjector},
                             {"db_mode", true},
                             {"has_db_data", true},
                             {"lumens", 10000.0},
                             {"selected_lens_id", lens},
                             {"built_lens_id", lens},
                             {"lens_locked", lens_locked},
                             {"use_formula_range", false},
                             {"custom_tr_min", 0.0},
                             {"custom_tr_max", 0.0},
                             {"matrix_h", std::max(projector.MatrixH, 1)},
                             {"matrix_v", std::max(projector.MatrixV, 1)}},
                            relations);
}

// What a projector shows once its optics have been brought up to date.
json RecalculateGauge(OpticsContext context, const quern::ProjectorDatabase& catalogue, const char* mode,
                      double ratio) {
  // A reference into this function's own copy of the context. ParseOpticsInputs writes through it,
  // so taking the context by value lets ScanModel start each run from the same state.
  ProjectorParameters& p = context.params;
  ParseOpticsInputs({{"mode", mode},
                     {"sw_m", 4.0},
                     {"sw_request_m", 4.0},
                     {"l_m", 6.0},
                     {"pixel_mm", 2.0},
                     {"lux", 300.0},
                     {"throw_ratio", ratio},
                     {"scene_dist_m", 6.0}},
                    p);
  const TrScaleData scale = SolveOpticsInfo(p, context.Sources(), &catalogue).throw_scale;
  json bands = json::array();
  for (const TrScaleBand& band : scale.bands) {
    bands.push_back({band.tr_min, band.tr_max, band.colour.x, band.colour.y, band.colour.z,
                     static_cast<int>(band.current)});
  }
  // The parameters are read only after SolveOpticsInfo has run, so the lens, the ratio and the
  // count show what it left in them, while "in" keeps the ratio that was asked for.
  const std::int32_t count = BuiltLensId(p.built_lens);
  return {{"in", json::array({p.lens_lock, mode, ratio})},
          {"tr", p.throw_ratio},
          {"lens", p.lens_id},
          {"count", count},
          {"mounted", MountedOrForced(p.lens_lock, count)},
          {"wire", CoverageToJson(count)},
          {"scale",
           {{"tr", scale.ratio},
            {"min", scale.scale_min},
            {"max", scale.scale_max},
            {"editable", static_cast<int>(scale.editable)},
            {"lens_name", scale.lens_name},
            {"bands", std::move(bands)}}}};
}

json ScanModel(const quern::ProjectorDatabase& catalogue, const quern::ProjectorRow& projector) {
  const std::vector<quern::LensRelation> relations = RelationsOfProjector(catalogue, projector.IdProjector);
  const LensThrowList lenses(relations);
  json sets = json::array();
  for (const Screen& screen : kScreens) sets.push_back(ScanScreen(projector, lenses, screen));

  json recalculations = json::array();
  for (const bool lens_locked : {false, true}) {
    // ContextOf needs at least one relation. A projector without lenses still gets its screen
    // sets, but an empty list of recalculations; any other gets 2 * 3 * 4 = 24.
    if (relations.empty()) break;
    const OpticsContext context = ContextOf(projector, relations, lens_locked);
    for (const char* mode : {"SW", "L", "Pixel"}) {
      for (const double ratio : {0.4, 1.2, 2.5, 6.0}) {
        recalculations.push_back(RecalculateGauge(context, catalogue, mode, ratio));
      }
    }
  }
  return {{"id", projector.IdProjector},
          {"relations", relations.size()},
          {"sets", std::move(sets)},
          {"recalcs", std::move(recalculations)}};
}

// Every projector of the current catalogue, on several screens and at several throw ratios.
json GaugeDbScan() {
  // One handle is held for the whole scan, so every model is read from the same catalogue.
  const quern::CatalogueHandle catalogue = quern::CurrentProjectorDatabase();
  if (!catalogue) throw std::runtime_error("the shared database is not loaded");
  json models = json::array();
  for (const quern::ProjectorRow& projector : quern::ProjectorRows(*catalogue)) {
    models.push_back(ScanModel(*catalogue, projector));
  }
  return {{"models", std::move(models)}};
}

// The projector keeps the count as a text, and an unknown one as an empty text.
json LensMounted(const json& input) {
  const bool locked = Flag(input, "lens_locked");
  const std::int32_t count = Integer(input, "cover_count");
  // Any negative count becomes the empty text, while 0 stays "0" and is therefore a known count.
  return MountedOrForced(locked, BuiltLensId(count >= 0 ? std::to_string(count) : ""));
}

json TrEditable(const json& input) {
  constexpr std::int32_t kViewportGauge = 0;
  constexpr std::int32_t kAttributeScale = 1;
  // Surface names must match exactly. An unknown one throws before the mode is looked at.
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
  // Null tells a window without bounds from one whose bounds are numbers.
  return bounds.ok ? json::array({bounds.low, bounds.high}) : json();
}

json TrChangeApplies(const json& input) {
  const OpticsMode mode = ParseOpticsMode(input.at("mode"));
  const auto [current, wanted] = InOrder(Number, input, "current_tr", "new_tr");
  // The input is read current first, but the call takes the wanted ratio first; swapping them
  // would turn the edit round.
  return ThrowRatioEditDiffers(mode, wanted, current);
}

json LensPick(const json& input) {
  const LensThrowWindow window = LensThrowWindowFromJson(input.at("window"));
  const double ratio = Number(input, "current_tr");
  return LensScaleMarkToJson(CurrentLensScaleMark(window, Integer(input, "current_lens_id"), ratio));
}

json TrScale(const json& input) {
  const std::vector<LensThrowWindow> windows = LensThrowWindowsFromJson(input.at("windows"));
  // Only max_bands may be left out of the input, and it then counts as 0.
  return TrScaleToJson(windows, {.active_lens_id = Integer(input, "active_lens_id"),
                                 .ratio = Number(input, "tr"),
                                 .lens_locked = Flag(input, "lens_locked"),
                                 .custom_bounds = Flag(input, "custom_bounds"),
                                 .fallback_low = Number(input, "fallback_lo"),
                                 .fallback_high = Number(input, "fallback_hi"),
                                 .max_bands = IntegerOr(input, "max_bands", 0)});
}

// Ties the operation names used by callers to the functions above. The names differ from the
// function names in places, so renaming a function is harmless but changing a string breaks its
// callers.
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
