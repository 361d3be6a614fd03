/*
 * Stores colour gradients as knots and computes the colour at a position. Gradient compares,
 * writes and reads the knots as custom data. To get colours, Prepare makes a sorted copy of them,
 * and Sample then searches that copy, so the knots of a Gradient may be in any order.
 */
#include "host/gradient.h"

#include <algorithm>
#include <tuple>
#include <utility>

#include "headless/refusals.h"
#include "host/ids.h"
#include "host/sequential_file.h"

namespace host {
namespace {

// Sets the order in which knots are compared: position first, index last.
auto Values(const Gradient::Knot& knot) {
  return std::tuple(knot.position, knot.colour.x, knot.colour.y, knot.colour.z, knot.brightness, knot.bias,
                    knot.interpolation, knot.index);
}

// Moves the halfway point of a way from 0 to 1 to where the bias says; 0.5 changes nothing.
double ApplyBias(double t, double bias) {
  bias = std::clamp(bias, 1e-6, 1 - 1e-6);
  // A t equal to the bias gives 0.5. With bias 0.75 and t 0.75, the divisor is 2 * 0.25 + 1 = 1.5.
  // The clamp above keeps the division by 1 - bias finite.
  return t / ((1 / (1 - bias) - 2) * (1 - t) + 1);
}

}  // namespace

int Gradient::TypeId() const {
  return type::kGradient;
}

int Gradient::Compare(const CustomData& other) const {
  // The caller has to make sure that the other one is a Gradient too.
  const auto& gradient = static_cast<const Gradient&>(other);
  if (mode != gradient.mode) return mode < gradient.mode ? -1 : 1;
  if (knots == gradient.knots) return 0;
  const auto less = [](const Knot& a, const Knot& b) { return Values(a) < Values(b); };
  return std::lexicographical_compare(knots.begin(), knots.end(), gradient.knots.begin(),
                                      gradient.knots.end(), less)
             ? -1
             : 1;
}

// Read takes the values back in this same order, so the two have to change together.
bool Gradient::Write(SequentialFile& file) const {
  file.Write(mode);
  file.Write(static_cast<int64_t>(knots.size()));
  for (const Knot& knot : knots) {
    file.Write(knot.colour);
    file.Write(knot.brightness);
    file.Write(knot.position);
    file.Write(knot.bias);
    file.Write(knot.interpolation);
    file.Write(knot.index);
  }
  return true;
}

bool Gradient::Read(SequentialFile& file, int) {
  mode = file.Read<int32_t>();
  // ReadCount gives no more than the number of values left, so a damaged count can't ask for a
  // huge allocation.
  knots.resize(file.ReadCount());
  for (Knot& knot : knots) {
    knot.colour = file.Read<Vector>();
    knot.brightness = file.Read<double>();
    knot.position = file.Read<double>();
    knot.bias = file.Read<double>();
    knot.interpolation = file.Read<int32_t>();
    knot.index = file.Read<int32_t>();
  }
  return true;
}

std::optional<GradientSampler> GradientSampler::Prepare(const Gradient& gradient, const Document*) {
  // Without knots there is no sampler, so Sample can rely on having at least one.
  if (IsRefused(Resource::kGradient) || gradient.knots.empty()) return std::nullopt;
  std::vector<Gradient::Knot> knots = gradient.knots;
  // Knots at the same position keep their order, which makes a hard edge: just below it the first
  // one is approached, and from it on the last one counts.
  std::stable_sort(knots.begin(), knots.end(),
                   [](const auto& a, const auto& b) { return a.position < b.position; });
  return GradientSampler(std::move(knots));
}

Vector GradientSampler::Sample(double t) const {
  const auto next =
      std::upper_bound(knots_.begin(), knots_.end(), t,
                       [](double at, const Gradient::Knot& knot) { return at < knot.position; });
  const Gradient::Knot& to = next == knots_.end() ? knots_.back() : *next;
  const Vector end = to.colour * to.brightness;
  // Before the first knot and from the last one on, the colour stays that of the end knot.
  if (next == knots_.begin() || next == knots_.end()) return end;

  const Gradient::Knot& from = *std::prev(next);
  const Vector start = from.colour * from.brightness;
  // The search ensures from.position <= t < to.position, so the divisor is above zero. Knots at
  // 0.2 and 0.6 with t 0.3 give 0.25 before the bias.
  double way = ApplyBias((t - from.position) / (to.position - from.position), from.bias);
  // Flattens both ends of the way: 0.25 becomes 0.15625. The knot on the left decides on both bias
  // and smoothing.
  if (from.interpolation == Gradient::kSmooth) way = way * way * (3 - 2 * way);
  return start + (end - start) * way;
}

}  // namespace host
