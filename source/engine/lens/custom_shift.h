// The lens shift that a custom projector allows, in image widths.
#pragma once

#include <cstdint>

#include "engine/lens/image_circle.h"

namespace halvo {

struct CustomShiftTravel {
  double up = 0;
  double down = 0;
  double left = 0;
  double right = 0;
  double aspect = 1;
};

// Users type either: up to 10 it is a fraction, above that a percentage.
double PercentOrFraction(double value);

CustomShiftTravel MakeCustomShiftTravel(std::int32_t matrix_h, std::int32_t matrix_v, double up, double down,
                                        double left, double right);

// The area that the picture may sweep: the full travel along each axis, cut diagonally between them.
Polygon2 CustomShiftZone(const CustomShiftTravel& travel);
ImageCircle CustomShiftImageCircle(const CustomShiftTravel& travel);

Point2 HoldCustomShiftInZone(const CustomShiftTravel& travel, const Point2& shift);
double ClampShiftAxis(const CustomShiftTravel& travel, bool horizontal, double value);

}  // namespace halvo
