#pragma once

#include <string>
#include <utility>
#include <vector>

#include "host/input.h"
#include "rules/windows/inline_text_edit.h"
#include "windows/panes/list_colours.h"
#include "windows/panes/pane_drawing.h"

namespace halvo {

// A name that is edited where it stands in a list. Its owner draws it there, gives it keys and presses, and
// decides what Return and Escape do.
class NameField {
 public:
  // With the whole text selected.
  void Open(std::string text);
  void Close() { edit_ = {}; }
  bool IsOpen() const { return edit_.active; }
  const std::string& Text() const { return edit_.text; }
  // Where it was last drawn.
  const Box& Place() const { return box_; }

  // True when it used the key, and also below when it has to be drawn again.
  bool Key(const host::InputEvent& event);
  bool Tick();
  // With Shift the selection reaches from where it began.
  void PlaceCaret(int x, bool extends);
  bool DragCaret(int x);

  void Draw(host::Canvas& canvas, const ListColours& colours, const Box& box);

 private:
  int OffsetAt(int x) const;
  void ShowCaret();

  InlineTextEdit edit_;
  Box box_;
  int scroll_ = 0;                          // of the text in the field, pixels
  std::vector<std::pair<int, int>> stops_;  // offsets in the text, and where the caret stands there
  bool caret_visible_ = true;
  double blinked_at_ = 0;
};

}  // namespace halvo
