#pragma once

#include <algorithm>
#include <cstdint>
#include <limits>

namespace halvo {

// As std::clamp, but a value that isn't a number gives the upper bound, and bounds in the wrong order the
// lower one.
constexpr double Clamped(double value, double lower, double upper) {
  return std::max(lower, std::min(upper, value));
}

// Without its decimals; a value that an integer cannot hold gives the nearest that it can.
constexpr std::int32_t WholePart(double value) {
  using Limits = std::numeric_limits<std::int32_t>;
  return static_cast<std::int32_t>(Clamped(value, Limits::min(), Limits::max()));
}

}  // namespace halvo
