// What follows when the user changes a projector.
#pragma once

#include "host/object.h"

namespace halvo {

struct Projector;

// The parameter has its new value already.
void OnProjectorEdited(Projector projector, std::int32_t parameter);

}  // namespace halvo
