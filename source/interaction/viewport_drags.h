// Drags of projectors that the scene hook takes before the host's own tools. Each is one step to undo; Escape
// leaves nothing behind.
#pragma once

#include "host/document.h"
#include "host/viewport.h"

namespace halvo {

// On the diagram of the projector's card. False for a click without a move.
bool LensShiftDrag(host::Document& document, host::View& view, const host::InputEvent& press,
                   host::Object& projector);
void ResetLensShift(host::Document& document, host::Object& projector);

// The machine, or the point between it and its screen when that was taken last. With Ctrl a copy stays, and a
// click without a move deselects the projector.
void ProjectorMoveDrag(host::Document& document, host::View& view, const host::InputEvent& press,
                       host::Object& projector);

}  // namespace halvo
