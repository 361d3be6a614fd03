// The lens shift as users see and type it: a fraction of the half picture, not of the picture's width.
#pragma once

#include "rules/projector/optics_input.h"

namespace halvo {

// Cut to the digits on display.
double ShownShift(const ProjectorParameters& p, bool horizontal);

// Goes as far as the image circle allows.
void EditShownShift(ProjectorParameters& p, const ProjectorSpec* spec, bool horizontal, double shown);

}  // namespace halvo
