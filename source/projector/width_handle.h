// The handle at the top of the picture, by which the screen width is changed.
#pragma once

#include "host/plugin.h"
#include "projector/projector_generator.h"

namespace halvo {

// Moves along a horizontal line across the beam.
host::Handle ScreenWidthHandle(ProjectorGenerator& generator, const host::Object& projector);

}  // namespace halvo
