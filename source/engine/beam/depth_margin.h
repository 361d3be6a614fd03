// Whether a measured depth lies clearly in front of another one.
#pragma once

#include <algorithm>

namespace halvo {

// The value must be a measured one (below 1e9) and nearer than the limit by 2 % of it, and at least by 0.01.
constexpr bool BelowLimitWithMargin(double value, double limit) {
  return value < 1e9 && limit > 0 && value < limit - std::max(0.02 * limit, 0.01);
}

}  // namespace halvo
