// What the projector manager does to a projector, as if the user had taken it in the viewport. Nothing for
// any other object.
#pragma once

#include <optional>

#include "host/object.h"

namespace halvo {

// Takes the projector by its screen point, or by the point halfway there.
void ResolveAimKeepTarget(host::Object& projector);
void ResolveAimMode6(host::Object& projector);

// False, with nothing changed, when its optics can't be solved for that width.
bool SetProjectorImageWidth(host::Object& projector, double width);

// In the world. Where the beam ends when there is no screen point.
std::optional<host::Vector> ProjectorScreenPoint(const host::Object& projector);

}  // namespace halvo
