// Keeps the icons of a projector's handles from covering each other. Pixels, y upwards.
#pragma once

#include <span>

#include "engine/geometry/point2.h"

namespace halvo {

struct SpreadIcon {
  Point2 place;      // where the handle is; moves to where there is room
  Point2 preferred;  // the way to go when it lies on another one
};

// Earlier icons stay where they are.
void SpreadHandleIcons(std::span<SpreadIcon> icons, double spacing);

}  // namespace halvo
