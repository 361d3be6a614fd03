/*
 * Passes a stack's layout with the node's image circle, width and lens shift to
 * StackCellPlacements; a lone machine returns early with no cells.
 */
#include "rules/projector/stack_cells.h"

#include "rules/projector/optics_input.h"

namespace halvo {

std::vector<StackCellPlacement> StackGridCells(const ProjectorParameters& p, const ProjectorSpec* spec,
                                               const StackLayout& layout) {
  if (!IsMultiMachineStack(layout)) return {};
  return StackCellPlacements(layout, ImageCircleOfNode(p, spec), p.one_shift_serves_all.value_or(true),
                             PositiveWidth(p), {p.shift_h, p.shift_v});
}

}  // namespace halvo
