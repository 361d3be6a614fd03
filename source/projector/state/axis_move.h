// What hangs on a projector's axis follows when the axis is moved.
#pragma once

#include "projector/state/projector_state.h"

namespace halvo {

// Since the last call, or since the module itself moved the projector. Which points go along depends on the
// handle that the user took last. The optics follow the new distance; holds_machine as in SyncLensSelection.
void FollowAxis(Projector projector, bool holds_machine);

}  // namespace halvo
