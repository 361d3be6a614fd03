#pragma once

#include <algorithm>

namespace halvo {

// As std::clamp, but a value that isn't a number gives the upper bound, and bounds in the wrong order the
// lower one.
constexpr double Clamped(double value, double lower, double upper) {
  return std::max(lower, std::min(upper, value));
}

}  // namespace halvo
