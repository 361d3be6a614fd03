// The colours of the luma map, from the gradient that the user edits to the ramp that is read per pixel.
#pragma once

#include <optional>

#include "host/gradient.h"
#include "rules/light/luma_shading.h"

namespace halvo {

host::Gradient DefaultLumaGradient();

// Nothing when the host can't prepare the gradient.
std::optional<LumaRamp> SampleLumaGradient(const host::Gradient& gradient, const host::Document* document);

}  // namespace halvo
