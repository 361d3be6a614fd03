// Where the machines of a projector's stack stand, and how each shifts its picture onto the shared one.
#pragma once

#include <vector>

#include "engine/stack/projector_spec.h"
#include "engine/stack/stack_layout.h"
#include "rules/projector/projector_parameters.h"

namespace halvo {

// Row by row; none for a single machine. A machine stands offset.x to the left and offset.y up as its picture
// is seen, in centimetres.
std::vector<StackCellPlacement> StackGridCells(const ProjectorParameters& p, const ProjectorSpec* spec,
                                               const StackLayout& layout);

}  // namespace halvo
