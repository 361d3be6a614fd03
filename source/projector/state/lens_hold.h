// Another lens leaves the body elsewhere. The machine stays where it stands, and with it the picture's axis.
#pragma once

#include "projector/state/projector_state.h"

namespace halvo {

// For a lens that was just chosen, before it is built. The record is that of the new lens. Without hold_body
// the machine only stays while it is another point that the user holds. True when the projector point has
// moved, and with it the distance to the screen.
bool HoldMachineOnLensChange(Projector projector, const ProjectorSpec& spec, bool hold_body);

}  // namespace halvo
