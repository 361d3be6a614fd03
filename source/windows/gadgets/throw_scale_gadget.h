// The throw-ratio scale of the attribute page: what each lens reaches, and where the projector stands.
#pragma once

#include "windows/gadgets/gadget_shell.h"
#include "windows/gadgets/number_field.h"

namespace halvo {

class ThrowScaleGadget;

// Reaches its gadget through a reference, so it can't be assigned and must not outlive it; that
// holds because the gadget keeps the area as its own member.
class ThrowScaleArea final : public host::UserArea {
 public:
  explicit ThrowScaleArea(ThrowScaleGadget& gadget) : gadget_(gadget) {}

  host::Size MinSize() override;
  void Draw(host::Canvas& canvas) override;
  bool Input(const host::InputEvent& event) override;
  // Losing the focus enters the field, and a ratio that it yields goes on to EnterTyped through
  // the callback below.
  void FocusLeft() override { field_.Enter(); }
  std::optional<host::Cursor> CursorAt(int x, int y) override;
  int TickPeriod() const override { return 60; }
  void Tick() override { field_.Tick(); }

  // On the logarithmic axis; what lies outside stands at its ends.
  int PlaceOf(double ratio) const;
  double RatioAt(int x) const;

 private:
  Box Field() const;
  Box Track() const;

  void DrawTitle(host::Canvas& canvas);
  void DrawBands(host::Canvas& canvas) const;
  void DrawMarker(host::Canvas& canvas) const;
  void DrawGraduation(host::Canvas& canvas) const;

  void StartTyping();
  void EnterTyped(double ratio);

  ThrowScaleGadget& gadget_;
  // The field and its callback get this while the area is still being built. gadget_ is declared
  // first, so it is bound by then.
  NumberField field_{*this, NumberField::Typing::kUnsigned, [this](double ratio) { EnterTyped(ratio); }};
};

class ThrowScaleGadget final : public GadgetShell<TrScaleData> {
 public:
  host::Size PreferredSize() override { return {150, 72}; }
  void SetRatio(double ratio, bool in_drag);

 private:
  void CreateLayout() override { AddArea(kGadgetArea, area_, {host::Fit::kBoth}); }
  // Hands nothing over: a new record shows only through the redraw.
  void ShowRecord() override { area_.Redraw(); }

  ThrowScaleArea area_{*this};
};

}  // namespace halvo
