// Lens shifts that follow the mouse, in image widths.
#pragma once

#include "engine/stack/shift_rules.h"
#include "projector/state/projector_state.h"

namespace halvo {

// How far the lens lets the picture go; of a stack, with every machine.
ShiftDragContext ShiftReachOf(ConstProjector projector);

// Goes from the shift at the start of the drag to the nearest one within reach.
void DragLensShift(Projector projector, const Point2& start, const Point2& wanted);

}  // namespace halvo
