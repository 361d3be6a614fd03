// False colour: from the illuminance of a surface to the colour of a rendered pixel.
#pragma once

#include <array>
#include <span>
#include <vector>

namespace halvo {

using LumaColour = std::array<double, 3>;
using LumaRamp = std::vector<LumaColour>;  // from the darkest to the brightest, evenly spaced

inline constexpr LumaColour kLumaGrey{0.5, 0.5, 0.5};

// The ramp's colour at 0 to 1, grey for an empty ramp. Values beyond the ends take the end's colour.
LumaColour SampleLumaRamp(const LumaRamp& ramp, double t);

// One surface that is seen in a pixel.
struct LumaFragment {
  double lux = 0;
  float coverage = 0;  // 256 is the whole pixel
};

struct LumaShading {
  bool show_unlit = false;
  bool linear = false;  // the image is linear, the ramp is not
  double minimum_lux = 0;
  double lux_span = 0;
  float opacity = 0;
};

// Blends the colours of the fragments over the pixel and returns whether anything was there to blend. What
// the fragments leave uncovered keeps its colour.
bool ShadeLumaPixel(std::span<float, 3> pixel, std::span<const LumaFragment> fragments, const LumaRamp& ramp,
                    const LumaShading& shading);

}  // namespace halvo
