/*
 * Decides which handles of a projector show in a view and where on the screen. LayoutViewHandles
 * places them one by one, near the middle for someone looking through the projector and otherwise
 * by their points in the scene; SpreadIcons then moves apart those that cover each other. Screen
 * places have y downwards and the spreading has it upwards, so y is flipped on the way in and
 * again on the way out.
 */
#include "projector/view/view_handles.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "projector/view/icon_spread.h"
#include "scene/manager_state.h"
#include "scene/rig_search.h"
#include "shell/projector_prefs.h"

namespace halvo {
namespace {

// Who looks through the projector sees its picture all around, and the handles near the middle.
std::optional<HandleInView> PlaceThroughProjector(int id, const host::View& view) {
  const host::View::Frame& frame = view.frame;
  const Point2 middle{(frame.left + frame.right) / 2.0, (frame.top + frame.bottom) / 2.0};
  switch (id) {
    case placement_handle::kScreenPoint:
      return HandleInView{id, middle, 0, 14};
    case placement_handle::kScreenWidth:
      return HandleInView{id, middle - Point2{0, 110}, 0, 22};
    default:
      return std::nullopt;  // behind the viewer, or on the way to the picture
  }
}

std::optional<HandleInView> PlaceInScene(int id, const HandlePoints& points, const host::Matrix& projector,
                                         const host::View& view) {
  const host::Handle handle = points.Of(id);
  if (handle.kind == host::Handle::kInvalid) return std::nullopt;
  const host::Vector seen = view.WorldToScreen(projector * handle.position);
  // Written as a negation, the test also drops a depth that isn't a number.
  if (!(seen.z > 0)) return std::nullopt;
  HandleInView placed{id, {seen.x, seen.y}, 0, 10};
  if (const auto ring = id == placement_handle::kBanking ? points.Ring() : std::nullopt) {
    // A second point, 10 units along the ring's right, shows which way that direction runs on the
    // screen. Under 2 pixels it is too short to give a steady angle, and the turn stays 0.
    const host::Vector way = view.WorldToScreen(projector * (handle.position + ring->right * 10)) - seen;
    if (std::hypot(way.x, way.y) >= 2) placed.turn = std::atan2(way.y, way.x);
  }
  return placed;
}

// Across the line from the middle of the beam to the screen point, upwards.
Point2 WayAside(const HandleInView* screen_point, const HandleInView* halfway) {
  if (!screen_point || !halfway) return {0, 1};
  // A screen point 200 pixels left of the halfway handle gives the line (-200, 0) and across (0,
  // -1), which is then turned round to (0, 1).
  const Point2 line{screen_point->place.x - halfway->place.x, halfway->place.y - screen_point->place.y};
  const double length = std::sqrt(SquaredLength(line));
  if (length <= 1) return {0, 1};
  const Point2 across = Point2{-line.y, line.x} * (1 / length);
  // Beside a vertical line neither side is up, so the right one is taken.
  const bool points_down = std::abs(across.y) > 1e-6 ? across.y < 0 : across.x < 0;
  return points_down ? across * -1 : across;
}

void SpreadIcons(std::vector<HandleInView>& handles) {
  // A ranking: the screen point stays put and the halfway handle gives way to the others. The
  // projector's own handle isn't listed, so it neither moves nor takes up room.
  constexpr std::array kOrder{placement_handle::kScreenPoint, placement_handle::kBanking,
                              placement_handle::kScreenWidth, placement_handle::kHalfway};
  // These point into the vector, which mustn't grow or shrink until the places are written back.
  std::array<HandleInView*, kOrder.size()> slots{};
  for (HandleInView& handle : handles) {
    const auto slot = std::ranges::find(kOrder, handle.id);
    if (slot != kOrder.end()) slots[slot - kOrder.begin()] = &handle;
  }
  const auto [screen_point, banking, width, halfway] = slots;
  Point2 aside = WayAside(screen_point, halfway);
  if (screen_point && banking) {
    const Point2 way{banking->place.x - screen_point->place.x, screen_point->place.y - banking->place.y};
    // If the banking handle already lies towards aside, the sides are swapped: it is then sent on
    // along its own side and the width handle to the other.
    if (Dot(way, aside) > 0.5) aside = aside * -1;
  }
  // In the order of kOrder. The first entry has no effect, since a screen point leads the list and
  // isn't moved.
  const std::array<Point2, kOrder.size()> preferred{Point2{}, aside * -1, aside, Point2{-1, 0}};

  std::vector<SpreadIcon> icons;
  for (std::size_t i = 0; i < slots.size(); ++i) {
    if (slots[i]) icons.push_back({{slots[i]->place.x, -slots[i]->place.y}, preferred[i]});
  }
  const double size = PrefHandleIconSize();
  SpreadHandleIcons(icons, size + 14);
  // Empty slots have no icon, so the iterator moves on with the filled ones.
  auto icon = icons.begin();
  for (HandleInView* handle : slots) {
    if (!handle) continue;
    const Point2 place{icon->place.x, -icon->place.y};
    ++icon;
    // A move of up to half a pixel is ignored, and the handle keeps its place and reach.
    if (SquaredLength(place - handle->place) <= 0.25) continue;
    handle->place = place;
    // A moved handle is taken by its icon: with size 24 the reach is 12 + 4 = 16 pixels.
    handle->reach = size / 2 + 4;
  }
}

}  // namespace

bool IsDrawn(const host::Object& projector) {
  const bool wanted =
      projector.HasBits(host::bit::kSelected) || projector.Data().GetBool(param::kDrawUnselected);
  return wanted && ProjectorActive(projector);
}

bool LooksThrough(const host::View& view, const host::Object& projector) {
  const host::Object* camera = view.SceneCamera();
  // The view's camera is tested first, or a view without one would match a projector without one,
  // null against null.
  return camera && (camera == &projector || camera == FindProjectorCamera(projector.Cache()));
}

bool HandleInView::IsAt(double x, double y) const {
  // A square around the place, edges included.
  return std::abs(x - place.x) <= reach && std::abs(y - place.y) <= reach;
}

std::vector<HandleInView> LayoutViewHandles(const HandlePoints& points, const host::Object& projector,
                                            const host::View& view) {
  const bool through = LooksThrough(view, projector);
  const bool shows_picture_handles = projector.Data().GetBool(param::kShowHandles);
  const host::Matrix matrix = projector.Global();
  std::vector<HandleInView> handles;
  for (const int id :
       {placement_handle::kProjector, placement_handle::kScreenPoint, placement_handle::kScreenWidth,
        placement_handle::kBanking, placement_handle::kHalfway}) {
    const bool of_picture = id == placement_handle::kScreenPoint || id == placement_handle::kScreenWidth;
    if (of_picture && !shows_picture_handles) continue;
    // The banking ring is in the picture.
    const bool near_middle = through && id != placement_handle::kBanking;
    const auto placed =
        near_middle ? PlaceThroughProjector(id, view) : PlaceInScene(id, points, matrix, view);
    if (placed) handles.push_back(*placed);
  }
  // Waits until the handles are placed, as the spread measures them against each other.
  SpreadIcons(handles);
  return handles;
}

}  // namespace halvo
