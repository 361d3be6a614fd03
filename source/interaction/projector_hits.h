// What the mouse is on in a view: a projector, its lens-shift diagram, the cards.
#pragma once

#include <optional>

#include "host/document.h"
#include "host/viewport.h"
#include "interaction/viewport_drags.h"

namespace halvo {

// The projector whose lens shift can be dragged there.
host::Object* FindLensShiftDiagramAt(const host::Document& document, host::View& view, int x, int y);

std::optional<PanelPart> HudHitTest(const host::Document& document, const host::View& view, int x, int y);

// The cards move together: where the first one goes.
std::optional<PanelPlace> LayoutSingleHudCard(const host::View& view, const HudPlacement& placement);

// The projector under the mouse, unless its beam is all that lies there, far from the machine.
host::Object* PickProjectorAt(const host::View& view, int x, int y);

}  // namespace halvo
