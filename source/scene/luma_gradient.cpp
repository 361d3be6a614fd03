/*
 * Builds the default gradient of the luma map from the engine's colour stops, and samples a
 * gradient into a table of 256 colours.
 */
#include "scene/luma_gradient.h"

#include "engine/texts/color_scales.h"
#include "scene/convert.h"

namespace halvo {

host::Gradient DefaultLumaGradient() {
  constexpr std::int32_t kLinear = 2;
  host::Gradient gradient;
  for (const SpectrumStop& stop : DefaultLumaGradientStops()) {
    // index reads the size before the knot is added, so the knots are numbered 0, 1, 2 in the
    // order of the stops.
    gradient.knots.push_back({.colour = ToHost(stop.color),
                              .position = stop.position,
                              .interpolation = kLinear,
                              .index = static_cast<std::int32_t>(gradient.knots.size())});
  }
  return gradient;
}

std::optional<LumaRamp> SampleLumaGradient(const host::Gradient& gradient, const host::Document* document) {
  const auto sampler = host::GradientSampler::Prepare(gradient, document);
  if (!sampler) return std::nullopt;
  LumaRamp ramp(256);
  for (std::size_t i = 0; i < ramp.size(); ++i) {
    // Dividing by 255 and not 256 puts entry 0 at position 0 and entry 255 at exactly 1; entry 51
    // is at 0.2.
    const host::Vector colour = sampler->Sample(static_cast<double>(i) / 255);
    ramp[i] = {colour.x, colour.y, colour.z};
  }
  return ramp;
}

}  // namespace halvo
