// Beams as the cases write them: metres, and the engine's axes.
#pragma once

#include "engine/beam/projector_cone.h"
#include "parity/toolkit/operations.h"

namespace halvo::parity {

// "apex" with the "right", "up" and "forward" of the beam, in the scene.
Pose ConeFrameFromJson(const json& cone);

// The same with the image and the light.
ProjectorCone ProjectorConeFromJson(const json& cone);

}  // namespace halvo::parity
