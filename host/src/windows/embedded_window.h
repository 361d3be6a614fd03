/*
 * Lets a whole window act as one gadget of another: input, cursor and loss of focus go to the
 * inner window, and its painted picture is drawn at this gadget's frame.
 */
#pragma once

#include "host/bitmap.h"
#include "windows/window.h"

namespace host {

// A window that stands in another one, as large as it wants to be.
class EmbeddedWindow final : public Gadget {
 public:
  EmbeddedWindow(int32_t id, std::shared_ptr<Window> inner) : Gadget(id, {}), inner_(std::move(inner)) {}

  bool TakesFocus() const override { return true; }
  void FocusLeft() override { inner_->SetFocus(nullptr); }
  // Without a dialog the inner window gets no events, and they count as not handled.
  bool Input(const InputEvent& event) override { return inner_->GetDialog() && inner_->Input(event); }
  std::optional<Cursor> CursorAt(Point place) override { return inner_->CursorAt(place); }

 private:
  Size OwnNeed() override { return inner_->CurrentSize(); }
  void Draw(Canvas& canvas, const Rectangle&) override {
    // No picture, nothing drawn.
    if (const auto picture = inner_->Paint()) {
      canvas.DrawBitmap(*picture, {Frame().x, Frame().y}, {picture->Width(), picture->Height()});
    }
  }

  const std::shared_ptr<Window> inner_;
};

}  // namespace host
