#pragma once

#include <functional>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "drawing/inline_text_edit.h"
#include "host/user_area.h"
#include "windows/panes/pane_drawing.h"

namespace halvo {

// A text that the user edits where it stands in an area. Return, and going elsewhere, enter it; Escape drops
// it. The area draws it, and tells it of keys, presses, ticks and that the focus has left.
class InlineField {
 public:
  // `enter` comes once the field has closed.
  InlineField(host::UserArea& area, std::function<void(const std::string&)> enter)
      : area_(area), enter_(std::move(enter)) {}
  virtual ~InlineField() = default;

  // With the whole text selected.
  void Open(std::string text);
  void Enter();
  void Close();
  bool IsOpen() const { return edit_.active; }
  // Where it was last drawn.
  const Box& Place() const { return box_; }

  // False when the field has no use for it.
  bool Key(const host::InputEvent& event);
  // Puts the caret there and selects while the button stays down. With Shift the selection goes on from where
  // it began.
  void Press(const host::InputEvent& event);
  void SelectAll();
  void Tick();

  struct Look {
    host::Font font;
    host::Rgb8 text, selection, selected_text;
    int margin = 6;  // at 100 %
    bool right_aligned = false;
  };
  void Draw(host::Canvas& canvas, const Box& box, const Look& look);

 protected:
  // What a key does to the text. True when it used it.
  virtual bool Edit(InlineTextEdit& edit, const host::InputEvent& event);

 private:
  void ShowCaret();
  void PlaceCaret(int x, bool extends);
  int OffsetAt(int x) const;

  host::UserArea& area_;
  const std::function<void(const std::string&)> enter_;
  InlineTextEdit edit_;
  Box box_;
  int scroll_ = 0;                          // of a text that is longer than the field, pixels
  std::vector<std::pair<int, int>> stops_;  // offsets in the text, and where the caret stands there
  std::optional<int> pending_press_;        // came before the first drawing
  bool caret_visible_ = true;
  double blinked_at_ = 0;
};

}  // namespace halvo
