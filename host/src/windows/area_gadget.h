/*
 * Stands in a window as a gadget and passes focus, input and drawing on to a user area that it
 * doesn't own. LetGo parts the two, and the destructor calls it too. The inline methods test area_
 * first, so a gadget without an area takes no focus, refuses input and asks for no room.
 */
#pragma once

#include "host/border.h"
#include "host/user_area.h"
#include "windows/gadget.h"
#include "windows/ticker.h"

namespace host {

// Where a user area stands in a window. Either may go first.
class AreaGadget final : public Gadget {
 public:
  AreaGadget(int32_t id, UserArea& area, const Cell& cell);
  ~AreaGadget() override { LetGo(); }

  void LetGo();
  UserArea* Area() const { return area_; }

  void Place(const Rectangle& frame) override;
  bool TakesFocus() const override { return area_ != nullptr; }
  void FocusCame() override { MarkArea(); }
  void FocusLeft() override {
    MarkArea();
    // The redraw is asked for first, and the area hears of the lost focus afterwards.
    if (area_) CallModule(0, "window", [&] { area_->FocusLeft(); });
  }
  void LookChanged() override { MarkArea(); }
  bool Input(const InputEvent& event) override {
    // False leaves the event to others, both when there is no area and when the area didn't use
    // it.
    return area_ && CallModule(0, "mouse", [&] { return area_->Input(event); });
  }
  std::optional<Cursor> CursorAt(Point place) override;
  void Prepare() override;
  void SceneChanged() override;
  void Enter(Window& window, Gadget* parent) override;
  void Leave() override;

 private:
  void MarkArea() {
    if (area_) area_->Redraw();
  }
  Size OwnNeed() override { return area_ ? area_->MinSize() : Size(); }
  void Draw(Canvas& canvas, const Rectangle& seen) override;

  UserArea* area_;
  Ticker ticker_;
};

}  // namespace host
