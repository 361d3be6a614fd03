/*
 * Moves or scales a HUD panel while the mouse drags it. Each step works out a placement from the
 * one at the press, stores it and redraws; escape stores the first one again.
 */
#include "interaction/panel_drag.h"

#include <algorithm>

#include "host/application.h"
#include "interaction/drag_steps.h"

namespace halvo {
namespace {

// The corner from which the panel grows stays where it is.
HudPlacement Resized(const HudPanel& panel, const host::View& view, const HudPlacement& start,
                     const PanelPlace& place, const Point2& way) {
  const HudFreeRange& room = place.room;
  // The mean of both ways as shares of the free room. In a room of 800 by 400, a way of 80 and 40
  // gives 0.1, so a scale of 1 becomes 1.1.
  const double growth =
      (way.x / (room.highest_x - room.lowest_x) + way.y / (room.highest_y - room.lowest_y)) / 2;
  HudPlacement resized = start;
  resized.scale = std::clamp((1 + growth) * start.scale, 0.25, 4.0);
  // The scale changes the free room, so the old corner needs new fractions. Without a layout the
  // old ones stay.
  if (const auto now = panel.layout(view, resized)) {
    resized.x = HudFractionX(now->room, place.origin.x);
    resized.y = HudFractionY(now->room, place.origin.y);
  }
  return resized;
}

}  // namespace

bool HudPlacementDrag(host::View& view, const host::InputEvent& press, PanelPart part,
                      const HudPanel& panel) {
  const HudPlacement start = panel.placement();
  const auto place = panel.layout(view, start);
  const bool movable =
      place && place->room.highest_x > place->room.lowest_x && place->room.highest_y > place->room.lowest_y;
  // Resized divides by the size of the room, so neither side may be zero.
  if (!movable) return false;

  host::MouseDrag drag(press);
  const bool moved = ForEachMove(drag, [&] {
    // Counted from the press and not from the last step, so that rounding can't add up.
    const Point2 way{drag.x - press.x + 0.0, drag.y - press.y + 0.0};
    HudPlacement now = start;
    if (part == PanelPart::kGrip) {
      now = Resized(panel, view, start, *place, way);
    } else {
      now.x = HudFractionX(place->room, place->origin.x + way.x);
      now.y = HudFractionY(place->room, place->origin.y + way.y);
    }
    panel.store(now);
    RedrawWhileDragging();
  });
  if (drag.escaped) panel.store(start);
  if (moved) host::RedrawViews();
  host::PostChangeEvent();
  return true;
}

}  // namespace halvo
