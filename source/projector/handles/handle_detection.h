#pragma once

#include "host/viewport.h"
#include "projector/state/projector_state.h"

namespace halvo {

// The mouse is on one of the projector's bodies, as a box around it covers the view.
bool HitProjectorBody(const host::Object& projector, const host::View& view, double x, double y);

// The handle under the mouse, -1 for none; what is drawn on top comes first. With host::kClickQualifier it is
// taken. Ctrl: the throw-ratio scale is moved or resized, and a projector leaves a copy where it stood.
int DetectProjectorHandle(Projector projector, host::View& view, int x, int y, int qualifiers);

}  // namespace halvo
