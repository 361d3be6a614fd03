// What the throw-ratio scale and the info sheet write.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace halvo {

// The styles of FormatAdaptiveDecimals, as the gadgets use them.
namespace ratio_style {
constexpr std::int32_t kCompact = 1;
constexpr std::int32_t kField = 2;
constexpr std::int32_t kFixed = 3;
}  // namespace ratio_style

struct ScaleGraduation {
  std::vector<double> ticks;  // ascending, with both ends of the scale
  double even_step = 0;       // 0 for logarithmic ticks
  std::int32_t step_decimals = 0;
  std::vector<std::string> labels;  // one for each tick
};

ScaleGraduation TrScaleGraduation(double minimum, double maximum);

// "16/10", or nothing.
std::string ImageRatioSlashText(std::int32_t matrix_width, std::int32_t matrix_height, double ratio_width,
                                double ratio_height);

}  // namespace halvo
