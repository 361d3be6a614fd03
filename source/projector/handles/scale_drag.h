// The throw-ratio scale under the mouse: picks a lens, sets the ratio, and with Ctrl moves or resizes the
// scale.
#pragma once

#include <optional>

#include "host/viewport.h"
#include "projector/state/projector_state.h"

namespace halvo {

std::optional<int> ScaleHandleAt(ConstProjector projector, const host::View& view, double x, double y,
                                 bool ctrl);

void TakeScale(Projector projector, const host::View& view, int handle, double x, double y);

void DragScale(Projector projector, int handle, double x, double y);

}  // namespace halvo
