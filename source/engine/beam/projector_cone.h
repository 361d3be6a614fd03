// The lit beam of one projector as every light reader sees it, in the host's units and axes.
#pragma once

#include "engine/geometry/pose.h"

namespace halvo {

struct ProjectorCone {
  Pose frame;  // of the beam: the light leaves along the local -Z
  double screenWidth = 0;
  double aspect = 1;
  double throwRatio = 1;
  double distance = 0;
  double shiftX = 0;  // image widths
  double shiftY = 0;  // image widths
  double lumens = 0;  // of all stacked units
  double apertureWidth = 0;
};

}  // namespace halvo
