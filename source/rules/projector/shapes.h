// The procedural shapes of a projector, in metres: its body, its lens, a tube frame.
#pragma once

#include "projectordatabase/models/shapes.h"

namespace halvo {

using quern::BodyShape;
using quern::LensShape;
namespace lens_type = quern::lens_type;

// A frame that wasn't given a size of its own is that much larger than the body in it.
constexpr double kFrameRoom = 1.2;

struct FrameShape {
  double width = 2.0;
  double height = 2.0;
  double depth = 2.0;
  double tube_diameter = 0.09;

  friend bool operator==(const FrameShape&, const FrameShape&) = default;
};

}  // namespace halvo
