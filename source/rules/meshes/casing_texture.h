// The texture of a procedural projector casing: a line drawing that fits the box of BuildCasingMesh.
#pragma once

#include <cstdint>

#include "rules/pictures/pixel_image.h"
#include "rules/projector/shapes.h"

namespace halvo {

// `size` is the longest edge that the picture may have, in pixels; a small casing gets a smaller picture.
// Metres. Empty for unusable sizes of the body and for pictures of less than 16 pixels. Without a usable lens
// diameter the front has no lens. Any thread may call.
GreyImage PaintCasingTexture(const BodyShape& body, std::int32_t size, bool branded, double lens_diameter);

}  // namespace halvo
