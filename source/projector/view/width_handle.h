// The handle at the top of the picture, by which the screen width is changed.
#pragma once

#include "host/plugin.h"
#include "projector/state/projector_state.h"

namespace halvo {

// Moves along a horizontal line across the beam.
host::Handle ScreenWidthHandle(ProjectorState& state, const host::Object& projector);

}  // namespace halvo
