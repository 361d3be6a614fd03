// Where the machines of a projector's stack stand, and how each shifts its picture onto the shared one.
#pragma once

#include <vector>

#include "engine/stack/projector_spec.h"
#include "engine/stack/stack_layout.h"
#include "rules/parameters/projector_parameters.h"

namespace halvo {

// Row by row; none for a single machine. In the axes of the projector's rig a machine stands at (offset.x,
// offset.y, 0), in centimetres.
std::vector<StackCellPlacement> StackGridCells(const ProjectorParameters& p, const ProjectorSpec* spec,
                                               const StackLayout& layout);

}  // namespace halvo
