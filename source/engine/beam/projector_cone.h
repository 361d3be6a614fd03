// The lit beam of one projector as every light reader sees it, in the host's units and axes.
#pragma once

#include "engine/geometry/pose.h"

namespace halvo {

struct ProjectorCone {
  Pose frame;  // of the beam: the light leaves along the local -Z
  double screen_width = 0;
  double aspect = 1;
  double throw_ratio = 1;
  double distance = 0;
  double shift_x = 0;  // image widths
  double shift_y = 0;  // image widths
  double lumens = 0;   // of all stacked units
  double aperture_width = 0;
};

}  // namespace halvo
