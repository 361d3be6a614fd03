// The cameras of a rig, which see exactly what the projector throws.
#pragma once

#include "engine/geometry/projection_cone.h"
#include "host/object.h"

namespace halvo {

// In the rig. The projection direction is in the rig's axes. Keeps the camera of the last rig, so that views
// which look through it aren't lost.
void AddProjectorCamera(host::Object& rig, host::Object* last_rig, const host::Vector& direction,
                        const LensImage& image, double gate_clearance);

// For one machine of a stack, under the number by which others find it.
void AddStackMapCamera(host::Object& unit, const host::Vector& direction, const LensImage& image,
                       std::int32_t number);

}  // namespace halvo
