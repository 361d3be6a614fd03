/*
 * Plays scripted presses and hovers on a view and checks who receives them and what a drag
 * reports. The scene hook is asked first and takes what lies left of x = 100; what it declines
 * goes to the active tool, and with no tool active to a handle of the active object. A press
 * returns once its whole path has been played, so the traces, settings and object data can be read
 * straight after it.
 */
#include "headless/gestures.h"
#include "headless/program.h"

#include <gmock/gmock.h>

#include "headless/refusals.h"
#include "headless/script.h"
#include "host/application.h"
#include "host/clock.h"
#include "host/document.h"
#include "host/registration.h"
#include "host/viewport.h"

namespace host {
namespace {

using testing::ElementsAre;

// Follows the drags that begin on the left half of the view.
class TracingHook : public SceneHookPlugin {
 public:
  static constexpr int32_t kType = 999010;

  bool MouseInput(Node&, Document&, View&, const InputEvent& event) override {
    // Returning false leaves the event to the tool or handle behind the hook, so x = 99 is the
    // last column that is traced.
    if (event.x >= 100) return false;
    MouseDrag drag(event);
    // Next brings one step of the path at a time and returns false once the drag is over; escaped
    // then tells a cancelled drag from a released one.
    while (drag.Next()) {
      trace.push_back(std::to_string(drag.x) + "," + std::to_string(drag.y) +
                      (drag.qualifiers & kShift ? " shift" : ""));
    }
    trace.push_back(drag.escaped ? "escaped" : "released");
    return true;
  }
  std::optional<Cursor> CursorAt(Node&, Document&, View&, int x, int) override {
    return x < 100 ? std::optional(Cursor::kResize) : std::nullopt;
  }

  std::vector<std::string> trace;
};

class TracingTool : public ToolPlugin {
 public:
  static constexpr int32_t kId = 999011;

  // The 7 is read back in MouseInput, which shows that the tool is handed the settings it filled
  // here.
  void InitSettings(Document&, Container& settings) override { settings.Set(1, 7); }
  bool MouseInput(Document&, Container& settings, View&, const InputEvent& event) override {
    button = event.button;
    setting = settings.GetInt(1);
    return true;
  }
  std::optional<Cursor> CursorAt(Document&, Container&, View&, int, int) override { return Cursor::kMeasure; }

  int button = 0;
  int setting = 0;
};

// With a handle that follows the mouse, 100 centimetres ahead of the view's camera.
class HandleGenerator : public GeneratorPlugin {
 public:
  static constexpr int32_t kType = 999012;

  int HandleCount(Object&) override { return 1; }
  void GetHandle(Object& object, int, Handle& handle) override {
    handle.kind = Handle::kFree;
    // The default stands until parameter 1 is set, so an object whose handle was never dragged has
    // no entry 1. The undo test relies on that.
    handle.position = object.Data().GetVector(1, {0, 0, 100});
  }
  void SetHandle(Object& object, int, const Vector& position, const Handle&) override {
    object.SetParameter(1, position);
  }
};

class GesturesTest : public testing::Test {
 protected:
  GesturesTest() {
    RegisterSceneHook({.id = TracingHook::kType}, std::make_unique<TracingHook>);
    auto tool = std::make_unique<TracingTool>();
    // The pointer is taken before ownership moves to the registry, and it is good until the
    // registrations are forgotten.
    tool_ = tool.get();
    RegisterTool({.id = TracingTool::kId}, std::move(tool));
    RegisterGenerator({.id = HandleGenerator::kType}, std::make_unique<HandleGenerator>);
    // The document comes after the registrations, because its hook is looked up a few lines
    // further on and the result is used unchecked.
    document_ = std::make_unique<Document>();
    view_ = &document_->ActiveView();
    view_->frame = {0, 0, 199, 99};
    view_->editor_camera = {};
    hook_ = document_->FindSceneHook(TracingHook::kType)->PluginAs<TracingHook>();
  }
  // The tool is let go and the document destroyed while the plugins they use are still registered.
  ~GesturesTest() override {
    SetActiveTool(0);
    document_.reset();
    ForgetRegistrations();
  }

