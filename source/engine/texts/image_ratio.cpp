/*
 * Prefers a given ratio when both of its sides round to at least 1, and otherwise reduces the
 * matrix by its greatest common divisor. The text is built from that same result.
 */
#include "engine/texts/image_ratio.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numeric>

namespace halvo {

ImageRatio ReducedImageRatio(std::int32_t matrix_width, std::int32_t matrix_height, bool show_8_5_as_16_10,
                             double ratio_width, double ratio_height) {
  const auto rounded = [](double side) {
    constexpr double kLargest = std::numeric_limits<std::int32_t>::max();
    // The cap comes before the cast, since converting a double beyond the integer's range is
    // undefined. NaN fails the comparison and gives 0.
    return side > 0 ? static_cast<std::int32_t>(std::min(std::round(side), kLargest)) : 0;
  };
  ImageRatio ratio{rounded(ratio_width), rounded(ratio_height)};
  if (ratio.width > 0 && ratio.height > 0) return ratio;
  if (matrix_width <= 0 || matrix_height <= 0) return {};
  const std::int32_t divisor = std::gcd(matrix_width, matrix_height);
  ratio = {matrix_width / divisor, matrix_height / divisor};
  // 1920 by 1200 has the divisor 240 and becomes 8:5, which the flag turns into 16:10.
  if (show_8_5_as_16_10 && ratio == ImageRatio{8, 5}) return {16, 10};
  return ratio;
}

std::string ImageRatioText(std::int32_t matrix_width, std::int32_t matrix_height, bool show_8_5_as_16_10,
                           double ratio_width, double ratio_height) {
  const ImageRatio ratio =
      ReducedImageRatio(matrix_width, matrix_height, show_8_5_as_16_10, ratio_width, ratio_height);
  if (ratio == ImageRatio{}) return "";
  return std::to_string(ratio.width) + ":" + std::to_string(ratio.height);
}

}  // namespace halvo
