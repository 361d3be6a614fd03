// A projector follows what the user did to it since the last time: its screen point, distance, optics and
// aim.
#pragma once

#include "projector/state/projector_state.h"

namespace halvo {

Standing StandingOf(ConstProjector projector);
// Leaves it at its present position, which is the hand's, and counts the way there as a move.
void RestoreStanding(Projector projector, const Standing& standing);

// The first half of every build.
void FollowUser(Projector projector);
// The end of a build: whatever differs from now on is another change.
void KeepFollowedPlace(Projector projector);

// For one that is switched off and builds nothing.
void FollowUserWhileOff(Projector projector);

}  // namespace halvo
