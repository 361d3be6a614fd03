// The fixed lengths of the optics, in a unit of which the scale says how many make a metre.
#pragma once

namespace halvo {

struct OpticsLengths {
  // A scale of 0 or below means metres.
  explicit constexpr OpticsLengths(double length_scale) : per_metre(length_scale > 0 ? length_scale : 1) {}

  double per_metre;
  double centimetre = per_metre / 100;
  double minimum = 0.001 * centimetre;  // nothing shorter is a length
  double width_floor = 0.01 * centimetre;
  double default_width = 5 * centimetre;
  double illuminance_tolerance = 1e-4 * centimetre;
  double step_tolerance = 1e-6 * centimetre;
  double millimetres = 1000 / per_metre;  // in one unit
};

}  // namespace halvo
