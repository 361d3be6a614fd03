// What the module makes of a whole scene file.
#pragma once

#include "parity/toolkit/operations.h"

namespace halvo::parity {

// The projectors with their drawing, their light at many points, and what the scene has of it.
json SceneProbeReport(const json& input);

// What stands in the way of the light.
json OcclusionSceneReport(const json& input);

}  // namespace halvo::parity
