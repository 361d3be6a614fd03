// Pictures that the viewport shows: in place of light, and behind what it writes. Null when the host can't
// make one.
#pragma once

#include <memory>
#include <string>

#include "host/bitmap.h"
#include "host/document.h"
#include "projector/state/name_band.h"

namespace halvo {

// The even glow of a lit screen.
std::shared_ptr<const host::Bitmap> ScreenFillTile();

// Along a beam: from the lens at the top to the screen, by the gradient of the preferences.
std::shared_ptr<const host::Bitmap> BeamFadeRamp(const host::Document& document, double slide_intensity);

// Behind buttons.
std::shared_ptr<const host::Bitmap> ButtonTile();

NameBand MakeNameBand(const std::string& name, std::int32_t width, std::int32_t height, std::int32_t inset);

}  // namespace halvo
