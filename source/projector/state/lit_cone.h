// The beam of a projector, as everything that asks for light reads it.
#pragma once

#include <optional>
#include <vector>

#include "engine/beam/projector_cone.h"
#include "host/object.h"

namespace halvo {

struct ConstProjector;

// Nothing while no lens of the projector covers its throw ratio.
std::optional<ProjectorCone> ReadProjectorCone(ConstProjector projector);

// Nothing for a projector that sheds no light on the scene, and for any other object.
std::optional<ProjectorCone> GetLitProjectorCone(const host::Object& projector);
// The same as the beams of its machines, which share the light: one for a single machine.
std::vector<ProjectorCone> LitMachineCones(const host::Object& projector);
// The same for a disabled projector too.
std::optional<ProjectorCone> ProjectorConeForReport(const host::Object& projector);

}  // namespace halvo
