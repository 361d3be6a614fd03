// The throw-ratio scale: a logarithmic axis with a bar for every lens.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/lens/lens_throw_windows.h"

namespace halvo {

struct ThrowScaleBar {
  std::int32_t window_index = 0;
  std::int32_t lens_id = 0;
  double minimum = 0;
  double maximum = 0;
  bool current = false;
};

struct ThrowScale {
  double ratio = 0;  // at least 0.001
  std::vector<ThrowScaleBar> bars;
  double minimum = 0;
  double maximum = 0;
};

// A bar limit of 0 or below means none. With the current lens alone, its bar shows the commercial range
// unless evaluated bounds are asked for. The fallback is the range of a scale without bars.
ThrowScale ThrowScaleBars(std::span<const LensThrowWindow> windows, std::int32_t current_lens_id,
                          bool current_lens_only, bool fallback_low_given, std::int32_t bar_limit,
                          double ratio, double fallback_low, double fallback_high, bool evaluated_bounds);

// The positions of the windows in the order in which the bars of a gauge are stacked; none for a single one.
std::vector<std::int32_t> GaugeBarIndexOrder(std::span<const LensThrowWindow> windows);

// Moves a ratio onto a lens with a single ratio that is near on the screen and hidden by no other lens.
double SnapToFixedLensOnScale(std::span<const LensThrowWindow> windows, double ratio, double scale_minimum,
                              double scale_maximum, double scale_pixels, double snap_pixels);

// Where to go for a lens that doesn't make the current ratio, or isn't the current lens.
struct LensScaleMark {
  bool shown = false;
  double mid_ratio = 0;
  bool other_lens = false;
};

LensScaleMark CurrentLensScaleMark(const LensThrowWindow& window, std::int32_t current_lens_id, double ratio);

// Whether typing a ratio has an effect.
bool ThrowRatioEditDiffers(std::int32_t mode, double new_ratio, double old_ratio);

constexpr std::int32_t CoverageState(std::int32_t value) {
  return value == 1 ? 1 : value < 2 ? 0 : 2;
}
constexpr bool MountedOrForced(bool mounted, std::int32_t forced) {
  return mounted || forced != 0;
}
constexpr bool GaugeModeApplies(std::uint32_t mode, std::int32_t gauge_kind) {
  return mode == 1 || (mode == 0 && gauge_kind != 1);
}

}  // namespace halvo
