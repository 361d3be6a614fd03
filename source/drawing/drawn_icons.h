#pragma once

#include <memory>

#include "drawing/command_icons.h"
#include "host/bitmap.h"

namespace halvo {

// The built-in drawing of an icon, 32 x 32 with alpha. Null for icons without one, or when the host refuses
// what it takes to draw.
std::unique_ptr<host::Bitmap> DrawCommandIcon(CommandIconId icon);

// The picture of one quarter of the canvases' size: every pixel gathers 4 x 4 pixels of colours that were
// drawn over black, and of how much each of them covers (grey).
std::unique_ptr<host::Bitmap> ReduceIcon(const host::Bitmap& colours, const host::Bitmap& coverage);

}  // namespace halvo
