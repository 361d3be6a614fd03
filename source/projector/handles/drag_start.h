#pragma once

#include "host/viewport.h"
#include "projector/state/projector_state.h"

namespace halvo {

// The button goes down on a handle. The axis moves to the handle's point, and everything that the drag's
// steps are measured from is noted. A projector that is free from its target has no point to turn to:
// whichever handle is taken, its axis stays with it.
void TakeHandle(ProjectorState& state, host::Object& projector, const host::View& view, int handle, double x,
                double y);

// The button is up.
void ReleaseHandle(ProjectorState& state, host::Object& projector);

}  // namespace halvo
