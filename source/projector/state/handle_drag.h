// What the user holds of a projector, and what it was like when the button went down. Steps of a drag are
// measured from there, so that a fast hand and a slow one end alike.
#pragma once

#include <optional>

#include "host/math.h"
#include "rules/projector/throw_scale_layout.h"

namespace halvo {

struct HandleDrag {
  int handle = 0;

  // Of the press, in pixels of the view.
  double x = 0;
  double y = 0;

  // Where the projector stood, in the world, and how far a pixel to the right or down takes it there. A view
  // through the projector itself turns with every step, but the hand doesn't.
  host::Vector place = {};
  host::Vector per_pixel_right = {};
  host::Vector per_pixel_down = {};
  bool leaves_copy = false;  // where it stood, once it moves

  double distance = 0;  // to the picture
  double banking = 0;
  Point2 shift = {};            // of the lens, in image widths
  double pixels_per_shift = 1;  // of an image width

  // Of the throw-ratio scale, when that is what the user holds.
  struct Scale {
    ThrowRatioScaleLayout layout;
    double view_width = 1;
    double view_height = 1;
    Point2 origin;  // in the view's frame
    double length = 0;
    double thickness = 0;
  };
  std::optional<Scale> scale = {};
};

}  // namespace halvo
