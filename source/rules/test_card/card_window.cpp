/*
 * Plain arithmetic on sizes, without shared state, that tolerates an aspect or side of zero.
 */
#include "rules/test_card/card_window.h"

#include <algorithm>
#include <cmath>

namespace halvo {

CardWindow GoboCardWindow(const GoboWindow& gobo, double aspect) {
  return {gobo.u0, gobo.v0, gobo.u0 + gobo.side, gobo.v0 + gobo.side / (aspect > 0 ? aspect : 1)};
}

std::int32_t GoboEdge(std::int32_t card_width, bool for_render, double side) {
  // The floor of 256 applies last: a card 1920 wide with side 0.5 gives 960, with side 0.1 it
  // gives 256.
  const double edge = std::ceil(std::max(card_width, 16) * side);
  return static_cast<std::int32_t>(std::max(256.0, std::min(for_render ? 8192.0 : 2048.0, edge)));
}

PixelSize FitToMaxEdge(std::int32_t width, std::int32_t height, std::int32_t max_edge, bool keep) {
  const double w = std::max(width, 1);
  const double h = std::max(height, 1);
  const double edge = std::max(w, h);
  const double m = max_edge;
  if (keep && m >= edge) return {std::max(width, 1), std::max(height, 1)};
  // 1920 x 1080 at 960 becomes 960 x 540.
  return {static_cast<std::int32_t>(std::max(std::round(w * m / edge), 1.0)),
          static_cast<std::int32_t>(std::max(std::round(m / edge * h), 1.0))};
}

}  // namespace halvo
