// The colours that stand for throw ratios and for light. Colours are red, green and blue from 0 to 1.
#pragma once

#include <array>
#include <utility>

#include "engine/geometry/vector3d.h"

namespace halvo {

struct SpectrumStop {
  double position = 0;  // 0 to 1
  Vector3D color;
};

Vector3D ThrowRatioSpectralColor(double ratio);

// The ratio that stands for a lens: the geometric mean of its ends, or the end that is known.
double LensWindowMidTr(double minimum, double maximum);

// The colour of a lens, dimmed unless it is the current one. The wash (0 to 1) evens that out and pales it.
Vector3D LensWindowSpectralColor(bool current, bool emphasised, double minimum, double maximum, double wash);

std::array<SpectrumStop, 5> DefaultLumaGradientStops();

// The illuminances at the two ends of the luma map's colours.
std::pair<double, double> LuxScaleRange(bool auto_range, double measured_peak, double set_minimum,
                                        double set_maximum);

}  // namespace halvo
