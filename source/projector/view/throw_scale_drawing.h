// The throw-ratio scale over the viewport: every lens of a projector, and where the current ratio stands.
#pragma once

#include <cstdint>
#include <vector>

#include "host/viewport.h"
#include "rules/projector/projector_parameters.h"
#include "rules/projector/throw_scale_layout.h"

namespace halvo {

// With the user's settings, and text as the viewport writes it.
ThrowRatioScaleLayout LayoutThrowRatioScale(const std::vector<LensThrowWindow>& windows, bool gauge_active,
                                            const PixelRect& view, double ratio, double held_minimum = 0,
                                            double held_maximum = 0);

// Whether the throw ratio can be changed on the scale.
bool ViewportGaugeOf(const ProjectorParameters& p);

// Nothing for a layout that isn't valid. Leaves the view drawing on the screen.
void DrawThrowRatioScale(host::View& view, const ThrowRatioScaleLayout& scale, std::int32_t lens_id);

}  // namespace halvo
