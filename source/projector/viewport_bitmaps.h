// Pictures that the viewport shows in place of light. Null when the host can't make one.
#pragma once

#include <memory>

#include "host/bitmap.h"
#include "host/document.h"

namespace halvo {

// The even glow of a lit screen.
std::shared_ptr<const host::Bitmap> ScreenFillTile();

// Along a beam: from the lens at the top to the screen, by the gradient of the preferences.
std::shared_ptr<const host::Bitmap> BeamFadeRamp(const host::Document& document, double slide_intensity);

}  // namespace halvo
