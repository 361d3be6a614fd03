/*
 * Maps illuminance to ramp colours and blends them over a pixel. ShadeLumaPixel scales each
 * fragment's lux, looks it up with SampleLumaRamp and sums the colours by coverage. The pixel is
 * written only after the sum, and not at all if no fragment counted.
 */
#include "rules/light/luma_shading.h"

#include <algorithm>
#include <cmath>

namespace halvo {

LumaColour SampleLumaRamp(const LumaRamp& ramp, double t) {
  if (ramp.empty()) return kLumaGrey;
  const double limited = t > 0 ? std::min(t, 1.0) : 0;  // also when it is no number
  // With five colours and t = 0.6, x is 2.4: 60 % of ramp[2] and 40 % of ramp[3].
  const double x = limited * static_cast<double>(ramp.size() - 1);
  const auto i = static_cast<std::size_t>(x);
  const std::size_t next = std::min(i + 1, ramp.size() - 1);
  const double f = x - static_cast<double>(i);
  LumaColour colour;
  for (int c = 0; c < 3; ++c) colour[c] = ramp[i][c] * (1 - f) + ramp[next][c] * f;
  return colour;
}

bool ShadeLumaPixel(std::span<float, 3> pixel, std::span<const LumaFragment> fragments, const LumaRamp& ramp,
                    const LumaShading& shading) {
  std::array<float, 3> sum{};
  float weight_sum = 0;
  for (const LumaFragment& fragment : fragments) {
    const float weight = std::min(fragment.coverage / 256, 1.0F);
    if (!(weight > 0)) continue;
    if (!shading.show_unlit && !(fragment.lux > 0)) continue;

    const auto t = static_cast<float>((fragment.lux - shading.minimum_lux) / shading.lux_span);
    const LumaColour colour = SampleLumaRamp(ramp, t);
    for (int c = 0; c < 3; ++c) {
      auto component = static_cast<float>(colour[c]);
      if (shading.linear) component = component > 0 ? std::pow(component, 2.2F) : 0;
      sum[c] += weight * component;
    }
    weight_sum += weight;
  }
  if (!(weight_sum > 0)) return false;

  // Half covered at opacity 0.5, the pixel keeps 0.75 of itself; sum already carries the coverage.
  const float kept = 1 - std::min(weight_sum, 1.0F) * shading.opacity;
  for (int c = 0; c < 3; ++c) pixel[c] = kept * pixel[c] + shading.opacity * sum[c];
  return true;
}

}  // namespace halvo
