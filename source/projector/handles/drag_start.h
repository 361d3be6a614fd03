#pragma once

#include "host/viewport.h"
#include "projector/state/projector_state.h"

namespace halvo {

// The axis moves to the handle's point. A projector that is free from its target has no point to turn to:
// whichever handle is taken, its axis stays with it.
void TakeAxis(Projector projector, int handle);

// The button goes down on a handle: the same, except for those that only change the image, which leave
// the axis alone. Everything is noted that the drag's steps are measured from.
void TakeHandle(Projector projector, const host::View& view, int handle, double x, double y);

// The button is up.
void ReleaseHandle(Projector projector);

}  // namespace halvo
