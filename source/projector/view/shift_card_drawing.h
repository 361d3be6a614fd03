#pragma once

#include "host/viewport.h"
#include "projector/view/shift_card.h"

namespace halvo {

// Below the handles: the panel with its name and diagram. Leaves the view drawing on the screen.
void DrawShiftCard(ConstProjector projector, host::View& view);

// Over them: the diagram again, and the buttons. The highlighted one belongs to the handle taken last.
void DrawShiftCardButtons(ConstProjector projector, host::View& view, bool highlights);

}  // namespace halvo
