// Where a projector's beam goes, seen from the projector object.
#pragma once

#include "engine/beam/beam_frame.h"
#include "host/container.h"
#include "projector/state/projector_state.h"

namespace halvo {

// The lens in the object's axes, and in the world.
host::Vector ProjectorPoint(const PlacementState& placement, const host::Object& projector);
host::Vector ProjectorPointInWorld(const PlacementState& placement, const host::Object& projector);

// The point that the beam goes to; none for a projector that is free from its target.
std::optional<host::Vector> AimPoint(const PlacementState& placement, const host::Container& data);

AimUpState FramingOverridesOf(const host::Container& data);
void WriteFramingOverrides(host::Container& data, const AimUpState& state);

// With the picture's banking, in the object's axes, as engine axes (Z up). Remembers in the parameters which
// way is up.
BeamFrame AimOfProjector(const PlacementState& placement, host::Object& projector);

// The frame of a beam that leaves along -Z, as SceneFrameOfBeam places it.
BeamFrame BeamFrameOf(const host::Matrix& beam);

}  // namespace halvo
