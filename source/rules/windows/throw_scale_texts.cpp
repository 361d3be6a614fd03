/*
 * Turns the throw-ratio scale and an image ratio into display text. The engine finds the ticks and
 * the reduced ratio; what happens here is the choice of decimals and style for each label.
 */
#include "rules/windows/throw_scale_texts.h"

#include <utility>

#include "engine/texts/axis_ticks.h"
#include "engine/texts/image_ratio.h"
#include "engine/texts/number_texts.h"

namespace halvo {

ScaleGraduation TrScaleGraduation(double minimum, double maximum) {
  AxisTicks axis = ThrowRatioScaleTicks(minimum, maximum);
  ScaleGraduation graduation{std::move(axis.values), axis.step, axis.decimals, {}};

  // The ends need not be multiples of the step: they get a decimal more, if it says something.
  for (std::size_t i = 0; i < graduation.ticks.size(); ++i) {
    // With axis.decimals at 1, an end such as 1.23 is asked for with 2 decimals and the ticks
    // between with 1; a lone tick counts as an end. A step of 0 means logarithmic ticks, which
    // take the compact style.
    const bool end = i == 0 || i + 1 == graduation.ticks.size();
    graduation.labels.push_back(
        axis.step > 0
            ? FormatAdaptiveDecimals(number_style::kFixed, axis.decimals + end, end, graduation.ticks[i])
            : FormatAdaptiveDecimals(number_style::kCompact, 0, false, graduation.ticks[i]));
  }
  return graduation;
}

std::string ImageRatioSlashText(std::int32_t matrix_width, std::int32_t matrix_height, double ratio_width,
                                double ratio_height) {
  const ImageRatio ratio = ReducedImageRatio(matrix_width, matrix_height, true, ratio_width, ratio_height);
  // A side of 0 or less is no usable ratio. Otherwise 16 and 10 give "16/10".
  if (ratio.width <= 0 || ratio.height <= 0) return "";
  return std::to_string(ratio.width) + "/" + std::to_string(ratio.height);
}

}  // namespace halvo
