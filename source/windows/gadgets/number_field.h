// A number that the user writes into a gadget. Return, and going elsewhere, enter it; Escape drops it.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "host/user_area.h"
#include "rules/windows/inline_text_edit.h"
#include "windows/panes/pane_drawing.h"

namespace halvo {

class NumberField {
 public:
  enum class Typing {
    kSigned,    // a minus may stand first; arrows leave a selection behind
    kUnsigned,  // with cut, copy and paste
  };
  // `enter` hears of a number when the user has changed the text to one.
  NumberField(host::UserArea& area, Typing typing, std::function<void(double)> enter)
      : area_(area), typing_(typing), enter_(std::move(enter)) {}

  bool IsActive() const { return edit_.active; }
  // The whole text is selected.
  void Start(std::string text);
  void Commit();

  // False when nothing is being written.
  bool Key(const host::InputEvent& event);
  // Puts the caret under a press and selects while the button stays down.
  void Press(const host::InputEvent& event);
  void SelectAll();

  // Every 60 ms.
  void Tick();

  struct Look {
    host::Rgb8 text, selection, selected_text;
    bool right_aligned;
  };
  void Draw(host::Canvas& canvas, const Box& box, const Look& look);

 private:
  void End();
  std::optional<double> Entered() const;
  void Edit(const host::InputEvent& event);
  void Type(char character);
  void Paste();
  void MoveCaret(std::int32_t place, bool select);
  std::int32_t PlaceAt(int x) const;
  std::string Selected() const;
  std::string Unselected() const;

  host::UserArea& area_;
  const Typing typing_;
  const std::function<void(double)> enter_;
  InlineTextEdit edit_;
  std::string start_text_;
  std::vector<int> caret_x_;          // of every place in the text, as it was last drawn
  std::optional<int> pending_press_;  // came before the first drawing
  bool had_focus_ = false;
  int ticks_ = 0;  // since the caret last showed up; it blinks every eight
};

}  // namespace halvo
