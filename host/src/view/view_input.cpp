#include "host/application.h"
#include "host/document.h"
#include "host/plugin.h"
#include "host/registration.h"
#include "host/viewport.h"

namespace host {
namespace {

// Drags a handle of the selected object that has one under the press.
bool DragHandle(View& view, const InputEvent& press) {
  Document& document = view.GetDocument();
  for (Object* object : document.SelectedObjects()) {
    auto* generator = object->PluginAs<GeneratorPlugin>();
    if (!generator) continue;
    if (generator->DetectHandle(*object, view, press.x, press.y, press.qualifiers) < 0) continue;

    // Taking a handle can change the object already.
    const std::unique_ptr<Object> before = CopyOf(*object, Copy::kForRender);
    document.StartUndo();
    document.AddUndo(UndoType::kWholeObject, *object);
    const int handle =
        generator->DetectHandle(*object, view, press.x, press.y, press.qualifiers | kClickQualifier);
    MouseDrag drag(press);
    for (Point last{press.x, press.y}; drag.Next(); last = {drag.x, drag.y}) {
      if (last == Point{drag.x, drag.y}) continue;
      generator->MoveHandle(*object, before.get(), Vector(drag.x, drag.y, 0), handle, drag.qualifiers, view);
      RedrawViews();
    }
    object->Send(message::kInteractionEnded);
    document.EndUndo();
    // A press that changes nothing leaves no step behind.
    const bool same = before && before->Data() == object->Data() && before->Local() == object->Local();
    if (drag.escaped || same) document.Undo();
    PostChangeEvent();
    return true;
  }
  return false;
}

}  // namespace

bool View::Input(const InputEvent& event) {
  for (const auto& hook : document_.SceneHooks()) {
    auto* plugin = hook->PluginAs<SceneHookPlugin>();
    if (plugin && plugin->MouseInput(*hook, document_, *this, event)) return true;
  }
  const int32_t active = ActiveTool();
  const Registration* tool = FindRegistration(PluginKind::kTool, active);
  if (tool && tool->tool->MouseInput(document_, ToolSettings(document_, active), *this, event)) return true;
  return event.IsPress() && DragHandle(*this, event);
}

Cursor View::CursorAt(int x, int y) {
  for (const auto& hook : document_.SceneHooks()) {
    auto* plugin = hook->PluginAs<SceneHookPlugin>();
    if (!plugin) continue;
    if (const auto cursor = plugin->CursorAt(*hook, document_, *this, x, y)) return *cursor;
  }
  const int32_t active = ActiveTool();
  if (const Registration* tool = FindRegistration(PluginKind::kTool, active)) {
    const auto cursor = tool->tool->CursorAt(document_, ToolSettings(document_, active), *this, x, y);
    if (cursor) return *cursor;
  }
  for (Object* object : document_.SelectedObjects()) {
    auto* generator = object->PluginAs<GeneratorPlugin>();
    if (generator && generator->DetectHandle(*object, *this, x, y, ReadQualifiers().value_or(0)) >= 0) {
      return Cursor::kMove;
    }
  }
  return Cursor::kArrow;
}

}  // namespace host
