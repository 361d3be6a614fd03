/*
 * Turns a projector's lens relations into throw windows, the lowest and highest ratio of each lens
 * for a given matrix and a width or distance, and answers questions about them. Relations are
 * first converted to LensThrow entries with parsed formulas, which LensThrowList sorts; the
 * evaluation functions then compute windows from these as often as needed. The remaining functions
 * work on finished windows: they look one up, test a ratio against it, merge several into one
 * range or choose a lens. A window end of 0 or less counts as missing. The order of the list
 * carries over to the windows and decides which of several covering lenses is chosen.
 */
#include "engine/lens/lens_throw_windows.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <tuple>

#include "projectordatabase/catalogue/queries.h"

namespace halvo {
namespace {

constexpr double kShortestLength = 0.001;  // metres; nothing shorter is put into a formula
constexpr double kRounding = 1e-6;         // of a ratio
constexpr double kFixedRatioSpan = 1e-9;   // a lens whose ends are this close has a single ratio

// Everything that is the same for all lenses of a projector.
class Evaluation {
 public:
  // The formulas see just the length that belongs to the mode; the other is passed as 0. If that
  // length is 1 mm or less, the windows rest on the commercial ratios alone. by_distance_ has to
  // stay the first member, because the other two initialisers read it.
  Evaluation(std::int32_t mode, std::int32_t matrix_h, std::int32_t matrix_v, double width_m,
             double distance_m)
      : by_distance_(mode == kDistanceMode),
        with_formulas_((by_distance_ ? distance_m : width_m) > kShortestLength),
        variables_(matrix_h, matrix_v, by_distance_ ? 0 : width_m, by_distance_ ? distance_m : 0) {}

  // Fills a new window where it stands: copying one costs as much as its formulas.
  void Fill(const LensThrow& lens, LensThrowWindow& window) const {
    window.lens_id = lens.lens_id;
    window.priority = lens.priority;
    window.is_default = lens.is_default;
    window.commercial_minimum = lens.commercial_minimum;
    window.commercial_maximum = lens.commercial_maximum;
    window.has_formulas = lens.has_formulas;

    // Each end starts from its commercial ratio, and a formula replaces its own end only with a
    // positive result. With commercial ratios 1.2 and 1.8, a wide formula giving 1.3 and a tele
    // formula that fails, the window is 1.3 to 1.8 and tele_formula is left untouched.
    double wide = lens.commercial_minimum;
    double tele = lens.commercial_maximum;
    if (with_formulas_ && lens.has_formulas) {
      const double by_wide = ValueOf(by_distance_ ? lens.wide_by_distance : lens.wide_by_width);
      const double by_tele = ValueOf(by_distance_ ? lens.tele_by_distance : lens.tele_by_width);
      if (by_wide > 0) wide = window.wide_formula = by_wide;
      if (by_tele > 0) tele = window.tele_formula = by_tele;
    }
    // Formulas can put the tele end below the wide end, so the two are sorted here. A single known
    // end lands in maximum: 1.5 and 0 become minimum 0 and maximum 1.5.
    window.minimum = std::min(wide, tele);
    window.maximum = std::max(wide, tele);
  }

 private:
  // A failed evaluation gives 0, which the callers' test for a positive value rejects.
  double ValueOf(const LensFormula& formula) const { return formula.Evaluate(variables_).value; }

