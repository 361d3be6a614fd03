// What the throw-ratio scale and the info sheet write.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace halvo {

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
