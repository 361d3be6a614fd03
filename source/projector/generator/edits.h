// What follows when the user changes a projector.
#pragma once

#include "host/object.h"

namespace halvo {

struct ProjectorState;

// The parameter has its new value already.
void OnProjectorEdited(ProjectorState& state, host::Object& projector, std::int32_t parameter);

}  // namespace halvo
