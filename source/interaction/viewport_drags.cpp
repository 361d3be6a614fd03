#include "interaction/viewport_drags.h"

#include <algorithm>

#include "host/clock.h"
#include "interaction/drag_steps.h"
#include "projector/handles/drag_start.h"
#include "projector/handles/handle_drag_steps.h"
#include "rules/projector/parameters.h"

namespace halvo {
namespace {

// What the function changes in the projector is one step to undo; when it answers false, it is undone.
template <class Change>
bool InOneUndoStep(host::Document& document, host::Object& projector, Change&& change) {
  document.StartUndo();
  document.AddUndo(host::UndoType::kWholeObject, projector);
  const bool keep = change();
  projector.Send(host::message::kInteractionEnded);
  document.EndUndo();
  if (!keep) document.Undo();
  host::PostChangeEvent();
  return keep;
}

}  // namespace

bool LensShiftDrag(host::Document& document, host::View& view, const host::InputEvent& press,
                   host::Object& projector) {
  // Rebuilding the projector can take longer than a frame. Then only its card follows the mouse at once.
  constexpr double kSmooth = 100;
  constexpr double kLongestWait = 400;
  double last_build = 0, build_time = 0;

  ProjectorState& state = *StateOf(projector);
  return InOneUndoStep(document, projector, [&] {
    TakeHandle(state, projector, view, placement_handle::kLensShift, press.x, press.y);
    host::MouseDrag drag(press);
    const bool moved = ForEachMove(drag, [&] {
      DragShift(state, projector, drag.x, drag.y);
      const double now = host::Milliseconds();
      const bool builds = build_time <= kSmooth || now - last_build >= std::max(4 * build_time, kLongestWait);
      if (builds) projector.MarkChanged(host::change::kData);
      RedrawWhileDragging();
      if (!builds) return;
      last_build = now;
      build_time = host::Milliseconds() - now;
    });
    return moved && !drag.escaped;
  });
}

void ResetLensShift(host::Document& document, host::Object& projector) {
  InOneUndoStep(document, projector, [&] {
    projector.Data().Set(param::kShiftH, 0.0);
    projector.Data().Set(param::kShiftV, 0.0);
    return true;
  });
}

void ProjectorMoveDrag(host::Document& document, host::View& view, const host::InputEvent& press,
                       host::Object& projector) {
  ProjectorState& state = *StateOf(projector);
  const bool ctrl = (press.qualifiers & host::kCtrl) != 0;
  const bool holds_target =
      state.placement.handle == placement_handle::kTarget && state.placement.held_rig_origin;
  const int handle = holds_target ? placement_handle::kTarget : placement_handle::kProjector;
  bool deselects = false;
  InOneUndoStep(document, projector, [&] {
    TakeHandle(state, projector, view, handle, press.x, press.y);
    state.drag->leaves_copy = ctrl;
    host::MouseDrag drag(press);
    const bool moved = ForEachMove(drag, [&] {
      DragHandle(state, projector, handle, drag.x, drag.y, drag.qualifiers);
      RedrawWhileDragging();
    });
    deselects = ctrl && !moved && !drag.escaped;
    return moved && !drag.escaped;
  });
  if (!deselects) return;
  document.StartUndo();
  document.AddUndo(host::UndoType::kSelectionBits, projector);
  projector.SetBits(host::bit::kSelected, false);
  document.EndUndo();
}

}  // namespace halvo
