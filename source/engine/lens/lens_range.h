// The lenses of one optics state while a solve tries different widths.
#pragma once

#include <vector>

#include "engine/lens/optics.h"
#include "engine/lens/optics_lengths.h"

namespace halvo {

// Keeps a reference to the state. Windows are evaluated anew only when the width has changed and matters.
class LensRange {
 public:
  LensRange(const OpticsState& state, std::int32_t mode, double formula_distance);

  // Of the projector, whether its record was found or not; good until the next call with another width.
  const std::vector<LensThrowWindow>& WindowsAt(double width);

  ThrowRatioRange RangeAt(double width);                // ResolveThrowWindow
  double ClampWidth(double width, double distance);     // ClampWidthToLensWindow
  double ReselectWidth(double width, double distance);  // ReselectLensForRatio

 private:
  const OpticsState& state_;
  std::int32_t mode_;
  OpticsLengths lengths_;
  double formula_distance_m_;
  std::vector<LensThrowWindow> windows_;
  double windows_width_ = 0;
  bool evaluated_ = false;
};

}  // namespace halvo
