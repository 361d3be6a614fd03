#pragma once

#include "host/viewport.h"
#include "projector/state/projector_state.h"

namespace halvo {

// One step of a drag that began with TakeHandle; nothing without one. Places in pixels.
void DragHandle(ProjectorState& state, host::Object& projector, int handle, double x, double y,
                int qualifiers);

// The same for the lens shift alone, without marking the projector as changed.
void DragShift(ProjectorState& state, host::Object& projector, double x, double y);

// Takes the picture of a projector that is free from its target to another distance.
void SetFreeDistance(ProjectorState& state, host::Object& projector, double distance);

}  // namespace halvo
