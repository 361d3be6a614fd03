/*
 * Runs the drags for panels and projectors, each in a loop that returns when the host's MouseDrag
 * ends. Panel drags write a placement through the panel's store function and redraw, and Escape
 * stores the first placement again. Changes to a projector go through InOneUndoStep, which undoes
 * them when the drag was escaped or never moved.
 */
#include "interaction/viewport_drags.h"

#include <algorithm>

#include "host/application.h"
#include "host/clock.h"
#include "projector/handles/drag_start.h"
#include "projector/handles/handle_drag_steps.h"
#include "rules/projector/parameters.h"

namespace halvo {
namespace {

// Runs a drag to its end, with a step wherever the mouse has moved. True when it has.
template <class Step>
bool ForEachMove(host::MouseDrag& drag, Step&& step) {
  bool moved = false;
  // x and y keep the position from before Next(), so steps where the mouse stood still are passed
  // over. The result is what tells a click from a drag.
  for (int x = drag.x, y = drag.y; drag.Next(); x = drag.x, y = drag.y) {
    if (drag.x == x && drag.y == y) continue;
    step();
    moved = true;
  }
  return moved;
}

void RedrawWhileDragging() {
  using namespace host::redraw_flag;
  host::RedrawViews(kActiveViewOnly | kNoThread | kNoAnimation);
}

// The corner from which the panel grows stays where it is.
HudPlacement Resized(const HudPanel& panel, const host::View& view, const HudPlacement& start,
                     const PanelPlace& place, const Point2& way) {
  const HudFreeRange& room = place.room;
  // The mean of the two ways, each as a share of the free room. With 100 of 500 pixels across and
  // 60 of 300 down, growth is 0.2 and a scale of 1 becomes 1.2. The caller has made sure that
  // neither width is zero.
  const double growth =
      (way.x / (room.highest_x - room.lowest_x) + way.y / (room.highest_y - room.lowest_y)) / 2;
  HudPlacement resized = start;
  resized.scale = std::clamp((1 + growth) * start.scale, 0.25, 4.0);
  // The free room depends on the scale, so the layout is asked again and the old origin is
  // expressed as fractions of the new room. Keeping the old fractions would let the corner wander.
  if (const auto now = panel.layout(view, resized)) {
    resized.x = HudFractionX(now->room, place.origin.x);
    resized.y = HudFractionY(now->room, place.origin.y);
  }
  return resized;
}

// What the function changes in the projector is one step to undo; when it answers false, it is undone.
template <class Change>
bool InOneUndoStep(host::Document& document, host::Object& projector, Change&& change) {
  document.StartUndo();
  // Recorded before the change, while the object still has the state to return to.
  document.AddUndo(host::UndoType::kWholeObject, projector);
  const bool keep = change();
  projector.Send(host::message::kInteractionEnded);
  document.EndUndo();
  // The step is closed first, so that Undo takes back this step and not the one before it.
  if (!keep) document.Undo();
  host::PostChangeEvent();
  return keep;
}

}  // namespace

bool HudPlacementDrag(host::View& view, const host::InputEvent& press, PanelPart part,
                      const HudPanel& panel) {
  const HudPlacement start = panel.placement();
  const auto place = panel.layout(view, start);
  const bool movable =
      place && place->room.highest_x > place->room.lowest_x && place->room.highest_y > place->room.lowest_y;
  if (!movable) return false;

  host::MouseDrag drag(press);
  const bool moved = ForEachMove(drag, [&] {
    // Measured from the press and applied to the start placement, so nothing adds up from move to
    // move. Adding 0.0 makes doubles of the integers, which the braces wouldn't convert.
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
  // A click without a move counts as taken too.
  return true;
}

bool LensShiftDrag(host::Document& document, host::View& view, const host::InputEvent& press,
                   host::Object& projector) {
  // Rebuilding the projector can take longer than a frame. Then only its card follows the mouse at once.
  constexpr double kSmooth = 100;
  constexpr double kLongestWait = 400;
  double last_build = 0, build_time = 0;

  // The object must be a projector, as value() throws otherwise.
  const Projector taken = AsProjector(projector).value();
  return InOneUndoStep(document, projector, [&] {
    TakeHandle(taken, view, placement_handle::kLensShift, press.x, press.y);
    host::MouseDrag drag(press);
    const bool moved = ForEachMove(drag, [&] {
      DragShift(taken, drag.x, drag.y);
      const double now = host::Milliseconds();
      // The first move builds, as build_time is still 0. After a build of 150 ms the next one
      // waits until 600 ms have passed since that one began; up to 100 ms every move builds.
      const bool builds = build_time <= kSmooth || now - last_build >= std::max(4 * build_time, kLongestWait);
      if (builds) projector.MarkChanged(host::change::kData);
      RedrawWhileDragging();
      if (!builds) return;
      last_build = now;
      // The redraw lies within the measured span, so its cost counts as well.
      build_time = host::Milliseconds() - now;
    });
    // False for a click, which ViewportInput::TakeDiagram remembers as the first half of a double
    // click.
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
  const Projector taken = AsProjector(projector).value();
  const bool ctrl = (press.qualifiers & host::kCtrl) != 0;
  const bool holds_halfway =
      taken.state.placement.handle == placement_handle::kHalfway && taken.state.placement.held_rig_origin;
  const int handle = holds_halfway ? placement_handle::kHalfway : placement_handle::kProjector;
  bool deselects = false;
  InOneUndoStep(document, projector, [&] {
    TakeHandle(taken, view, handle, press.x, press.y);
    taken.state.drag->leaves_copy = ctrl;
    host::MouseDrag drag(press);
    const bool moved = ForEachMove(drag, [&] {
      DragHandle(taken, handle, drag.x, drag.y, drag.qualifiers);
      RedrawWhileDragging();
    });
    deselects = ctrl && !moved && !drag.escaped;
    return moved && !drag.escaped;
  });
  if (!deselects) return;
  // A click makes the step above undo itself, which would bring the selection back too. So the
  // deselection follows as a step of its own.
  document.StartUndo();
  document.AddUndo(host::UndoType::kSelectionBits, projector);
  projector.SetBits(host::bit::kSelected, false);
  document.EndUndo();
}

}  // namespace halvo
