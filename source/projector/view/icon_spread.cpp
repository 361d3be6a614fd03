/*
 * Moves icons that lie too close to earlier ones, in the order of the span. The first stays, and
 * each later one is measured against those before it at their final places. One without room goes
 * to a spot around its nearest neighbour, so the order is a ranking.
 */
#include "projector/view/icon_spread.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace halvo {
namespace {

// Candidates lie one spacing from the nearest icon; without this slack, rounding could refuse
// them.
constexpr double kTolerance = 0.001;

Point2 Turned(const Point2& v, double angle) {
  const double c = std::cos(angle), s = std::sin(angle);
  return {c * v.x - s * v.y, s * v.x + c * v.y};
}

// The way from a placed icon on which another one looks for room.
Point2 WayFrom(const SpreadIcon& placed, const SpreadIcon& icon, double spacing) {
  const Point2 between = icon.place - placed.place;
  const bool covers = std::sqrt(SquaredLength(between)) < 0.3 * spacing;
  const Point2 way = covers ? icon.preferred : between;
  const double length = std::sqrt(SquaredLength(way));
  return length < kTolerance ? Point2{0, 1} : way * (1 / length);
}

}  // namespace

void SpreadHandleIcons(std::span<SpreadIcon> icons, double spacing) {
  constexpr double kEighth = std::numbers::pi / 4;
  for (std::size_t i = 1; i < icons.size(); ++i) {
    const std::span<const SpreadIcon> placed = icons.first(i);
    const auto distance_to = [&](const Point2& place) {
      return [place](const SpreadIcon& other) { return std::sqrt(SquaredLength(other.place - place)); };
    };
    const auto has_room = [&](const Point2& place) {
      return std::ranges::none_of(
          placed, [&](double d) { return d < spacing - kTolerance; }, distance_to(place));
    };
    if (has_room(icons[i].place)) continue;

    const SpreadIcon& nearest = *std::ranges::min_element(placed, {}, distance_to(icons[i].place));
    const Point2 way = WayFrom(nearest, icons[i], spacing);
    const auto find_room = [&] {
      Point2 place;
      for (const double step : {1, 2, 3}) {
        // Eighths of a turn from the way: straight on, then 45 degrees to either side, up to 180.
        // With spacing 40 the rings lie at 40, 80 and 120 pixels.
        for (const double eighths : {0, 1, -1, 2, -2, 3, -3, 4}) {
          place = nearest.place + Turned(way, eighths * kEighth) * (step * spacing);
          if (has_room(place)) return place;
        }
      }
      // When no try has room, the last one stands: three spacings away, opposite the way.
      return place;
    };
    icons[i].place = find_room();
  }
}

}  // namespace halvo
