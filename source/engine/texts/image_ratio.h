// The shape of an image as people write it: 16:9.
#pragma once

#include <cstdint>
#include <string>

namespace halvo {

struct ImageRatio {
  std::int32_t width = 0;
  std::int32_t height = 0;

  friend bool operator==(const ImageRatio&, const ImageRatio&) = default;
};

// The given ratio, rounded, or without one the matrix by its common divisor; 0 and 0 when there is neither.
ImageRatio ReducedImageRatio(std::int32_t matrix_width, std::int32_t matrix_height, bool show_8_5_as_16_10,
                             double ratio_width, double ratio_height);

// "16:9", or nothing.
std::string ImageRatioText(std::int32_t matrix_width, std::int32_t matrix_height, bool show_8_5_as_16_10,
                           double ratio_width, double ratio_height);

}  // namespace halvo
