/*
 * Chooses the tick values for an axis, either evenly spaced or logarithmic. ThrowRatioScaleTicks
 * picks between the two by the ratio of the ends, then adds both ends.
 */
#include "engine/texts/axis_ticks.h"

#include <algorithm>
#include <cmath>

namespace halvo {
namespace {

bool IsScale(double minimum, double maximum) {
  // A NaN at either end fails these comparisons too.
  return minimum > 0 && minimum < maximum && std::isfinite(maximum);
}

std::int32_t DecimalsOf(double step) {
  // The small offset keeps rounding noise from adding a digit: 0.1 gives 1 and 0.05 gives 2.
  return std::max(1, static_cast<std::int32_t>(std::ceil(-1e-6 - std::log10(step))));
}

}  // namespace

std::vector<double> LogAxisTicks(double minimum, double maximum) {
  std::vector<double> ticks;
  if (!IsScale(minimum, maximum)) return ticks;
  const int last = static_cast<int>(std::ceil(std::log10(maximum)));
  for (int decade = static_cast<int>(std::floor(std::log10(minimum))); decade <= last; ++decade) {
    const double unit = std::pow(10.0, decade);
    for (const double digit : {1, 2, 3, 5, 7}) {
      const double tick = digit * unit;
      // The tolerance of a thousandth keeps ticks that rounding puts just beyond an end.
      if (tick >= minimum * 0.999 && tick <= maximum * 1.001) ticks.push_back(tick);
    }
  }
  return ticks;
}

AxisTicks EvenAxisTicks(double minimum, double maximum) {
  AxisTicks ticks;
  if (!IsScale(minimum, maximum)) return ticks;

  // Some eight steps, each 1, 2 or 5 of its decade.
  const double wanted = (maximum - minimum) / 8;
  const double decade = std::pow(10.0, std::floor(std::log10(wanted)));
  const double digits = wanted / decade;
  // From 1.2 to 3 the wanted step is 0.225, so 2.25 of a decade of 0.1 becomes 5, a step of 0.5.
  const double step = (digits <= 1 ? 1 : digits <= 2 ? 2 : digits <= 5 ? 5 : 10) * decade;
  if (!std::isnormal(step)) return ticks;

  ticks.step = step;
  ticks.decimals = DecimalsOf(step);
  const double margin = 0.05 * step;
  for (auto k = static_cast<std::int64_t>(std::ceil(minimum / step));; ++k) {
    const double tick = static_cast<double>(k) * step;
    if (!(tick < maximum)) return ticks;
    // Ticks within a twentieth of a step of an end are dropped, which leaves room for the ends
    // themselves.
    if (tick > minimum + margin && tick < maximum - margin) ticks.values.push_back(tick);
  }
}

AxisTicks ThrowRatioScaleTicks(double minimum, double maximum) {
  AxisTicks ticks;
  if (maximum <= 3 * minimum) {
    ticks = EvenAxisTicks(minimum, maximum);
  } else {
    ticks.values = LogAxisTicks(minimum, maximum);
  }
  ticks.values.push_back(minimum);
  ticks.values.push_back(maximum);
  std::ranges::sort(ticks.values);
  return ticks;
}

}  // namespace halvo
