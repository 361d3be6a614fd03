// The shader "Projector DB Texture", which paints a surface with a texture of the projector database or, on a
// custom projector, with the drawing of its casing.
#pragma once

#include "host/container.h"
#include "rules/pictures/pixel_image.h"

namespace halvo {

bool RegisterDatabaseTextureShader();

// The casing that the shader's parameters describe; empty for unusable sizes.
PixelImage PaintCasingOf(const host::Container& shader);

}  // namespace halvo
