// What a stack of projectors allows: all of them must bring their image onto the same place by lens shift.
// Lengths in centimetres.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/stack/projector_spec.h"
#include "engine/stack/shift_rules.h"
#include "engine/stack/stack_layout.h"
#include "rules/projector/optics_input.h"
#include "rules/projector/projector_parameters.h"

namespace halvo {

// Where the projector stands in the stack that was last applied to it.
Vector3D StackAppliedOrigin(const ProjectorParameters& p, const StackLayout& stack);

bool StackHoldsPicture(const ProjectorParameters& p, const ProjectorSpec* spec);

// The largest count up to the present one, at least 1, with which the stack holds the picture.
std::int32_t FittingStackCount(const ProjectorParameters& p, const ProjectorSpec* spec, StackCount which);

// Takes back an edit of the stacking switch or of a count when the lens shift can't serve the new stack. The
// message says so to the user; there is none when the edit stands.
std::optional<std::string> StackProjector(ProjectorParameters& p, const ProjectorSpec* spec,
                                          param::Id edited);

// Narrows the extra gap between machines side by side to what the lens shift can make up. True when the gap
// has changed: resolve the stack anew then.
bool ClampExtraCrossGap(ProjectorParameters& p, const ProjectorSpec* spec, const StackLayout& stack,
                        double image_width);

// Brings the lens shift to where the whole stack can use it.
void StoreStackOrigin(ProjectorParameters& p, const ProjectorSpec* spec, const StackLayout& stack,
                      double image_width);

// A projector that was never built stands where its stack does.
void TakeStackAsItStands(ProjectorParameters& p, const ProjectorSpec* spec);

// After a change of the stack: follows the place of the projector in it with the lens shift. The result is
// how far to move the projector along its own axes; nothing when it stays, as it does while the record of its
// model is missing.
std::optional<Vector3D> CheckStackOrigin(ProjectorParameters& p, const ProjectorSpec* spec);

// For an edit of the horizontal gap that was held at less, in centimetres.
std::string GapLimitedMessage(double gap);

// Where the machines stand, and how each shifts its picture onto the shared one. Row by row; none for a
// single machine. A machine stands offset.x to the left and offset.y up as its picture is seen.
std::vector<StackCellPlacement> StackGridCells(const ProjectorParameters& p, const ProjectorSpec* spec,
                                               const StackLayout& layout);

}  // namespace halvo
