/*
 * Turns the mouse's way since the click into changes of the projector. Moves, widths, banking and
 * shift are worked out from the values noted at the start and not from the last step, so rounding
 * and snapping don't add up. DragHandle picks the step for the handle and marks the projector as
 * changed; edits of width and distance also let the optics settle.
 */
#include "projector/handles/handle_drag_steps.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include "host/document.h"
#include "projector/handles/scale_drag.h"
#include "projector/slides/slide_update.h"
#include "projector/state/axis_move.h"
#include "projector/state/follow.h"
#include "projector/state/lens_shift_drag.h"
#include "projector/state/projector_update.h"
#include "rules/projector/projector_edits.h"
#include "scene/placement.h"

namespace halvo {
namespace {

void LeaveCopy(host::Object& projector) {
  host::Document* document = projector.GetDocument();
  auto copy = host::CopyOf(projector);
  if (!document || !copy) return;
  // The dragged projector stays the selected one.
  copy->SetBits(host::bit::kSelected, false);
  host::Object* left = document->InsertObject(std::move(copy), projector.Parent(), &projector);
  // The undo step needs the object as it sits in the document, so it follows the insertion.
  document->AddUndo(host::UndoType::kNewObject, *left);
  RecordNewSlide(*left);
}

void MoveAxis(Projector projector, const host::Vector& way, int qualifiers) {
  HandleDrag& drag = *projector.state.drag;
  const host::Vector place = drag.start.Place().off + way;
  // The copy is made before the projector is moved, and so stands at the old place. The test of
  // the way comes first: a click without movement leaves the flag set, and the first real movement
  // clears it, so one drag leaves one copy.
  if (way.SquaredLength() > 1e-12 && std::exchange(drag.leaves_copy, false)) LeaveCopy(*projector);
  const bool takes_projector = projector.state.placement.handle == placement_handle::kProjector;
  // Read anew at each step, so Shift can be pressed or let go during the drag.
  projector.state.rig.screen_follows = takes_projector && (qualifiers & host::kShift) != 0;

  projector->SetGlobalPosition(place);
  // A lens that was taken on the way has moved the machine, and would be the wrong one further on.
  RestoreStanding(projector, drag.start);
  // The axis follows from the new position and the restored standing, so both have to be set
  // before.
  FollowAxis(projector, takes_projector);
  StorePlacementState(projector.state.placement, *projector);
}

void DragScreenWidth(Projector projector, double pixels, int qualifiers) {
  const PlacementState& start = projector.state.placement;
  const double step = qualifiers & host::kShift ? 0.1 : 1;
  // A way of 400 pixels doubles the starting width: from 200, a drag of 40 pixels gives 220. The
  // floor of 0.01 lets a width of zero grow again.
  double width = start.start_width + pixels * std::max(start.start_width, 0.01) / 400;
  // The step is also the least width, so the image can't shrink to nothing or turn over.
  width = std::max(step, std::round(width / step) * step);
  const ResolvedModel model = projector.Model();
  const ProjectorParameters p = ReadParameters(projector->Data());
  if (start.start_throw_distance > 0.001) {
    // Snapping comes after rounding, so a width that fits a lens need not be a multiple of the
    // step.
    width = std::max(step, SnapScreenWidthToLens(p, model.Sources(), width, start.start_throw_distance));
  }
  // Most mouse movements end on the same rounded width; those skip the solving.
  if (std::abs(width - p.screen_width) <= 1e-6) return;
  SetScreenWidthInScene(projector, width);
  SettleOptics(projector);
}

void DragBanking(const HandleDrag& start, host::Object& projector, double pixels, int qualifiers) {
  constexpr double kPerPixel = std::numbers::pi / 300;
  constexpr double kEighth = std::numbers::pi / 4;
  // 300 pixels are half a turn, so 80 pixels are 48 degrees, which Shift rounds to 45.
  double angle = start.banking + pixels * kPerPixel;
  if (qualifiers & host::kShift) angle = std::round(angle / kEighth) * kEighth;
  // Brings the angle into the half turn either side of zero: 200 degrees are stored as -160.
  projector.Data().Set(param::kBanking, std::remainder(angle, 2 * std::numbers::pi));
}

}  // namespace

void DragShift(Projector projector, double x, double y) {
  if (!projector.state.drag) return;
  const HandleDrag& drag = *projector.state.drag;
  // Pixels count downwards and the shift upwards, hence the turned y. At 200 pixels per unit, 20
  // pixels up add 0.1 to the vertical shift.
  const Point2 way = Point2{x - drag.x, drag.y - y} * (1 / drag.pixels_per_shift);
  DragLensShift(projector, drag.shift, drag.shift + way);
}

void DragHandle(Projector projector, int handle, double x, double y, int qualifiers) {
  if (!projector.state.drag) return;
  const HandleDrag& drag = *projector.state.drag;
  const double right = x - drag.x, down = y - drag.y;
  const host::Vector way = drag.per_pixel_right * right + drag.per_pixel_down * down;
  switch (handle) {
    case placement_handle::kScreenPoint:
      if (projector->Data().GetBool(param::kFreeFromTarget)) {
        // Only the part of the way along the projector's axis counts; moving the mouse across it
        // leaves the distance alone.
        SetFreeDistance(projector, drag.distance + Dot(way, projector->Global().v3.Normalized()));
        break;
      }
      // With a target, the screen point moves the axis like the other two.
      [[fallthrough]];
    case placement_handle::kProjector:
    case placement_handle::kHalfway:
      MoveAxis(projector, way, qualifiers);
      break;
    case placement_handle::kScreenWidth:
      DragScreenWidth(projector, right, qualifiers);
      break;
    case placement_handle::kLensShift:
      DragShift(projector, x, y);
      break;
    case placement_handle::kBanking:
      DragBanking(drag, *projector, right, qualifiers);
      break;
    case placement_handle::kScale:
    case placement_handle::kScaleMove:
    case placement_handle::kScaleResize:
      DragScale(projector, handle, x, y);
      break;
    default:
      // An unknown handle leaves before the projector is marked as changed.
      return;
  }
  projector->MarkChanged(host::change::kData);
}

void SetFreeDistance(Projector projector, double distance) {
  // Written as a negation so that a distance that is not a number is refused as well.
  if (!(distance > 0.001)) return;
  ApplyRule(projector->Data(), [&](ProjectorParameters& p) { ApplyDistanceToOptics(p, distance); });
  SettleOptics(projector, UseLens::kForRatio, false);
  projector->MarkChanged(host::change::kData);
}

}  // namespace halvo
