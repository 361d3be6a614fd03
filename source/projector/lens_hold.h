// Another lens leaves the body elsewhere. The machine stays where it stands, and with it the picture's axis.
#pragma once

#include "projector/projector_generator.h"

namespace halvo {

// Before the next build, for a lens that was just chosen: moves the projector so that its body doesn't. The
// spec is that of the new lens.
void HoldLensOnChange(ProjectorGenerator& generator, host::Object& projector, const ProjectorSpec& spec);

// At a build. While the projector point is held apart from the axis, it is that which slides along the beam.
void HoldLensAnchor(ProjectorGenerator& generator, host::Object& projector, const AxisHoldBuildKey& key);

}  // namespace halvo
