// What a projector shows in the viewport: its aim, its screen, its beams and how another lens would change
// the picture.
#pragma once

#include "host/plugin.h"

namespace halvo {

struct ConstProjector;

// Nothing but the drawing changes. False when the projector isn't to be seen in the view.
bool DrawProjector(ConstProjector projector, host::View& view, const host::DrawContext& context);

// Over it, and in the view in which the user works also the projector's card. False as above.
bool DrawProjectorHandles(ConstProjector projector, host::View& view, const host::DrawContext& context);

}  // namespace halvo
