// The calculation block: one of image width, distance, pixel size and illuminance is given, and the others
// follow, beside what the scene has now.
#pragma once

#include "windows/gadgets/gadget_shell.h"
#include "windows/gadgets/number_field.h"

namespace halvo {

class CalcBlockGadget;

class CalcBlockArea final : public host::UserArea {
 public:
  explicit CalcBlockArea(CalcBlockGadget& gadget) : gadget_(gadget) {}

  host::Size MinSize() override;
  void Draw(host::Canvas& canvas) override;
  bool Input(const host::InputEvent& event) override;
  void FocusLeft() override { field_.Enter(); }
  std::optional<host::Cursor> CursorAt(int x, int y) override;
  int TickPeriod() const override { return 60; }
  void Tick() override;

 private:
  // Right of the labels: the tabs, and below them the value that is given, in the right half.
  int LabelWidth() const;
  Box Tab(int mode) const;
  Box Field() const;

  void DrawTabs(host::Canvas& canvas) const;
  void DrawInput(host::Canvas& canvas);
  void DrawResults(host::Canvas& canvas) const;
  void DrawFigure(host::Canvas& canvas, const Box& cell, const std::string& text) const;

  void DragValue(const host::InputEvent& press);
  void StartTyping();
  void EnterTyped(double number);

  CalcBlockGadget& gadget_;
  NumberField field_{*this, NumberField::Typing::kSigned, [this](double number) { EnterTyped(number); }};
  bool hover_ = false;
};

class CalcBlockGadget final : public GadgetShell<CalcBlockData> {
 public:
  host::Size PreferredSize() override { return {150, 192}; }

  // 1 to 4; a scene may hold any other number, and then nothing can be given.
  bool HasMode() const { return Shown().mode >= 1 && Shown().mode <= 4; }
  void SetMode(std::int32_t mode);
  double Input() const;
  void SetInput(double value, bool in_drag);

 private:
  void CreateLayout() override { AddArea(kGadgetArea, area_, {host::Fit::kBoth}); }
  void ShowRecord() override { area_.Redraw(); }

  CalcBlockArea area_{*this};
};

}  // namespace halvo
