// What follows when the user changes a projector.
#pragma once

#include "host/object.h"

namespace halvo {

class ProjectorGenerator;

// The parameter has its new value already.
void OnProjectorEdited(ProjectorGenerator& generator, host::Object& projector, std::int32_t parameter);

}  // namespace halvo
