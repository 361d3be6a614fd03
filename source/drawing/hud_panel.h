// What the panels over the viewport have in common.
#pragma once

#include "host/viewport.h"

namespace halvo {

// A dark, translucent rectangle in pixels; nothing when the user wants none. Leaves the view drawing on the
// screen.
void DrawHudPanel(host::View& view, double left, double top, double right, double bottom);

// The corner at which a panel is taken to resize it.
void DrawResizeGrip(host::View& view, double right, double bottom);

}  // namespace halvo
