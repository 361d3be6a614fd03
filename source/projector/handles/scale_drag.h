// The throw-ratio scale under the mouse: picks a lens, sets the ratio, and with Ctrl moves or resizes the
// scale.
#pragma once

#include <optional>

#include "host/viewport.h"
#include "projector/state/projector_state.h"

namespace halvo {

std::optional<int> ScaleHandleAt(const ProjectorState& state, const host::Object& projector,
                                 const host::View& view, double x, double y, bool ctrl);

void TakeScale(ProjectorState& state, host::Object& projector, const host::View& view, int handle, double x,
               double y);

void DragScale(ProjectorState& state, host::Object& projector, int handle, double x, double y);

}  // namespace halvo
