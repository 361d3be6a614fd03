// Where the marks of a throw-ratio scale stand.
#pragma once

#include <cstdint>
#include <vector>

namespace halvo {

struct AxisTicks {
  std::vector<double> values;  // ascending
  double step = 0;             // between even ticks; 0 for logarithmic ones
  std::int32_t decimals = 0;   // to print them with
};

// 1, 2, 3, 5 and 7 of every decade.
std::vector<double> LogAxisTicks(double minimum, double maximum);
// Round values strictly between the ends.
AxisTicks EvenAxisTicks(double minimum, double maximum);
// Both ends with even ticks between them on a short scale, logarithmic ones on a long scale. A logarithmic
// tick at an end stands beside it.
AxisTicks ThrowRatioScaleTicks(double minimum, double maximum);

}  // namespace halvo
