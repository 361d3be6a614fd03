// A frame or an accessory that the user's new lens would hit is taken off, and the user is told.
#pragma once

#include "projector/state/projector_state.h"

namespace halvo {

// Looks at the lens as the projector is drawn. What has to go goes once the mouse button is up.
void WatchLensAccessoryClash(ConstProjector projector);

}  // namespace halvo
