/*
 * Fits an image width to the throw ratios the lenses of one optics state can make, where the ratio
 * is distance divided by width. LensRange evaluates the windows for a width, merges them into one
 * range, clamps the width to it and then moves the width to the edge of a lens if it still falls
 * between lenses. Since formulas can depend on the width, both corrections repeat until the width
 * settles or their passes run out. The free functions at the end do one such step each on a
 * temporary LensRange.
 */
#include "engine/lens/lens_range.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <span>
#include <utility>

#include "engine/geometry/clamped.h"

namespace halvo {
namespace {

constexpr int kReselectPasses = 6;
constexpr int kMostPasses = 50;
// Just inside a window, so that rounding doesn't leave it again.
constexpr double kBelowHigh = 0.999999;
constexpr double kAboveLow = 1.000001;

struct Aim {
  std::int32_t lens_id = 0;
  bool at_high = false;  // the lens lies below the ratio: its highest ratio is the nearest
};

// The end of a window that faces the ratio. A null window means that no lens lies on that side.
struct Edge {
  const LensThrowWindow* window = nullptr;
  double ratio = 0;
};

// The lens next to a ratio that no lens covers. The user's own lens wins when none is nearer on its side.
std::optional<Aim> NearestLens(std::span<const LensThrowWindow> windows, double ratio,
                               std::int32_t node_lens_id) {
  Edge below, above, node_below, node_above;
  for (const LensThrowWindow& window : windows) {
    // One covering lens is enough to leave the width alone, whatever edges were collected before
    // it.
    if (LensWindowCovers(window, ratio)) return std::nullopt;
    const RatioBounds bounds = ThrowWindowBounds(window);
    if (!bounds.ok) continue;
    const bool of_node = window.lens_id == node_lens_id;
    if (bounds.high < ratio) {
      if (!below.window || bounds.high > below.ratio) below = {&window, bounds.high};
      if (of_node) node_below = {&window, bounds.high};
    } else if (bounds.low > ratio) {
      if (!above.window || bounds.low < above.ratio) above = {&window, bounds.low};
      if (of_node) node_above = {&window, bounds.low};
    }
  }
  // This holds even if the other side is nearer: for a ratio of 2.0, a node lens ending at 1.5
  // wins over another lens starting at 2.1.
  if (node_below.window && node_below.ratio == below.ratio) return Aim{node_lens_id, true};
  if (node_above.window && node_above.ratio == above.ratio) return Aim{node_lens_id, false};
  if (!below.window && !above.window) return std::nullopt;
  // A tie goes to the lens below: between ends at 1.5 and 2.5, a ratio of 2.0 aims at 1.5.
  const bool go_above = above.window && (!below.window || above.ratio - ratio < ratio - below.ratio);
  return go_above ? Aim{above.window->lens_id, false} : Aim{below.window->lens_id, true};
}

}  // namespace

// lengths_ has to be declared before formula_distance_m_, whose initialiser divides by it.
LensRange::LensRange(const OpticsState& state, std::int32_t mode, double formula_distance)
    : state_(state),
      mode_(mode),
      lengths_(state.length_scale),
      formula_distance_m_(std::max(0.0, formula_distance / lengths_.per_metre)) {}

const std::vector<LensThrowWindow>& LensRange::WindowsAt(double width) {
  // In distance mode the formulas get a width of 0, so one evaluation serves every width.
  const bool current = evaluated_ && (mode_ == kDistanceMode || width == windows_width_);
  if (!current && state_.projector_id > 0) {
    CollectLensThrowWindows(state_.relations, state_.projector_id, mode_, std::max(1, state_.matrix_h),
                            std::max(1, state_.matrix_v), width / lengths_.per_metre, formula_distance_m_,
                            windows_);
  }
  evaluated_ = true;
  windows_width_ = width;
  return windows_;
}

ThrowRatioRange LensRange::RangeAt(double width) {
  const bool from_catalogue = state_.database_mode && state_.database_ready;
  std::span<const LensThrowWindow> windows;
  if (from_catalogue) windows = WindowsAt(width);
  return ResolveThrowRatioRange(windows, state_.spec_lens_id, state_.lens_locked, state_.use_formula_range,
                                !from_catalogue, state_.custom_minimum, state_.custom_maximum);
}

// The highest ratio gives the smallest width: at distance 6, a range of 1.5 to 2.0 sets the limits
// 3 and 4.
double LensRange::ClampWidth(double width, double distance) {
  // Written as negations so that NaN also returns the width unchanged.
  if (!(width > 0) || !(distance > lengths_.minimum)) return width;
  const auto clamped = [&](const ThrowRatioRange& range) {
    return Clamped(width, distance / range.maximum, distance / range.minimum);
  };
  const ThrowRatioRange range = RangeAt(width);
  if (!range.valid) return width;

  // The formulas may allow other ratios at the new width.
  double fitted = clamped(range);
  // Without follow_window the width is corrected once, for the range at the first fitted width.
  for (int pass = 0; pass < (state_.follow_window ? kMostPasses : 1); ++pass) {
    const ThrowRatioRange there = RangeAt(fitted);
    if (!there.valid) break;
    const double previous = std::exchange(fitted, clamped(there));
    if (std::abs(fitted - previous) <= previous * 1e-12) break;
  }
  // The range can span gaps between lenses, so a clamped width may still be one that no lens
  // covers.
  return ReselectWidth(fitted, distance);
}

double LensRange::ReselectWidth(double width, double distance) {
  if (!state_.database_mode || !state_.database_ready || state_.lens_locked) return width;
  if (!(width > lengths_.minimum) || !(distance > lengths_.minimum)) return width;

  std::span<const LensThrowWindow> windows = WindowsAt(width);
  // If the node's lens is to be kept and has a window, it is the sole candidate, even if another
  // lens covers the ratio.
  const LensThrowWindow* kept = state_.keep_lens ? FindLensWindow(windows, state_.node_lens_id) : nullptr;
  if (kept) windows = {kept, 1};
  const auto aim = NearestLens(windows, distance / width, state_.node_lens_id);
  // The aim's lens id comes from a window built from these same relations for this projector, so
  // the Find below has a match.
  if (!aim) return width;

  // The window moves with the width, so follow it until both rest.
  const LensThrow& lens = *state_.relations.Find(state_.projector_id, aim->lens_id);
  for (int pass = 0; pass < kReselectPasses; ++pass) {
    const LensThrowWindow window =
        EvaluateLensThrowWindow(lens, mode_, std::max(1, state_.matrix_h), std::max(1, state_.matrix_v),
                                width / lengths_.per_metre, formula_distance_m_);
    const RatioBounds bounds = ThrowWindowBounds(window);
    const double target = aim->at_high ? bounds.high * kBelowHigh : bounds.low * kAboveLow;
    // A target no higher than kNoRatio ends the search with the width reached so far.
    if (!(target > kNoRatio)) return width;
    const double previous = width;
    width = distance / target;
    if (std::abs(width - previous) <= previous * 1e-9) break;
  }
  return width;
}

// Each call evaluates the windows afresh. To try several widths, keep one LensRange, which reuses
// them where it can.
ThrowRatioRange ResolveThrowWindow(const OpticsState& state, std::int32_t mode, double width,
                                   double formula_distance) {
  return LensRange(state, mode, formula_distance).RangeAt(width);
}

double ReselectLensForRatio(const OpticsState& state, std::int32_t mode, double formula_distance,
                            double width, double distance) {
  return LensRange(state, mode, formula_distance).ReselectWidth(width, distance);
}

double ClampWidthToLensWindow(const OpticsState& state, std::int32_t mode, double formula_distance,
                              double width, double distance) {
  return LensRange(state, mode, formula_distance).ClampWidth(width, distance);
}

}  // namespace halvo