  Script user_;
  std::unique_ptr<Document> document_;
  View* view_;
  TracingHook* hook_;
  TracingTool* tool_;
};

TEST_F(GesturesTest, ADragFollowsItsPathAndThenEnds) {
  const double start = Milliseconds();
  double at_hook = 0;
  EXPECT_TRUE(
      Press(*view_, {3, 4},
            {.path = {{5, 6},
                      {.x = 7, .y = 8, .qualifiers = kShift, .hook = [&] { at_hook = ReadPointer()->x; }},
                      {7, 8}}}));
  // The third step names no qualifier and still reports Shift: a key once pressed stays down until
  // the button is released.
  EXPECT_THAT(hook_->trace, ElementsAre("5,6", "7,8 shift", "7,8 shift", "released"));
  EXPECT_EQ(at_hook, 7);
  // Of the three steps only the last repeats the position before it, so the clock moves on by 1
  // and not by 3.
  EXPECT_EQ(Milliseconds() - start, 1) << "time passes only while the pointer rests";
  EXPECT_FALSE(ReadPointer()->pressed);
  EXPECT_EQ(ReadQualifiers(), 0) << "Shift was let go with the button";

  hook_->trace.clear();
  Press(*view_, {3, 4}, {.path = {{5, 6}}, .escape = true});
  EXPECT_THAT(hook_->trace, ElementsAre("5,6", "escaped"));

  hook_->trace.clear();
  // From here to the end of the test the input can't be read. The drag then ends before its first
  // step, and counts as released, not as escaped.
  const Refusal unreadable(Resource::kInput);
  Press(*view_, {3, 4}, {.path = {{5, 6}}});
  EXPECT_THAT(hook_->trace, ElementsAre("released"));
}

// A hover timer that asks for the pointer must not eat the drag's steps.
TEST_F(GesturesTest, ReadingThePointerTakesNoStepOfADrag) {
  const auto read = [] { ReadPointer(); };
  Press(*view_, {3, 4}, {.path = {{.x = 5, .y = 6, .hook = read}, {.x = 7, .y = 8, .hook = read}}});
  EXPECT_THAT(hook_->trace, ElementsAre("5,6", "7,8", "released"));
}

TEST_F(GesturesTest, WhatAHookLeavesGoesToTheActiveTool) {
  EXPECT_FALSE(Press(*view_, {150, 4}));
  EXPECT_EQ(Hover(*view_, {150, 4}), Cursor::kArrow);

  SetActiveTool(TracingTool::kId);
  EXPECT_TRUE(Press(*view_, {150, 4}, {.button = 2}));
  EXPECT_EQ(tool_->button, 2);
  EXPECT_EQ(tool_->setting, 7);
  EXPECT_EQ(Hover(*view_, {150, 4}), Cursor::kMeasure);
  // The tool is still active, but x = 50 belongs to the hook, whose cursor comes first.
  EXPECT_EQ(Hover(*view_, {50, 4}), Cursor::kResize);
}

TEST_F(GesturesTest, AHandleIsDraggedInOneUndoStep) {
  Object* object = document_->InsertObject(NewObject(HandleGenerator::kType));
  EXPECT_FALSE(Press(*view_, {100, 50}, {.path = {{140, 50}}})) << "its object isn't selected";
  document_->SetActiveObject(object);
  EXPECT_EQ(Hover(*view_, {100, 50}), Cursor::kMove);
  EXPECT_TRUE(Press(*view_, {100, 50}, {.path = {{120, 50}, {150, 50}}}));
  // The mouse went 50 pixels to the right. At a depth of 100 a pixel is half a unit wide, which
  // makes x = 25 and leaves y and z alone.
  EXPECT_EQ(object->Data().GetVector(1), Vector(25, 0, 100));
  // One undo has to take back both steps of the path, to 120 and to 150, and remove the entry
  // itself instead of setting it to the default.
  EXPECT_TRUE(document_->Undo());
  EXPECT_FALSE(object->Data().Has(1));

  // Escape puts back the state from before the press, and a press without a path changes nothing,
  // so afterwards Undo has nothing to take back.
  Press(*view_, {100, 50}, {.path = {{150, 50}}, .escape = true});
  EXPECT_FALSE(object->Data().Has(1));
  Press(*view_, {100, 50});
  EXPECT_FALSE(document_->Undo()) << "neither leaves a step behind";
}

}  // namespace
}  // namespace host
