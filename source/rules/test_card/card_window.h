// Which part of a test card is shown, and at what size in pixels.
#pragma once

#include <cstdint>

#include "engine/geometry/projection_cone.h"

namespace halvo {

// In fractions of the card, which it may exceed.
struct CardWindow {
  double u_min = 0;
  double v_min = 0;
  double u_max = 1;
  double v_max = 1;

  friend bool operator==(const CardWindow&, const CardWindow&) = default;
};

// The part of the card that a square gobo shows.
CardWindow GoboCardWindow(const GoboWindow& gobo, double aspect);

// The edge of that gobo in pixels.
std::int32_t GoboEdge(std::int32_t card_width, bool for_render, double side);

struct PixelSize {
  std::int32_t width = 0;
  std::int32_t height = 0;

  friend bool operator==(const PixelSize&, const PixelSize&) = default;
};

// Makes the longer side the given edge, larger or smaller; with `keep` only smaller.
PixelSize FitToMaxEdge(std::int32_t width, std::int32_t height, std::int32_t max_edge, bool keep);

}  // namespace halvo
