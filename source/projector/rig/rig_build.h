// Builds the objects that stand for a projector in the scene.
#pragma once

#include "host/plugin.h"

namespace halvo {

struct Projector;

host::BuildResult BuildProjectorRig(Projector projector, const host::BuildHelp* help);

}  // namespace halvo
