/*
 * Draws a projector's handles: icons flat on the screen in pixels, and the banking ring in the
 * projector's own space. DrawHandles and DrawBankingRing choose the space themselves and leave the
 * view in it. DrawPicture and FillOnScreen don't, so the view must be drawing on the screen before
 * they are called.
 */
#include "projector/view/handle_drawing.h"

#include <array>
#include <cmath>
#include <numbers>

#include "drawing/handle_icons.h"
#include "projector/view/view_handles.h"
#include "shell/projector_prefs.h"

namespace halvo {
namespace {

// Clockwise from the top left, with y downwards. The same order serves for places and for picture
// coordinates, which is what pairs each corner with its part of the picture.
std::array<host::Vector, 4> CornersOf(const PixelRect& r) {
  return {host::Vector(r.left, r.top, 0), host::Vector(r.right, r.top, 0), host::Vector(r.right, r.bottom, 0),
          host::Vector(r.left, r.bottom, 0)};
}

void DrawHandleIcon(const HandleInView& handle, host::View& view) {
  const auto icon = HandleIcon(handle.id);
  if (!icon) return;
  const double half = PrefHandleIconSize() / 2;
  // Turns an offset from the icon's middle with the handle: at a quarter turn (half, 0) becomes
  // (0, half).
  const auto around = [&](double x, double y) {
    const double c = std::cos(handle.turn), s = std::sin(handle.turn);
    return host::Vector(handle.place.x + c * x - s * y, handle.place.y + s * x + c * y, 0);
  };

  // The disc reaches 4 pixels beyond half the icon's size: an icon of 32 gets a radius of 20.
  std::array<host::Vector, 20> disc;
  for (std::size_t i = 0; i < disc.size(); ++i) {
    const double angle = 2 * std::numbers::pi * static_cast<double>(i) / disc.size();
    disc[i] = around((half + 4) * std::cos(angle), (half + 4) * std::sin(angle));
  }
  constexpr std::array kDark{host::Vector(0.05, 0.05, 0.07)};
  view.SetTransparency(-5);
  view.Polygon(disc, kDark);
  // Set back before the icon, which would otherwise be drawn with the disc's transparency.
  view.SetTransparency(0);
  const std::array corners{around(-half, -half), around(half, -half), around(half, half),
                           around(-half, half)};
  view.Polygon(corners, CornersOf({0, 0, 1, 1}), icon);
}

}  // namespace

std::shared_ptr<const host::Bitmap> HandleIcon(int handle) {
  switch (handle) {
    case placement_handle::kScreenWidth:
      return ProjectorUiIcon(handle_icon::kScreenWidth);
    case placement_handle::kScreenPoint:
      return ProjectorUiIcon(handle_icon::kScreenPoint);
    case placement_handle::kBanking:
      return ProjectorUiIcon(handle_icon::kBanking);
    case placement_handle::kProjector:
      return ProjectorUiIcon(handle_icon::kProjector);
    case placement_handle::kHalfway:
      return ProjectorUiIcon(handle_icon::kHalfway);
    default:
      return nullptr;
  }
}

void DrawPicture(host::View& view, const PixelRect& place, std::shared_ptr<const host::Bitmap> picture,
                 const Point2& extent, const host::Vector& tint) {
  if (picture) {
    // The extent sets the far corner in picture coordinates: {0.5, 1} stretches the left half of
    // the picture over the whole place.
    view.Polygon(CornersOf(place), CornersOf({0, 0, extent.x, extent.y}), std::move(picture), tint);
  }
}

void FillOnScreen(host::View& view, const PixelRect& place) {
  view.Polygon(CornersOf(place));
}

void DrawBankingRing(const HandlePoints& points, const host::Object& projector, host::View& view,
                     bool highlighted) {
  constexpr int kSides = 48;
  const auto ring = points.Ring();
  if (!ring) return;
  // A step is 7.5 degrees, starting at the picture's right. Step 12 is at the top, where the knob
  // sits, and step 48 meets step 0, which closes the ring.
  const auto at = [&](int k) {
    const double angle = 2 * std::numbers::pi * k / kSides;
    return ring->centre + (ring->right * std::cos(angle) + ring->up * std::sin(angle)) * ring->radius;
  };
  // The ring's points are in the projector's axes, so its global matrix has to be set before any
  // line is drawn.
  view.DrawInSpace(projector.Global());
  if (highlighted) {
    view.SetPen(host::View::kHighlightColour);
  } else {
    view.SetPen(host::Vector(0.2, 0.7, 1));
  }
  for (int k = 0; k < kSides; ++k) view.Line(at(k), at(k + 1));

  // The line to the handle shows through whatever stands before it.
  view.SetDepthTest(false);
  view.DrawInSpace(projector.Global(), -1000);
  view.Line(ring->centre, ring->Knob());
  // Switched on again so that only this one line ignores depth.
  view.SetDepthTest(true);
}

void DrawHandles(const HandlePoints& points, const host::Object& projector, host::View& view) {
  view.DrawOnScreen();
  for (const HandleInView& handle : LayoutViewHandles(points, projector, view)) {
    if (handle.HasIcon()) DrawHandleIcon(handle, view);
  }
}

}  // namespace halvo
