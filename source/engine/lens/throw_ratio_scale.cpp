/*
 * Lays out a throw-ratio scale and answers questions about ratios on it. Lens windows become bars,
 * and the ends of the bars together with the present ratio fix the range of the scale, with
 * fallbacks when the bars give none. Snapping takes such a range and measures distances in pixels
 * along its logarithm. Separate helpers order the bars of a gauge, mark a lens and judge an edit;
 * no state is kept between calls.
 */
#include "engine/lens/throw_ratio_scale.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numeric>
#include <utility>

#include "engine/texts/color_scales.h"
#include "projectordatabase/catalogue/queries.h"

namespace halvo {
namespace {

// The ends of the bars, or a way to do without.
std::pair<double, double> BarRange(const ThrowScale& scale, bool fallback_low_given, double fallback_low,
                                   double fallback_high) {
  // Without a usable bar, low stays infinite and the test below fails. Bars that all share one
  // single ratio have no width either and also lead to the fallback: a ratio of 1.2 then gives 0.6
  // to 2.4 when the fallback bounds are no use.
  double low = std::numeric_limits<double>::infinity();
  double high = 0;
  for (const ThrowScaleBar& bar : scale.bars) {
    if (bar.minimum > 0) low = std::min(low, bar.minimum);
    high = std::max(high, bar.maximum);
  }
  if (high > low) return {low, high};

  const double half = 0.5 * scale.ratio;
  const double twice = 2 * scale.ratio;
  if (fallback_low_given) {
    low = fallback_low > kNoRatio ? fallback_low : half;
    return {low, fallback_high > low ? fallback_high : twice};
  }
  return fallback_high > fallback_low ? std::pair(fallback_low, fallback_high) : std::pair(half, twice);
}

}  // namespace

ThrowScale ThrowScaleBars(std::span<const LensThrowWindow> windows, std::int32_t current_lens_id,
                          bool current_lens_only, bool fallback_low_given, std::int32_t bar_limit,
                          double ratio, double fallback_low, double fallback_high, bool evaluated_bounds) {
  ThrowScale scale;
  scale.ratio = std::max(kNoRatio, ratio);
  for (std::size_t i = 0; i < windows.size(); ++i) {
    // Counts the bars taken, so windows that are skipped don't use up the limit.
    if (bar_limit > 0 && std::ssize(scale.bars) >= bar_limit) break;
    const LensThrowWindow& window = windows[i];
    const bool current = window.lens_id == current_lens_id;
    if (!ThrowWindowBounds(window).ok || (current_lens_only && !current)) continue;

    ThrowScaleBar bar{static_cast<std::int32_t>(i), window.lens_id, window.minimum, window.maximum, current};
    const bool has_commercial_range = window.commercial_minimum > 0 || window.commercial_maximum > 0;
    if (current_lens_only && !evaluated_bounds && has_commercial_range) {
      const quern::ThrowWindow published =
          quern::OrderedThrowWindow(window.commercial_minimum, window.commercial_maximum);
      bar.minimum = published.low;
      bar.maximum = published.high;
    }
    scale.bars.push_back(bar);
  }

  const auto [low, high] = BarRange(scale, fallback_low_given, fallback_low, fallback_high);
  scale.minimum = std::min(scale.ratio, low);
  scale.maximum = std::max(scale.ratio, high);
  // Keeps some width, since the logarithmic span serves as a divisor when snapping: a minimum of
  // 1.5 would get a maximum of 1.5151.
  if (!(scale.minimum < scale.maximum)) scale.maximum = 1.01 * scale.minimum + 1e-4;
  return scale;
}

std::vector<std::int32_t> GaugeBarIndexOrder(std::span<const LensThrowWindow> windows) {
  if (windows.size() < 2) return {};

  // Lenses of nearly the same ratio count as equal, so that their priority decides.
  std::vector<double> keys;
  for (const LensThrowWindow& window : windows) {
    const double key = window.minimum > 0 ? window.minimum : window.maximum;
    // Each key is compared with the keys that earlier groups started with, which keeps the sort
    // order consistent: 1.00 and 1.015 share the key 1.00, while 1.03 is more than 2 percent away
    // from that and keeps its own.
    const auto same = std::ranges::find_if(keys, [&](double earlier) {
      return std::abs(earlier - key) <= 0.02 * std::max(std::abs(earlier), std::abs(key));
    });
    keys.push_back(same == keys.end() ? key : *same);
  }

  std::vector<std::int32_t> order(windows.size());
  std::iota(order.begin(), order.end(), 0);
  // The lower priority number comes first within a group, and full ties keep the order of the
  // windows.
  std::ranges::stable_sort(order, {}, [&](std::int32_t i) {
    const auto index = static_cast<std::size_t>(i);
    return std::tuple(keys[index], windows[index].priority, windows[index].maximum);
  });
  return order;
}

double SnapToFixedLensOnScale(std::span<const LensThrowWindow> windows, double ratio, double scale_minimum,
                              double scale_maximum, double scale_pixels, double snap_pixels) {
  // Written as a negation so that a NaN also gives the ratio back unchanged.
  if (!(ratio > 0 && scale_minimum > 0 && scale_maximum > 0 && scale_pixels > 0 && snap_pixels > 0)) {
    return ratio;
  }
  const double span = std::abs(std::log(scale_maximum) - std::log(scale_minimum));
  if (span == 0) return ratio;
  // With 0.5 to 2 on 400 pixels, one unit of the logarithm takes about 289 pixels, so 1.05 lies
  // about 14 pixels from a lens at 1: a snap distance of 15 catches it, one of 10 doesn't.
  const double pixels_per_log = scale_pixels / span;

  double snapped = ratio;
  double nearest = snap_pixels;
  for (const LensThrowWindow& window : windows) {
    if (!ThrowWindowIsFixed(window)) continue;
    const double single = ThrowWindowBounds(window).low;
    const bool hidden = std::ranges::any_of(windows, [&](const LensThrowWindow& other) {
      return &other != &window && LensWindowCovers(other, single);
    });
    const double distance = std::abs(std::log(ratio) - std::log(single)) * pixels_per_log;
    if (hidden || !(distance <= nearest)) continue;
    snapped = single;  // of two as near, the later one
    nearest = distance;
  }
  return snapped;
}

LensScaleMark CurrentLensScaleMark(const LensThrowWindow& window, std::int32_t current_lens_id,
                                   double ratio) {
  const bool current = window.lens_id == current_lens_id;
  if (window.lens_id <= 0 || (current && LensWindowCovers(window, std::max(kNoRatio, ratio)))) return {};
  return {true, LensWindowMidTr(window.minimum, window.maximum), !current};
}

bool ThrowRatioEditDiffers(std::int32_t mode, double new_ratio, double old_ratio) {
  // A NaN in either ratio fails these comparisons and counts as no change.
  return (mode == kWidthMode || mode == kDistanceMode) && new_ratio > kNoRatio &&
         std::abs(new_ratio - old_ratio) >= 1e-9;
}

}  // namespace halvo
