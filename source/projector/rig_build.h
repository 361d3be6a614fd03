// Builds the objects that stand for a projector in the scene.
#pragma once

#include "host/plugin.h"

namespace halvo {

class ProjectorGenerator;

host::BuildResult BuildProjectorRig(ProjectorGenerator& generator, host::Object& projector,
                                    const host::BuildHelp* help);

}  // namespace halvo
