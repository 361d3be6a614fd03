// Between the container of a projector object and the plain values that the rules take.
#pragma once

#include "host/container.h"
#include "rules/projector/projector_parameters.h"

namespace halvo {

// A stack has no more machines than LimitStackCounts allows, whatever is stored.
ProjectorParameters ReadParameters(const host::Container& projector);
void LimitStoredStack(host::Container& projector);

// Stores what a rule has changed and leaves the rest alone, so that nothing that was absent appears. True
// when there was a change.
bool StoreChanges(host::Container& projector, const ProjectorParameters& before,
                  const ProjectorParameters& after);

// Of body, beam and slide; white while absent.
Vector3D ColourOf(const host::Container& projector);

}  // namespace halvo
