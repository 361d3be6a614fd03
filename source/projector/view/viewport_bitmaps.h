// Pictures that the viewport shows: in place of light, and behind what it writes. Null when the host can't
// make one.
#pragma once

#include <memory>
#include <string>

#include "host/bitmap.h"
#include "host/document.h"

namespace halvo {

// The even glow of a lit screen.
std::shared_ptr<const host::Bitmap> ScreenFillTile();

// Along a beam: from the lens at the top to the screen, by the gradient of the preferences.
std::shared_ptr<const host::Bitmap> BeamFadeRamp(const host::Document& document, double slide_intensity);

// Behind buttons.
std::shared_ptr<const host::Bitmap> ButtonTile();

// A projector's name in the upper left corner of a texture, whose sides are powers of two.
struct NameBand {
  std::shared_ptr<const host::Bitmap> texture;  // null for a band that is too small to read
  double u = 0;                                 // the part of the texture that is used
  double v = 0;
};
NameBand MakeNameBand(const std::string& name, std::int32_t width, std::int32_t height, std::int32_t inset);

}  // namespace halvo
