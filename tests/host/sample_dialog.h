// A window with one of each gadget, and an area that writes down what happens to it.
#pragma once

#include <string>
#include <vector>

#include "host/dialog.h"
#include "host/user_area.h"

namespace host {

class SampleArea : public UserArea {
 public:
  // Draw can raise this, so the answer may differ from one layout to the next.
  Size MinSize() override { return least; }
  void Draw(Canvas& canvas) override {
    ++draws;
    // Happens at most once for a given text_height: with 60 the first draw raises 40 to 60 and
    // asks for a new layout, and the next draw finds nothing to change. Without the condition each
    // draw would ask for another layout.
    if (least.height < text_height) {
      least.height = text_height;
      LayoutChanged();
    }
    canvas.SetColour({74, 144, 217});
    // Corners are inclusive, so this is a line one pixel high that ends at the last column.
    canvas.FillRectangle({0, 0}, {Width() - 1, 0});
    canvas.SetFont(FontId::kTitle);
    canvas.DrawText({8, 6}, "Helio 16", {220, 220, 222});
    canvas.SetFont(FontId::kCaption);
    canvas.DrawText({8, 6 + FontHeight(FontId::kTitle)}, "16 000 lm", {160, 160, 165});
  }
  bool Input(const InputEvent& event) override {
    if (event.kind == InputEvent::kKey) {
      events.push_back("key " + event.text);
      return true;
    }
    // Declined, so the wheel is left to whatever surrounds the area.
    if (event.kind == InputEvent::kWheel) return false;
    events.push_back("press " + std::to_string(event.x) + "," + std::to_string(event.y));
    // The whole drag is followed inside this one call, so the action below is sent only after it
    // has ended.
    for (MouseDrag drag(event); drag.Next();) {
      events.push_back(std::to_string(drag.x) + "," + std::to_string(drag.y));
    }
    Container action;
    // The entry makes the container non-empty, which the dialog's Command records as " with an
    // action".
    action.Set(1, 5);
    SendAction(action);
    return true;
  }
  std::optional<Cursor> CursorAt(int x, int) override {
    return x < 10 ? std::optional(Cursor::kResizeAcross) : std::nullopt;
  }
  int TickPeriod() const override { return period; }
  void Tick() override {
    // There may be no pointer to report, and the tick is then recorded without a position.
    const auto pointer = Pointer();
    events.push_back(pointer ? "tick at " + std::to_string(pointer->x) : "tick");
  }
  void SceneChanged() override { events.push_back("scene"); }

  Size least{150, 40};
  int period = 0;
  int draws = 0;
  int text_height = 0;  // found while drawing
  std::vector<std::string> events;
};

class SampleRows : public ListRows {
 public:
  int Count() const override { return count; }
  std::string Text(int row) const override { return "Projector " + std::to_string(row + 1); }
  bool IsSelected(int row) const override { return row == selected; }
  // IsSelected compares with this, so a click moves the selection and one row at most is selected.
  void Click(int row, const InputEvent&) override { selected = row; }

  int count = 2000;
  int selected = 1;
};

class SampleDialog : public Dialog {
 public:
  // The gadgets count up from kArea, and Command records the distance from it: kApply appears as
  // "8". A name inserted in the middle would shift the recorded numbers after it.
  enum : int32_t {
    kId = 999020,
    kArea = 1000,
    kMode,
    kName,
    kWidth,
    kThrow,
    kBright,
    kFrame,
    kList,
    kApply,
    kClose,
    kSection,
    kScrolling,
    kDepth,
    kLast,
    kStatus,
  };

  // The layout is given references to area and rows, so they are members and live as long as the
  // dialog.
  SampleArea area;
  SampleRows rows;
  std::vector<std::string> commands;
  std::function<void(int32_t)> on_command;
  std::function<bool(const InputEvent&)> on_key;

 protected:
  void CreateLayout() override {
    SetTitle("Sample");
    AddArea(kArea, area);
    // With two columns the gadgets fill the group row by row, a label and then its field, so their
    // order here is their place on the screen.
    Group(0, {.columns = 2, .margins = {10, 8, 10, 8}, .spacing = {8, 6}});
    AddText(0, "Type:");
    AddCombo(kMode, {{0, "From database"}, {1, "Custom"}});
    AddText(0, "Name:");
    AddEdit(kName);
    AddText(0, "Width (cm):");
    AddNumber(kWidth, {.lowest = 0, .highest = 1000, .decimals = 2});
    AddText(0, "Throw ratio:");
    AddNumber(kThrow, {.lowest = 0.1, .highest = 20, .decimals = 3});
    AddText(0, "Brightness:");
    AddSlider(kBright, {.lowest = 0, .highest = 100});
    // An empty label fills the first column; without it the checkbox would slip under the labels.
    AddText(0, "");
    AddCheckbox(kFrame, "Enable frame");
    EndGroup();
    AddSeparator();
    // This group has an id, unlike its neighbours, so that its contents can be addressed apart
    // from the rest.
    Group(kSection, {.fit = Fit::kBoth, .margins = {10, 6, 10, 6}, .spacing = {0, 6}});
    BuildSection();
    EndGroup();
    Group(0, {.fit = Fit::kAcross, .margins = {10, 4, 10, 10}});
    AddText(kStatus, "2000 projectors");
    Group(0, {.columns = 2, .fit = Fit::kRight});
    AddButton(kApply, "Apply");
    AddButton(kClose, "Close");
    EndGroup();
    EndGroup();
  }
  bool InitValues() override {
    Set(kName, std::string("Stage left"));
    // One decimal more than the field is set to show.
    Set(kWidth, 123.456);
    Set(kThrow, 1.5);
    Set(kBright, 40);
    Set(kFrame, true);
    return true;
  }
  bool Command(int32_t gadget, const Container& action) override {
    // Recorded before on_command runs, so a callback finds its own command already in the list.
    commands.push_back(std::to_string(gadget - kArea) + (action.IsEmpty() ? "" : " with an action"));
    if (on_command) on_command(gadget);
    return true;
  }
  // Without a handler the key counts as not taken.
  bool Key(const InputEvent& event) override { return on_key && on_key(event); }

 public:
  // Opens and closes its own groups, so it leaves the surrounding group open for the caller to
  // end.
  void BuildSection() {
    AddList(kList, rows, {.fit = Fit::kBoth, .height = 70});
    Group(kScrolling, {.fit = Fit::kBoth, .scrolls = true, .height = 70});
    Group(0, {.columns = 2, .title = "Projector body"});
    AddText(0, "Depth (cm)");
    AddNumber(kDepth, {.decimals = 1});
    for (int i = 1; i < 6; ++i) {
      AddText(0, "Line " + std::to_string(i));
      // Only the last row has an id, which gives a test something to look for at the far end of
      // the scrolled group.
      AddNumber(i == 5 ? int32_t{kLast} : 0, {});
    }
    EndGroup();
    EndGroup();
  }
};

}  // namespace host
