// Lens shifts as they are shown: in percent of the half picture, cut to the digits on display.
#pragma once

#include <cstdint>

#include "engine/lens/image_circle.h"

namespace halvo {

// Cuts to a step toward zero, but lets a value within 0.005 steps of the next one reach it.
double SnapTowardZero(double value, double step);

// Turns a shift in image widths into a fraction of the half picture.
double ShiftPercentFactor(bool horizontal, std::int32_t matrix_h, std::int32_t matrix_v);
double ShiftPercent(bool horizontal, std::int32_t matrix_h, std::int32_t matrix_v, double shift);

// The vertical scale is the picture's aspect.
Point2 SnapShiftPairToDisplayPrecision(const Point2& shift, double vertical_scale);

}  // namespace halvo
