// Builds the objects that stand for a projector in the scene.
#pragma once

#include "host/plugin.h"

namespace halvo {

struct ProjectorState;

host::BuildResult BuildProjectorRig(ProjectorState& state, host::Object& projector,
                                    const host::BuildHelp* help);

}  // namespace halvo
