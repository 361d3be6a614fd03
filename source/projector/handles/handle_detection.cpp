/*
 * Finds the handle under the mouse and, on a click, starts its drag. The throw-ratio scale is
 * asked first, then the lens shift card, the handles in the view, and last the projector's body.
 * With Ctrl the card and the view handles are passed over, so a click on them reaches the body
 * behind. Without a click nothing in the projector changes.
 */
#include "projector/handles/handle_detection.h"

#include <algorithm>
#include <limits>

#include "host/clock.h"
#include "host/document.h"
#include "host/plugin.h"
#include "projector/handles/drag_start.h"
#include "projector/handles/scale_drag.h"
#include "projector/view/shift_card.h"
#include "projector/view/view_handles.h"
#include "rules/projector/parameters.h"

namespace halvo {
namespace {

constexpr int kNone = -1;

// Projects the eight corners of the bounding box and tests the upright rectangle around them. That
// rectangle is larger than the outline of a turned body, so a near miss can count as a hit.
bool CoversPoint(const host::Object& body, const host::View& view, double x, double y) {
  const host::BoundingBox box = body.Bounds();
  // A box without size, as of an empty object, can't be hit.
  if (box.half_size.SquaredLength() < 1e-12) return false;
  constexpr double kFar = std::numeric_limits<double>::infinity();
  // Starts inside out. If all corners are behind the eye it stays that way, and no point lies in
  // it.
  PixelRect covered{kFar, kFar, -kFar, -kFar};
  const host::Matrix matrix = body.Global();
  for (int corner = 0; corner < 8; ++corner) {
    const host::Vector& half = box.half_size;
    // The three bits of the number choose the signs: corner 5, binary 101, is +x, -y, +z.
    const host::Vector way{corner & 1 ? half.x : -half.x, corner & 2 ? half.y : -half.y,
                           corner & 4 ? half.z : -half.z};
    const host::Vector seen = view.WorldToScreen(matrix * (box.centre + way));
    if (!(seen.z > 0)) continue;  // behind the eye
    covered = {std::min(covered.left, seen.x), std::min(covered.top, seen.y), std::max(covered.right, seen.x),
               std::max(covered.bottom, seen.y)};
  }
  return x >= covered.left && x <= covered.right && y >= covered.top && y <= covered.bottom;
}

// Walks the siblings and goes down into their children. A part with "Body" in its name is tested
// by its own box and its children are not visited, so the names given in the rig decide what can
// be taken.
bool HitBodyBelow(const host::Object* first, const host::View& view, double x, double y) {
  for (const host::Object* part = first; part; part = part->Next()) {
    const bool is_body = part->Name().find("Body") != std::string::npos;
    if (is_body ? CoversPoint(*part, view, x, y) : HitBodyBelow(part->FirstChild(), view, x, y)) return true;
  }
  return false;
}

int HandleOnCard(ConstProjector projector, const host::View& view, double x, double y) {
  const bool has_card =
      projector->Data().GetBool(param::kShowCard) && &projector->GetDocument()->ActiveView() == &view;
  // The card belongs to the active view; in another view its place on the screen would mean
  // nothing.
  if (!has_card) return kNone;
  const ShiftCard card(projector, view);
  if (card.IsOnImage(x, y)) return placement_handle::kLensShift;
  return card.HasButtons() ? card.Row().HandleAt(x, y).value_or(kNone) : kNone;
}

int HandleAt(ConstProjector projector, const host::View& view, double x, double y) {
  // A projector that isn't drawn shows no card or handles, but its body is still tested below.
  if (IsDrawn(*projector)) {
    if (const int on_card = HandleOnCard(projector, view, x, y); on_card != kNone) return on_card;
    for (const HandleInView& handle : LayoutViewHandles(HandlePoints(projector), *projector, view)) {
      if (handle.IsAt(x, y)) return handle.id;
    }
  }
  return HitProjectorBody(*projector, view, x, y) ? placement_handle::kProjector : kNone;
}

// Two clicks on the banking handle make the picture level. True for the second one.
bool LevelsPicture(Projector projector) {
  constexpr double kDoubleClickMs = 400;
  constexpr double kNever = -1e9;
  const double now = host::Milliseconds();
  // The exchange notes this click even when it is the first. Clicks at 1000 and 1300 ms are 300
  // apart and level the picture.
  if (now - std::exchange(projector.state.last_banking_click, now) >= kDoubleClickMs) return false;
  // Forgets the pair, so a third click at 1500 ms counts as a first one again.
  projector.state.last_banking_click = kNever;
  projector->Data().Set(param::kBanking, 0.0);
  projector->MarkChanged(host::change::kData);
  return true;
}

}  // namespace

bool HitProjectorBody(const host::Object& projector, const host::View& view, double x, double y) {
  return HitBodyBelow(projector.Cache(), view, x, y);
}

int DetectProjectorHandle(Projector projector, host::View& view, int x, int y, int qualifiers) {
  // The card test asks the document for its active view, so an object outside a document has to
  // stop here.
  if (!projector->GetDocument()) return kNone;
  const bool clicks = (qualifiers & host::kClickQualifier) != 0;
  const bool ctrl = (qualifiers & host::kCtrl) != 0;
  if (const auto handle = ScaleHandleAt(projector, view, x, y, ctrl)) {
    if (clicks) TakeScale(projector, view, *handle, x, y);
    return *handle;
  }

  int handle = kNone;
  if (!ctrl) {
    handle = HandleAt(projector, view, x, y);
  } else if (HitProjectorBody(*projector, view, x, y)) {
    handle = placement_handle::kProjector;
  }
  if (!clicks || handle == kNone) return handle;
  // The second click has done its work and starts no drag, which would turn the picture away from
  // level again.
  if (handle == placement_handle::kBanking && LevelsPicture(projector)) return handle;
  TakeHandle(projector, view, handle, x, y);
  // TakeHandle has just made the drag, so it can be written to. The copy itself waits until the
  // projector really moves.
  projector.state.drag->leaves_copy = ctrl;
  return handle;
}

}  // namespace halvo
