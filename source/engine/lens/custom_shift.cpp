/*
 * Turns the shift travel typed for a custom projector into image widths, and holds shifts within
 * it. The zone bounds the picture's edges, whereas the clamping works on the shift of its centre;
 * both describe the same diagonal cut between the axes.
 */
#include "engine/lens/custom_shift.h"

#include <algorithm>
#include <cmath>

namespace halvo {

double PercentOrFraction(double value) {
  // Negative input and NaN count as no travel.
  if (!(value > 0)) return 0;
  return value > 10 ? value / 100 : value;
}

CustomShiftTravel MakeCustomShiftTravel(std::int32_t matrix_h, std::int32_t matrix_v, double up, double down,
                                        double left, double right) {
  const double aspect = static_cast<double>(std::max(matrix_v, 1)) / std::max(matrix_h, 1);
  // Travel is a share of half the picture's size: 50 percent up at aspect 0.5 is 0.125, and 50
  // percent to the right is 0.25.
  return {PercentOrFraction(up) * aspect / 2, PercentOrFraction(down) * aspect / 2,
          PercentOrFraction(left) * 0.5, PercentOrFraction(right) * 0.5, aspect};
}

Polygon2 CustomShiftZone(const CustomShiftTravel& travel) {
  constexpr double kMargin = 1e-7;  // so that a picture at full travel counts as inside
  const double h = travel.aspect / 2;
  const double bottom = -h - travel.down - kMargin;
  const double top = h + travel.up + kMargin;
  const double left = -0.5 - travel.left - kMargin;
  const double right = 0.5 + travel.right + kMargin;
  return {{-0.5, bottom}, {0.5, bottom}, {right, -h}, {right, h},
          {0.5, top},     {-0.5, top},   {left, h},   {left, -h}};
}

ImageCircle CustomShiftImageCircle(const CustomShiftTravel& travel) {
  return {CustomShiftZone(travel), 1, travel.aspect};
}

Point2 HoldCustomShiftInZone(const CustomShiftTravel& travel, const Point2& shift) {
  const Point2 held{ClampShiftAxis(travel, true, shift.x), ClampShiftAxis(travel, false, shift.y)};
  const auto share = [](double value, double limit) { return limit <= 1e-12 ? 0 : std::abs(value) / limit; };
  // On the diagonal cut the shares of both axes add up to 1. With 0.25 right and 0.2 up, a shift
  // to (0.25, 0.2) uses 2 and is halved to (0.125, 0.1).
  const double used = share(held.x, held.x >= 0 ? travel.right : travel.left) +
                      share(held.y, held.y >= 0 ? travel.up : travel.down);
  return used > 1.000000001 ? Point2{held.x / used, held.y / used} : held;
}

double ClampShiftAxis(const CustomShiftTravel& travel, bool horizontal, double value) {
  const double low = horizontal ? -travel.left : -travel.down;
  const double high = horizontal ? travel.right : travel.up;
  if (value < low) return low;
  return value > high ? high : value;
}

}  // namespace halvo
