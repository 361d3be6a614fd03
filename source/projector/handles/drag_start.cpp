/*
 * Opens and closes a drag. TakeHandle first turns the placement to the handle where that handle
 * moves the axis, then notes the mouse, the projector's standing and the scale of a pixel in
 * state.drag. The drag steps read that note until ReleaseHandle clears it and stores the
 * placement.
 */
#include "projector/handles/drag_start.h"

#include <algorithm>
#include <cmath>

#include "engine/geometry/units.h"
#include "engine/lens/optics_edits.h"
#include "projector/state/follow.h"
#include "projector/state/lens_shift_drag.h"
#include "projector/view/shift_card.h"
#include "rules/projector/parameters.h"
#include "scene/placement.h"

namespace halvo {
namespace {

HandleDrag StartOfDrag(ConstProjector projector, const host::View& view, int handle, double x, double y) {
  HandleDrag drag{.handle = handle, .x = x, .y = y, .start = StandingOf(projector)};
  const host::Container& data = projector->Data();
  drag.banking = data.GetReal(param::kBanking);
  drag.distance = ThrowDistanceForWidth(data.GetReal(param::kScreenWidth), data.GetReal(param::kThrowRatio),
                                        kCentimetres);
  // Parallel to the screen, as deep as the projector's axis is.
  const host::Vector seen = view.WorldToScreen(projector->Global().off);
  // The depth is made positive and kept off zero, so a projector behind or level with the eye
  // still gives a usable plane.
  const double depth = std::max(std::abs(seen.z), 0.001);
  const host::Vector here = view.ScreenToWorld({x, y, depth});
  // The way in the world for one pixel is measured once, at this depth. A drag of 100 pixels to
  // the right is then 100 times this vector, however the perspective changes while the projector
  // moves.
  drag.per_pixel_right = view.ScreenToWorld({x + 1, y, depth}) - here;
  drag.per_pixel_down = view.ScreenToWorld({x, y + 1, depth}) - here;
  if (handle == placement_handle::kLensShift) {
    drag.shift = {data.GetReal(param::kShiftH), data.GetReal(param::kShiftV)};
    // A lens with little room is shifted in smaller steps.
    if (const auto diagram = ShiftCard(projector, view).Diagram()) {
      // A gain below 1 raises the pixels needed: with a scale of 200 and a gain of 0.5, a full
      // unit of shift takes 400 pixels. Without a diagram the drag keeps its default.
      drag.pixels_per_shift = diagram->scale / ShiftDragGain(ShiftReachOf(projector), diagram->scale);
    }
  }
  return drag;
}

// It only changes the image, or how the scale is shown: the projector stays held as it was.
bool LeavesAxis(int handle) {
  return handle != placement_handle::kProjector && handle != placement_handle::kBodyBack &&
         handle != placement_handle::kScreenPoint && handle != placement_handle::kHalfway;
}

}  // namespace

void TakeAxis(Projector projector, int handle) {
  const bool free = projector->Data().GetBool(param::kFreeFromTarget);
  if (free && !LeavesAxis(handle)) handle = placement_handle::kProjector;
  const ResolvedModel model = projector.Model();
  SolvePlacement(projector.state.placement, *projector, model.spec.get(), handle);
  projector->MarkChanged(host::change::kData);
}

void TakeHandle(Projector projector, const host::View& view, int handle, double x, double y) {
  PlacementState& placement = projector.state.placement;
  const int held_by = placement.handle;
  // The placement notes the width that a drag starts from.
  if (!LeavesAxis(handle) || handle == placement_handle::kScreenWidth) TakeAxis(projector, handle);
  // The width handle goes through TakeAxis just for the note of its starting width, so the handle
  // that the projector was held by is put back.
  if (LeavesAxis(handle)) placement.handle = held_by;
  // Comes last, because taking the axis can change the standing that the steps start from.
  projector.state.drag = StartOfDrag(projector, view, handle, x, y);
}

void ReleaseHandle(Projector projector) {
  projector.state.drag.reset();
  projector.state.rig.screen_follows = false;
  // A projector that was not built yet has no placement worth storing.
  if (projector.state.rig.built) StorePlacementState(projector.state.placement, *projector);
  projector->MarkChanged(host::change::kData);
}

}  // namespace halvo
