/*
 * Offers the mouse in a view to the scene hooks, then to the active tool, then to the handles of
 * the selected objects. Input and CursorAt ask in this same order and stop at the first that
 * answers. A drag of a handle runs in a loop of its own until it ends, and leaves one undo step or
 * none.
 */
#include "host/application.h"
#include "host/border.h"
#include "host/document.h"
#include "host/plugin.h"
#include "host/registration.h"
#include "host/viewport.h"

namespace host {
namespace {

// -1 for none.
int HandleAt(Object& object, View& view, int x, int y, int qualifiers) {
  // An object whose plugin is no generator has no handles.
  auto* generator = object.PluginAs<GeneratorPlugin>();
  if (!generator) return -1;
  return CallModule(
      object.Type(), "handle", [&] { return generator->DetectHandle(object, view, x, y, qualifiers); }, -1);
}

// Drags a handle of the selected object that has one under the press.
bool DragHandle(View& view, const InputEvent& press) {
  Document& document = view.GetDocument();
  for (Object* object : document.SelectedObjects()) {
    if (HandleAt(*object, view, press.x, press.y, press.qualifiers) < 0) continue;

    // Taking a handle can change the object already.
    const std::unique_ptr<Object> before = CopyOf(*object, Copy::kForRender);
    // The undo step has to hold the object before the next call, which asks with kClickQualifier
    // and so takes the handle instead of just looking for it.
    document.StartUndo();
    document.AddUndo(UndoType::kWholeObject, *object);
    const int handle = HandleAt(*object, view, press.x, press.y, press.qualifiers | kClickQualifier);
    MouseDrag drag(press);
    for (Point last{press.x, press.y}; drag.Next(); last = {drag.x, drag.y}) {
      // Events that don't move the mouse are passed over; the first is compared with the press.
      if (last == Point{drag.x, drag.y}) continue;
      CallModule(object->Type(), "drag", [&] {
        return object->PluginAs<GeneratorPlugin>()->MoveHandle(
            *object, before.get(), Vector(drag.x, drag.y, 0), handle, drag.qualifiers, view);
      });
      RedrawViews();
    }
    object->Send(message::kInteractionEnded);
    document.EndUndo();
    // A press that changes nothing leaves no step behind.
    const bool same = before && before->Data() == object->Data() && before->Local() == object->Local();
    // The step is closed before it is taken back. Without a copy to compare with, the object
    // counts as changed and the step stays.
    if (drag.escaped || same) document.Undo();
    PostChangeEvent();
    // Also after Escape: the press was used, and no further object is asked.
    return true;
  }
  return false;
}

}  // namespace

bool View::Input(const InputEvent& event) {
  for (const auto& hook : document_.SceneHooks()) {
    auto* plugin = hook->PluginAs<SceneHookPlugin>();
    if (!plugin) continue;
    if (CallModule(hook->Type(), "mouse",
                   [&] { return plugin->MouseInput(*hook, document_, *this, event); })) {
      return true;
    }
  }
  const int32_t active = ActiveTool();
  const Registration* tool = FindRegistration(PluginKind::kTool, active);
  if (tool && CallModule(active, "mouse", [&] {
        return tool->tool->MouseInput(document_, ToolSettings(document_, active), *this, event);
      })) {
    return true;
  }
  // Only a press can start a drag of a handle; other events that nobody took give false.
  return event.IsPress() && DragHandle(*this, event);
}

Cursor View::CursorAt(int x, int y) {
  for (const auto& hook : document_.SceneHooks()) {
    auto* plugin = hook->PluginAs<SceneHookPlugin>();
    if (!plugin) continue;
    const auto cursor =
        CallModule(hook->Type(), "mouse", [&] { return plugin->CursorAt(*hook, document_, *this, x, y); });
    // No cursor means no opinion, and the next one is asked.
    if (cursor) return *cursor;
  }
  const int32_t active = ActiveTool();
  if (const Registration* tool = FindRegistration(PluginKind::kTool, active)) {
    const auto cursor = CallModule(active, "mouse", [&] {
      return tool->tool->CursorAt(document_, ToolSettings(document_, active), *this, x, y);
    });
    if (cursor) return *cursor;
  }
  for (Object* object : document_.SelectedObjects()) {
    // Asked without kClickQualifier, as the mouse only hovers.
    if (HandleAt(*object, *this, x, y, ReadQualifiers().value_or(0)) >= 0) return Cursor::kMove;
  }
  return Cursor::kArrow;
}

}  // namespace host
