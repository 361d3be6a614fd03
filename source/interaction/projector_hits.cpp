/*
 * Tells what lies under a pixel by trying the handle detection, the card layout and the host's
 * picking. The diagram and card tests start from the projectors that CollectHudProjectors returns,
 * PickProjectorAt from the host's first hit. An empty result means that the caller may look
 * further.
 */
#include "interaction/projector_hits.h"

#include <cmath>

#include "projector/handles/handle_detection.h"
#include "projector/view/shift_card.h"

namespace halvo {

host::Object* FindLensShiftDiagramAt(const host::Document& document, host::View& view, int x, int y) {
  for (host::Object* object : CollectHudProjectors(document)) {
    const auto projector = AsProjector(*object);
    if (projector && DetectProjectorHandle(*projector, view, x, y, 0) == placement_handle::kLensShift) {
      return object;
    }
  }
  return nullptr;
}

std::optional<PanelPart> HudHitTest(const host::Document& document, const host::View& view, int x, int y) {
  constexpr double kGripReach = 6;
  const auto projectors = CollectHudProjectors(document);
  if (projectors.empty() || &document.ActiveView() != &view) return std::nullopt;
  if (const auto first = AsProjector(*projectors.front())) {
    // The square is centred 4 pixels up and left of Grip(), so with a reach of 6 it covers 10
    // pixels before that point to 2 beyond it. It is tested before the face, so the grip wins
    // where both overlap.
    const Point2 grip = ShiftCard(*first, view).Grip() - Point2{4, 4};
    if (std::abs(x - grip.x) <= kGripReach && std::abs(y - grip.y) <= kGripReach) return PanelPart::kGrip;
  }
  if (LayoutHudCards(view, projectors.size()).IsOnCard(x, y)) return PanelPart::kFace;
  return std::nullopt;
}

std::optional<PanelPlace> LayoutSingleHudCard(const host::View& view, const HudPlacement& placement) {
  const HudCardGrid grid = LayoutHudCards(view.frame, 1, placement);
  return PanelPlace{grid.origin, grid.room};
}

host::Object* PickProjectorAt(const host::View& view, int x, int y) {
  constexpr double kNear = 150;
  const auto hits = view.Pick(x, y);
  if (hits.empty() || !StateOf(*hits.front())) return nullptr;
  host::Object* projector = hits.front();
  if (HitProjectorBody(*projector, view, x, y)) return projector;
  // A pointer 90 pixels beside and 120 below the origin is 150 away and still counts.
  const host::Vector place = view.WorldToScreen(projector->Global().off);
  return place.z > 0 && std::hypot(x - place.x, y - place.y) <= kNear ? projector : nullptr;
}

}  // namespace halvo
