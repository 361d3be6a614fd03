// The colour and strength of what a projector throws, as the viewport shows them.
#pragma once

#include "host/object.h"

namespace halvo {

// That of its light.
host::Vector BeamColour(const host::Object& projector);
// That of its picture: white while the picture has colours of its own.
host::Vector ScreenColour(const host::Object& projector);
double SlideIntensity(const host::Object& projector);

}  // namespace halvo
