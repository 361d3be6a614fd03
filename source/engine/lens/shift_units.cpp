/*
 * Cuts lens shifts toward zero to whole display steps, with some slack for values that rounding
 * has left just short of a step.
 */
#include "engine/lens/shift_units.h"

#include <cmath>

namespace halvo {
namespace {

double WholeSteps(double steps) {
  return steps >= 0 ? std::floor(steps + 0.005) : std::ceil(steps - 0.005);
}

}  // namespace

double SnapTowardZero(double value, double step) {
  return step <= 1e-12 ? value : WholeSteps(value / step) * step;
}

double ShiftPercentFactor(bool horizontal, std::int32_t matrix_h, std::int32_t matrix_v) {
  if (horizontal) return 2;
  return matrix_h > 0 && matrix_v > 0 ? 2.0 * matrix_h / matrix_v : 1;
}

double ShiftPercent(bool horizontal, std::int32_t matrix_h, std::int32_t matrix_v, double shift) {
  const double factor = ShiftPercentFactor(horizontal, matrix_h, matrix_v);
  return WholeSteps(shift * factor / 1e-4) * 1e-4 * 100;
}

Point2 SnapShiftPairToDisplayPrecision(const Point2& shift, double vertical_scale) {
  constexpr double kStep = 5e-5;
  // The display step is 0.01 percent, 1e-4 of the half picture. The horizontal factor of 2 makes
  // that 5e-5 image widths, and the aspect scales it for the vertical.
  const double vertical_step = vertical_scale > 1e-6 ? vertical_scale * kStep : kStep;
  return {SnapTowardZero(shift.x, kStep), SnapTowardZero(shift.y, vertical_step)};
}

}  // namespace halvo
