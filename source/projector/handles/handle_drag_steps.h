#pragma once

#include "projector/state/projector_state.h"

namespace halvo {

// One step of a drag that began with TakeHandle; nothing without one. Places in pixels.
void DragHandle(Projector projector, int handle, double x, double y, int qualifiers);

// The same for the lens shift alone, without marking the projector as changed.
void DragShift(Projector projector, double x, double y);

// Takes the picture of a projector that is free from its target to another distance.
void SetFreeDistance(Projector projector, double distance);

}  // namespace halvo
