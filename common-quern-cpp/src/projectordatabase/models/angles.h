// Angles as presets and projectors keep them.
#pragma once

#include <cmath>

namespace quern {

// Brings an angle into [0, 360); 0 for a value that is none.
inline double FullTurnDegrees(double degrees) {
  double turn = std::fmod(degrees, 360);
  if (turn < 0) turn += 360;
  return turn < 360 ? turn : 0;  // a tiny negative angle rounds up to the full turn
}

}  // namespace quern
