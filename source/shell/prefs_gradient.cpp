/*
 * Turns the gradient into a run of numbered reals in a container and back, and samples it into a
 * plain table of brightness. Reading from the preferences falls back to the default gradient when
 * there is no container or too few knots in it. Knot colours are lost on the way through the
 * container, so position, brightness, bias and interpolation are what survives.
 */
#include "shell/prefs_gradient.h"

#include <algorithm>

#include "host/application.h"
#include "shell/projector_prefs.h"

namespace halvo {
namespace {

constexpr std::int32_t kKnotCount = 1099;
// The ids after the knots belong to other preferences: an eighteenth knot would start at 1168, and
// its bias would land on 1170, kLensLightLoss.
constexpr std::size_t kMostKnots = 16;

// The entries of one knot.
struct KnotIds {
  // Four ids in a row for each knot: knot 0 has 1100 to 1103, knot 15 has 1160 to 1163.
  explicit KnotIds(std::size_t knot) : position(1100 + 4 * static_cast<std::int32_t>(knot)) {}
  // Must stay the first member, since the others are initialised from it in order of declaration.
  std::int32_t position;
  std::int32_t brightness = position + 1;
  std::int32_t bias = position + 2;
  std::int32_t interpolation = position + 3;
};

}  // namespace

host::Gradient DefaultPrefsGradient() {
  host::Gradient gradient;
  gradient.mode = 1;
  gradient.knots = {
      {.colour = {1, 1, 1},
       .brightness = 0.27,
       .position = 0,
       .bias = 0.2476,
       .interpolation = 3,
       .index = 0},
      {.colour = {0, 0, 0}, .brightness = 0, .position = 0.66, .bias = 0.5, .interpolation = 3, .index = 1}};
  return gradient;
}

host::Gradient ReadPrefsGradient() {
  const auto container = host::WorldContainer(kPrefsPage);
  const auto stored = container ? GradientFromPrefKnots(*container) : std::nullopt;
  return stored ? *stored : DefaultPrefsGradient();
}

bool HasPrefsGradientKnots(const host::Container& container) {
  return container.Has(kKnotCount);
}

std::optional<host::Gradient> GradientFromPrefKnots(const host::Container& container) {
  // The added half rounds to the nearest count when the loop casts it: 2.6 becomes 3.1 and gives 3
  // knots, while 40 is cut to 16.5 and gives 16.
  const double stored = std::min(container.GetReal(kKnotCount) + 0.5, kMostKnots + 0.5);
  // Negated so that NaN, which passes through std::min, is refused too.
  if (!(stored >= 2)) return std::nullopt;
  host::Gradient gradient;
  gradient.mode = 1;
  for (std::size_t i = 0; i < static_cast<std::size_t>(stored); ++i) {
    const KnotIds ids(i);
    gradient.knots.push_back({.brightness = container.GetReal(ids.brightness, 1),
                              .position = container.GetReal(ids.position),
                              .bias = container.GetReal(ids.bias, 0.5),
                              .interpolation = host::AsInt(container.GetReal(ids.interpolation) + 0.5),
                              .index = static_cast<std::int32_t>(i)});
  }
  return gradient;
}

void WritePrefsGradientKnots(host::Container& container, const host::Gradient& gradient) {
  const std::size_t count = std::min(gradient.knots.size(), kMostKnots);
  // The count decides how much is read back, so entries of a longer gradient stored before may
  // stay behind unread.
  container.Set(kKnotCount, static_cast<double>(count));
  for (std::size_t i = 0; i < count; ++i) {
    const KnotIds ids(i);
    const host::Gradient::Knot& knot = gradient.knots[i];
    container.Set(ids.position, knot.position);
    container.Set(ids.brightness, knot.brightness);
    container.Set(ids.bias, knot.bias);
    container.Set(ids.interpolation, static_cast<double>(knot.interpolation));
  }
}

bool SampleGradient(const host::Document* document, std::span<double> values) {
  // A single value would make the step a division by zero, and with none the size minus one would
  // wrap around.
  if (values.size() < 2) return false;
  const auto sampler = host::GradientSampler::Prepare(ReadPrefsGradient(), document);
  if (!sampler) return false;
  // Both ends are included: five values give a step of 0.25 and lie at 0, 0.25, 0.5, 0.75 and 1.
  const double step = 1.0 / static_cast<double>(values.size() - 1);
  for (std::size_t i = 0; i < values.size(); ++i) {
    values[i] = std::clamp(sampler->Sample(static_cast<double>(i) * step).x, 0.0, 1.0);
  }
  return true;
}

}  // namespace halvo
