#pragma once

#include "rules/pictures/text_raster.h"

namespace halvo {

// The font of the module's pictures. It is read once; empty when it is missing.
FontBytes ModuleFont();

}  // namespace halvo
