/*
 * Turns throw ratios into colours along a fixed five-stop spectrum, and picks the ends of an
 * illuminance scale. A ratio becomes a clamped logarithmic position, which blends the two stops
 * around it. A lens is first reduced to one ratio, then coloured, dimmed and washed. Nothing here
 * keeps state between calls.
 */
#include "engine/texts/color_scales.h"

#include <algorithm>
#include <cmath>

#include "engine/geometry/clamped.h"

namespace halvo {
namespace {

constexpr std::array<SpectrumStop, 5> kThrowRatioSpectrum{{{0, {0.26, 0.45, 0.95}},
                                                           {0.28, {0.22, 0.72, 0.85}},
                                                           {0.5, {0.45, 0.8, 0.45}},
                                                           {0.72, {0.95, 0.68, 0.28}},
                                                           {1, {0.9, 0.3, 0.3}}}};

// On a logarithmic axis, a ratio of 0.3 stands at 0 and one of 15 at 1.
double SpectrumPosition(double ratio) {
  // The floor of 1e-4 keeps zero and negative ratios out of the logarithm; they end at position 0.
  // A ratio of 2.12 gives (0.75 + 1.20) / 3.91, the middle.
  constexpr double kMinusLogOfFirst = 1.2039728043259361;  // -ln 0.3
  constexpr double kLogSpan = 3.9120230054281464;          // ln 15 - ln 0.3
  return std::clamp((std::log(std::max(1e-4, ratio)) + kMinusLogOfFirst) / kLogSpan, 0.0, 1.0);
}

}  // namespace

Vector3D ThrowRatioSpectralColor(double ratio) {
  const double position = SpectrumPosition(ratio);
  // Starting at 1 leaves a stop below, and the last stop at 1 ends the search because the position
  // never exceeds it. Position 0.39 mixes the stops at 0.28 and 0.5 half and half.
  std::size_t end = 1;
  while (position > kThrowRatioSpectrum[end].position) ++end;
  const auto& [from, lower] = kThrowRatioSpectrum[end - 1];
  const auto& [to, upper] = kThrowRatioSpectrum[end];
  return lower + (upper - lower) * ((position - from) / (to - from));
}

double LensWindowMidTr(double minimum, double maximum) {
  // Written as a negation so that NaN counts as unknown too. Ends of 1 and 4 give 2.
  if (!(minimum > 0)) return maximum;
  return maximum > 0 ? std::sqrt(minimum * maximum) : minimum;
}

Vector3D LensWindowSpectralColor(bool current, bool emphasised, double minimum, double maximum, double wash) {
  const double brightness = current ? 1 : emphasised ? 0.8 : 0.45;
  wash = Clamped(wash, 0, 1);
  // A full wash closes 60% of the gap to full brightness: 0.45 becomes 0.78.
  const double strength = (1 - brightness) * 0.6 * wash + brightness;
  const auto washed = [&](double channel) {
    const double value = strength * channel;
    // Then up to 35% of the way to white: 0.5 becomes 0.675.
    return value + wash * 0.35 * (1 - value);
  };
  const Vector3D color = ThrowRatioSpectralColor(LensWindowMidTr(minimum, maximum));
  return {washed(color.x), washed(color.y), washed(color.z)};
}

std::array<SpectrumStop, 5> DefaultLumaGradientStops() {
  return {{{0, {74 / 255.0, 29 / 255.0, 11 / 255.0}},
           {0.25, {224 / 255.0, 32 / 255.0, 58 / 255.0}},
           {0.5, {1, 90 / 255.0, 31 / 255.0}},
           {0.75, {1, 176 / 255.0, 32 / 255.0}},
           {1, {1, 243 / 255.0, 221 / 255.0}}}};
}

std::pair<double, double> LuxScaleRange(bool auto_range, double measured_peak, double set_minimum,
                                        double set_maximum) {
  const double top = auto_range && measured_peak > 0 ? measured_peak : set_maximum;
  // The ends must differ because ColourLumaCells divides by their distance. A minimum of 50 with a
  // peak of 20 gives 50 to 51.
  return {set_minimum, top > set_minimum ? top : set_minimum + 1};
}

}  // namespace halvo
