// How much of a test card one pixel of a render shows, when the card is a slide before a light.
#pragma once

#include <optional>

#include "host/plugin.h"

namespace halvo {

// For a ray from a lit surface through the card to a light. In pixels of the card; none where the render
// doesn't say enough, or the card doesn't run along its polygon.
std::optional<double> EstimateSampleFootprint(const host::VolumeData& volume, double u, double v,
                                              double width, double height);

}  // namespace halvo
