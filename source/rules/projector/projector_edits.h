// Edits of one optical value of a projector, with the others following. Lengths in centimetres.
// The lens for a throw ratio is chosen by SyncLensSelection, in projector/state/projector_update.h.
#pragma once

#include <optional>

#include "rules/projector/optics_input.h"

namespace halvo {

// The nearest width that the lens can make at a distance.
double SnapScreenWidthToLens(const ProjectorParameters& p, const ProjectorSources& sources,
                             double requested_width, double distance);

// Leaves a width alone if any lens can make it.
double SnapScreenWidthOutOfLensGap(const ProjectorParameters& p, const ProjectorSources& sources,
                                   double requested_width, double distance);

// Without a measured distance (0) the projector stays where its width and throw ratio put it. False, with
// nothing changed, when there is no such width.
bool SetScreenWidthFields(ProjectorParameters& p, const ProjectorSources& sources, double requested_width,
                          double measured_distance);

// For an image of another width: pixel size and illuminance are its own, so that those who give one of them
// get this width.
void AskForStoredImage(ProjectorParameters& p, const ProjectorSources& sources);

// Refits the image to a new distance, unless the distance is what the user gives.
void ClampScreenWidthToThrow(ProjectorParameters& p, const ProjectorSources& sources, double distance);

// Whether a locked lens makes the throw ratio. Other lenses are counted by the optics info pass.
void UpdateBuiltLensText(ProjectorParameters& p, const ProjectorSources& sources);

// The throw ratio that the requested image needs, whatever the present lens can do: choose a lens for it.
std::optional<double> ThrowRatioToReselectLens(const ProjectorParameters& p, const ProjectorSources& sources);

// After the switch of quad pixel drive: keeps the image's size where the pixel size gives it.
void PixelSizeAfterQuadPixelToggle(ProjectorParameters& p, const ProjectorSpec* spec);

// After an edit of the custom throw range: the maximum gives way to the minimum.
void ApplyCustomThrowRange(ProjectorParameters& p);
// For a range from anywhere else: ends in the wrong order change places.
void ClampCustomThrowRangeEdit(ProjectorParameters& p);

// For the distance to the target in the scene: the width follows it in distance mode, otherwise the ratio.
void ApplyDistanceToOptics(ProjectorParameters& p, double distance);

}  // namespace halvo