  bool by_distance_;
  bool with_formulas_;
  FormulaVariables variables_;
};

// A ratio that was worked out from the lens's own end can lie just beyond it.
bool CoversButForRounding(const LensThrowWindow& window, double ratio) {
  // The tolerance is relative to the end: a high end of 2.0 still accepts 2.000002.
  const RatioBounds bounds = ThrowWindowBounds(window);
  return LensWindowCovers(window, ratio) ||
         (bounds.ok && bounds.low * (1 - kRounding) <= ratio && ratio <= bounds.high * (1 + kRounding));
}

// How far a ratio lies outside a window that doesn't cover it.
double DistanceToWindow(const LensThrowWindow& window, double ratio) {
  if (window.minimum > 0 && window.maximum > 0) {
    // Relies on the ratio being outside; one inside the window would give a negative distance.
    return ratio < window.minimum ? window.minimum - ratio : ratio - window.maximum;
  }
  if (window.minimum > 0) return std::abs(ratio - window.minimum);
  if (window.maximum > 0) return std::abs(ratio - window.maximum);
  // With no known end the distance is infinite, so such a window can't become the nearest in
  // ChooseLensForThrowRatio.
  return std::numeric_limits<double>::infinity();
}

}  // namespace

// Parses all four formulas, so an entry is worth keeping for repeated evaluation. has_formulas is
// set by a single text that isn't empty, even if it belongs to the other mode or gives no value.
LensThrow::LensThrow(const quern::LensRelation& relation)
    : projector_id(relation.IdProjector),
      lens_id(relation.IdLens),
      priority(relation.PriorityLensesRange),
      is_default(relation.IsDefault),
      commercial_minimum(relation.CommercialRatioMin),
      commercial_maximum(relation.CommercialRatioMax),
      loss_wide(relation.LuminosityLossW),
      loss_tele(relation.LuminosityLossT),
      has_formulas(!relation.FormulaRatioLWSW.empty() || !relation.FormulaRatioLTSW.empty() ||
                   !relation.FormulaRatioLWL.empty() || !relation.FormulaRatioLTL.empty()),
      wide_by_width(relation.FormulaRatioLWSW),
      tele_by_width(relation.FormulaRatioLTSW),
      wide_by_distance(relation.FormulaRatioLWL),
      tele_by_distance(relation.FormulaRatioLTL) {}

LensThrowList::LensThrowList(const std::vector<quern::LensRelation>& relations) {
  std::vector<LensThrow> lenses(relations.begin(), relations.end());
  // Lower priority numbers come first, then default lenses, then the smaller commercial minimum.
  // ChooseLensForThrowRatio takes the first covering window, so changing this order changes which
  // lens is picked.
  std::ranges::stable_sort(lenses, {}, [](const LensThrow& lens) {
    return std::tuple(lens.priority, !lens.is_default, lens.commercial_minimum);
  });
  // The sorted entries are constant and held by a shared pointer, so holders of that pointer share
  // one set of parsed formulas.
  lenses_ = std::make_shared<const std::vector<LensThrow>>(std::move(lenses));
}

std::span<const LensThrow> LensThrowList::Ordered() const {
  // Without entries the pointer is null and the span empty. Otherwise the span is good for as long
  // as the shared vector lives.
  return lenses_ ? std::span<const LensThrow>(*lenses_) : std::span<const LensThrow>();
}

const LensThrow* LensThrowList::Find(std::int32_t projector_id, std::int32_t lens_id) const {
  for (const LensThrow& lens : Ordered()) {
    if (lens.projector_id == projector_id && lens.lens_id == lens_id) return &lens;
  }
  return nullptr;
}

std::vector<quern::LensRelation> RelationsOfProjector(const quern::ProjectorDatabase& catalogue,
                                                      std::int32_t projector_id) {
  std::vector<quern::LensRelation> relations;
  const auto found = catalogue.index.relations_of_projector.find(projector_id);
  if (projector_id <= 0 || found == catalogue.index.relations_of_projector.end()) return relations;
  relations.reserve(found->second.size());
  for (const auto position : found->second) {
    const quern::LensRelation& row = catalogue.Relations[position];
    // The image circle fields are left empty, since the throw calculation doesn't read them.
    // Designated initialisers must follow the order in which the struct declares its members.
    relations.push_back({.IdProjector = row.IdProjector,
                         .IdLens = row.IdLens,
                         .CommercialRatioMin = row.CommercialRatioMin,
                         .CommercialRatioMax = row.CommercialRatioMax,
                         .FormulaRatioLWSW = row.FormulaRatioLWSW,
                         .FormulaRatioLTSW = row.FormulaRatioLTSW,
                         .FormulaRatioLWL = row.FormulaRatioLWL,
                         .FormulaRatioLTL = row.FormulaRatioLTL,
                         .ImageCirclePolygon = {},
                         .ImageCirclePoints = {},
                         .IsDefault = row.IsDefault,
                         .CenterLensX = row.CenterLensX,
                         .CenterLensY = row.CenterLensY,
                         .PriorityLensesRange = row.PriorityLensesRange,
                         .LuminosityLossW = row.LuminosityLossW,
                         .LuminosityLossT = row.LuminosityLossT});
  }
  return relations;
}

// Uses the same Fill as the collecting functions, so a lens evaluated alone gets the same window
// as in a list. ReselectWidth depends on that when it follows one lens.
LensThrowWindow EvaluateLensThrowWindow(const LensThrow& lens, std::int32_t mode, std::int32_t matrix_h,
                                        std::int32_t matrix_v, double width_m, double distance_m) {
  LensThrowWindow window;
  Evaluation(mode, matrix_h, matrix_v, width_m, distance_m).Fill(lens, window);
  return window;
}

LensThrowWindow EvaluateLensThrowWindow(const quern::LensRelation& relation, std::int32_t mode,
                                        std::int32_t matrix_h, std::int32_t matrix_v, double width_m,
                                        double distance_m) {
  // Parses the relation's formulas on every call; the overload above avoids that for a LensThrow
  // at hand.
  return EvaluateLensThrowWindow(LensThrow(relation), mode, matrix_h, matrix_v, width_m, distance_m);
}

void CollectLensThrowWindows(const LensThrowList& lenses, std::int32_t projector_id, std::int32_t mode,
                             std::int32_t matrix_h, std::int32_t matrix_v, double width_m, double distance_m,
                             std::vector<LensThrowWindow>& windows) {
  // Keeps the vector's capacity for the next call, but pointers and spans into the earlier windows
  // are no longer valid.
  windows.clear();
  // The list may hold lenses of other projectors, so its size is an upper limit. It keeps the
  // vector from growing during the loop.
  windows.reserve(lenses.Ordered().size());
  const Evaluation evaluation(mode, matrix_h, matrix_v, width_m, distance_m);
  for (const LensThrow& lens : lenses.Ordered()) {
    if (lens.projector_id == projector_id) evaluation.Fill(lens, windows.emplace_back());
  }
}

std::vector<LensThrowWindow> CollectLensThrowWindows(const LensThrowList& lenses, std::int32_t projector_id,
                                                     std::int32_t mode, std::int32_t matrix_h,
                                                     std::int32_t matrix_v, double width_m,
                                                     double distance_m) {
  std::vector<LensThrowWindow> windows;
  CollectLensThrowWindows(lenses, projector_id, mode, matrix_h, matrix_v, width_m, distance_m, windows);
  return windows;
}

std::vector<LensThrowWindow> CollectThrowWindowsOfDatabase(const quern::ProjectorDatabase& catalogue,
                                                           std::int32_t projector_id, std::int32_t mode,
                                                           std::int32_t matrix_h, std::int32_t matrix_v,
                                                           double width_m, double distance_m) {
  // The relations convert to a temporary LensThrowList here, so each call copies, parses and sorts
  // them again.
  return CollectLensThrowWindows(RelationsOfProjector(catalogue, projector_id), projector_id, mode, matrix_h,
                                 matrix_v, width_m, distance_m);
}

// Returns the first match as a pointer into the caller's windows, or null. It must not outlive
// them.
const LensThrowWindow* FindLensWindow(std::span<const LensThrowWindow> windows, std::int32_t lens_id) {
  const auto found = std::ranges::find(windows, lens_id, &LensThrowWindow::lens_id);
  return found == windows.end() ? nullptr : &*found;
}

// A missing end takes the value of the other: 0 and 1.5 give the bounds 1.5 to 1.5. With neither
// end known the result isn't ok.
RatioBounds ThrowWindowBounds(const LensThrowWindow& window) {
  const double a = std::max(0.0, window.minimum);
  const double b = std::max(0.0, window.maximum);
  if (!(a > 0 || b > 0)) return {};
  return {true, a > 0 ? a : b, b > 0 ? b : a};
}

// This includes a window with one known end, as both of its bounds are then equal.
bool ThrowWindowIsFixed(const LensThrowWindow& window) {
  const RatioBounds bounds = ThrowWindowBounds(window);
  return bounds.ok && bounds.high - bounds.low <= kFixedRatioSpan;
}

// Gaps between lenses are lost: 1.0 to 1.2 and 1.8 to 2.5 merge into 1.0 to 2.5, although no lens
// makes 1.5. A single known end counts on its own side alone, unlike in ThrowWindowBounds.
RatioBounds ThrowRatioEnvelope(std::span<const LensThrowWindow> windows) {
  double low = std::numeric_limits<double>::infinity();
  double high = 0;
  for (const LensThrowWindow& window : windows) {
    if (window.minimum > 0) low = std::min(low, window.minimum);
    if (window.maximum > 0) high = std::max(high, window.maximum);
  }
  // Without any minimum, "low" is still above everything.
  return low <= high && high > 0 ? RatioBounds{true, low, high} : RatioBounds{};
}

// The tolerance is relative and applies to single ratios, while a real range has exact ends. With
// 0.01, a lens fixed at 1.5 covers 1.51, but one from 1.2 to 1.5 doesn't.
bool LensWindowCovers(const LensThrowWindow& window, double ratio, double tolerance) {
  const auto near = [&](double single) { return std::abs(ratio - single) / single <= tolerance; };
  if (window.minimum > 0) {
    const bool single = window.maximum <= 0 || window.maximum - window.minimum <= kFixedRatioSpan;
    return single ? near(window.minimum) : window.minimum <= ratio && ratio <= window.maximum;
  }
  return window.maximum > 0 && near(window.maximum);
}

std::int32_t CountLensesCovering(std::span<const LensThrowWindow> windows, double ratio) {
  return static_cast<std::int32_t>(
      std::ranges::count_if(windows, [&](const auto& window) { return LensWindowCovers(window, ratio); }));
}

// Custom limits come first, and also stand in for a locked lens without a window. An unlocked lens
// gets the envelope of all windows, or its own commercial ratios if there is no envelope. A locked
// lens gets its commercial ratios, with formula values in their place on request.
ThrowRatioRange ResolveThrowRatioRange(std::span<const LensThrowWindow> windows, std::int32_t lens_id,
                                       bool lens_locked, bool use_formula_range, bool custom,
                                       double custom_minimum, double custom_maximum) {
  const auto ordered = [](double one_end, double other_end) {
    const auto [low, high] = quern::OrderedThrowWindow(one_end, other_end);
    return ThrowRatioRange{low, high, true};
  };
  const LensThrowWindow* const window = FindLensWindow(windows, lens_id);

  if (custom || (lens_locked && !window)) {
    // Both limits are needed; with just one the range is invalid.
    const bool usable = custom_minimum > kNoRatio && custom_maximum > kNoRatio;
    return usable ? ordered(custom_minimum, custom_maximum) : ThrowRatioRange{};
  }
  if (!lens_locked) {
    const RatioBounds envelope = ThrowRatioEnvelope(windows);
    if (envelope.ok) return ordered(envelope.low, envelope.high);
    if (!window) return {};
  }
  // window can't be null here: the locked case without one returned above, the unlocked case just
  // before.
  const auto [low, high] = quern::OrderedThrowWindow(window->commercial_minimum, window->commercial_maximum);
  // Each end is replaced on its own, so an end without a formula value keeps its commercial ratio.
  if (lens_locked && use_formula_range && window->has_formulas) {
    return ordered(window->wide_formula > 0 ? window->wide_formula : low,
                   window->tele_formula > 0 ? window->tele_formula : high);
  }
  return {low, high, true};
}

// Keeps the current lens if it covers the ratio, otherwise takes the first covering lens in window
// order. cover_count counts every covering window in either case.
LensChoice ChooseLensForThrowRatio(std::span<const LensThrowWindow> windows, std::int32_t current_lens_id,
                                   double ratio) {
  LensChoice choice{current_lens_id};
  if (ratio <= kNoRatio) return choice;

  const LensThrowWindow* first_covering = nullptr;
  const LensThrowWindow* nearest = nullptr;
  double nearest_distance = std::numeric_limits<double>::infinity();
  bool current_covers = false;
  for (const LensThrowWindow& window : windows) {
    // Only the current lens gets the rounding allowance. It can therefore be kept while
    // cover_count is 0.
    current_covers |= window.lens_id == current_lens_id && CoversButForRounding(window, ratio);
    if (LensWindowCovers(window, ratio)) {
      ++choice.cover_count;
      if (!first_covering) first_covering = &window;
    } else if (const double distance = DistanceToWindow(window, ratio); distance < nearest_distance) {
      nearest = &window;
      nearest_distance = distance;
    }
  }

  if (current_covers) return choice;
  // If no lens covers the ratio, the nearest one is taken only when the current lens has no window
  // here. A current lens that has one stays, out of range.
  if (first_covering) {
    choice.lens_id = first_covering->lens_id;
  } else if (nearest && nearest->lens_id > 0 && !FindLensWindow(windows, current_lens_id)) {
    choice.lens_id = nearest->lens_id;
    choice.by_nearest = true;
  }
  choice.changed = choice.lens_id != current_lens_id;
  return choice;
}

// Custom limits are feasible whatever the count, and without a projector a count of 0 isn't
// reported as out of range.
OpticsStatus StatusFromCoverCount(std::int32_t cover_count, bool custom, bool has_projector) {
  if (custom) return kFeasible;
  if (!has_projector) return kUndetermined;
  return cover_count == 0 ? kOutOfRange : kFeasible;
}

// Between the ends the loss is interpolated linearly: losses of 10 and 30 over a range of 1.0 to
// 2.0 give 15 at a ratio of 1.25.
LightLoss LensLightLossPercent(double loss_wide, double loss_tele, double commercial_minimum,
                               double commercial_maximum, double ratio) {
  const bool wide_known = loss_wide >= 0;
  const bool tele_known = loss_tele >= 0;
  // A negative loss means unknown. The known one then applies at any ratio, or 0 if both are
  // unknown, and the first field of the result is true.
  if (!wide_known || !tele_known) return {true, tele_known ? loss_tele : wide_known ? loss_wide : 0};

  const auto [low, high] = quern::OrderedThrowWindow(commercial_minimum, commercial_maximum);
  // Also catches a range without extent, which would otherwise divide by zero below.
  if (!(high > low) || !(ratio > low)) return {false, loss_wide};
  if (ratio >= high) return {false, loss_tele};
  return {false, std::max(0.0, loss_wide + (loss_tele - loss_wide) * (ratio - low) / (high - low))};
}

}  // namespace halvo
