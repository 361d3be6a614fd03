// The cards of the viewport: one for each projector, in a grid that grows from a corner of the view. Pixels.
#pragma once

#include <array>
#include <optional>

#include "engine/beam/placement.h"
#include "engine/geometry/pixel_rect.h"
#include "engine/geometry/point2.h"
#include "host/viewport.h"
#include "shell/projector_prefs.h"

namespace halvo {

struct HudCardGrid {
  HudFreeRange room;  // of the first card's corner
  Point2 origin;
  double card_width = 0;
  double card_height = 0;
  bool from_right = false;
  bool from_bottom = false;
  int count = 1;
  int columns = 1;
  double size = 76;  // of the diagram for a picture as wide as the lens's reach
  Point2 step;
  double half_width = 0;
  double header = 0;  // above the diagram: name and buttons

  // Of the diagram.
  Point2 Centre(int card) const;
  bool IsOnCard(double x, double y) const;
};
HudCardGrid LayoutHudCards(const host::View::Frame& frame, int count, const HudPlacement& placement);

// Name and buttons above a diagram.
struct HudButtonRow {
  double size = 0;  // of a button
  double gap = 0;
  Point2 first;
  PixelRect band;
  PixelRect frame;  // around all of the card

  static constexpr std::array<int, 5> kHandles{placement_handle::kProjector, placement_handle::kHalfway,
                                               placement_handle::kScreenPoint, placement_handle::kScreenWidth,
                                               placement_handle::kBanking};
  Point2 Button(int slot) const { return {first.x + slot * (size + gap), first.y}; }
  // The handle that a button stands for.
  std::optional<int> HandleAt(double x, double y) const;
};
HudButtonRow LayoutHudButtonRow(bool buttons_shown, const Point2& centre, double radius);

}  // namespace halvo
