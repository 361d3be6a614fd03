// Keeps the values of a projector within what its model or its own description allows.
#pragma once

#include "rules/projector/optics_input.h"

namespace halvo {

// Scenes of older versions stored the shift as it was shown, and half its travel.
void MigrateLegacyShift(ProjectorParameters& p);

// More machines than any installation stacks would keep the host busy for minutes.
void LimitStackCounts(ProjectorParameters& p);

// A catalogue projector without its record keeps its values.
void EnforceProjectorLimits(ProjectorParameters& p, const ProjectorSources& sources);

// A custom frame with some room around the body.
void FitCustomFrameToBody(ProjectorParameters& p, const ProjectorSpec* spec);

// After an edit of a custom body: its frame grows and shrinks with it. True when the frame has changed.
bool ApplyCustomBodyParams(ProjectorParameters& p);

// Scales sizes as the body was scaled. A size that isn't above 0 begins with some room around the old body;
// one whose old body size isn't stays.
Vector3D ScaleSizesWithBody(const Vector3D& old_body, const Vector3D& new_body, const Vector3D& sizes,
                            double smallest);

}  // namespace halvo
