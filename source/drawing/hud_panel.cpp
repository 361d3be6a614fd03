/*
 * Draws the dark background and the resize corner of viewport panels. DrawResizeGrip doesn't
 * switch the view to screen drawing itself, so that must have happened before, as DrawHudPanel
 * does.
 */
#include "drawing/hud_panel.h"

#include <algorithm>
#include <array>

#include "shell/projector_prefs.h"

namespace halvo {

void DrawHudPanel(host::View& view, double left, double top, double right, double bottom) {
  // Comes before the early return, so that the caller can go on drawing in pixels even without a
  // background.
  view.DrawOnScreen();
  const double opacity = FillOpacity();
  if (opacity <= 0) return;
  // An opacity of 0.6 gives -102; full opacity still gives -5.
  view.SetTransparency(-std::max(5, static_cast<int>((1 - opacity) * 255 + 0.5)));
  const std::array corners{host::Vector(left, top, 0), host::Vector(right, top, 0),
                           host::Vector(right, bottom, 0), host::Vector(left, bottom, 0)};
  constexpr std::array kDark{host::Vector(0.05, 0.05, 0.07)};
  view.Polygon(corners, kDark);
  view.SetTransparency(0);
}

void DrawResizeGrip(host::View& view, double right, double bottom) {
  view.SetPen(host::Vector(0.45, 0.45, 0.5));
  for (const double reach : {3, 6, 9}) {
    view.Line({right - reach, bottom - 1, 0}, {right - 1, bottom - reach, 0});
  }
}

}  // namespace halvo
