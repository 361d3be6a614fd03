// The throw-ratio gauge, for single cases and for the whole catalogue.
#pragma once

#include <vector>

#include "engine/lens/throw_ratio_scale.h"
#include "parity/toolkit/operations.h"

namespace halvo::parity {

// "One", "Several" or "None".
json CoverageToJson(std::int32_t cover_count);

json LensScaleMarkToJson(const LensScaleMark& mark);

struct TrScaleCase {
  std::int32_t active_lens_id = 0;
  double ratio = 0;
  bool lens_locked = false;
  bool custom_bounds = false;
  double fallback_low = 0;
  double fallback_high = 0;
  std::int32_t max_bands = 0;
};
json TrScaleToJson(const std::vector<LensThrowWindow>& windows, const TrScaleCase& scale);

// Every projector of the current catalogue, on several screens and at several throw ratios.
json GaugeDbScan();

}  // namespace halvo::parity
