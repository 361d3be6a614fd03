/*
 * Runs a text field inside a host area, from opening to entering or dropping the text. Draw is
 * where positions become known: it fills stops_, and presses are turned into offsets by them. A
 * press that comes between Open and the first Draw waits in pending_press_ until the stops exist.
 * Changes of text, caret or selection ask area_ for a redraw, and entering closes the field before
 * the callback gets the text.
 */
#include "windows/panes/inline_field.h"

#include <algorithm>
#include <cstdlib>

#include "host/clock.h"
#include "text/utf8.h"

namespace halvo {

void InlineField::Open(std::string text) {
  const auto length = static_cast<std::int32_t>(text.size());
  edit_ = {.active = true, .text = std::move(text), .caret = length, .anchor = 0};
  // Empty stops tell Press that the new text has not been drawn yet.
  stops_.clear();
  pending_press_.reset();
  scroll_ = 0;
  area_.TakeFocus();
  ShowCaret();
}

void InlineField::Enter() {
  if (!IsOpen()) return;
  // Copied because Close empties edit_. As the field is closed before the callback, a second Enter
  // from inside it returns at once, and the callback may open the field again.
  const std::string text = edit_.text;
  Close();
  enter_(text);
}

void InlineField::Close() {
  edit_ = {};
  area_.Redraw();
}

void InlineField::ShowCaret() {
  caret_visible_ = true;
  blinked_at_ = host::Milliseconds();
  area_.Redraw();
}

bool InlineField::Key(const host::InputEvent& event) {
  if (!IsOpen()) return false;
  if (event.key == host::key::kReturn) {
    Enter();
  } else if (event.key == host::key::kEscape) {
    Close();
  } else {
    // An unused key is reported as such and leaves the blinking alone.
    if (!Edit(edit_, event)) return false;
    ShowCaret();
  }
  return true;
}

bool InlineField::Edit(InlineTextEdit& edit, const host::InputEvent& event) {
  return InlineTextEditKey(edit, event.key, event.qualifiers, event.text);
}

void InlineField::Tick() {
  constexpr double kBlinkMs = 500;
  const double now = host::Milliseconds();
  if (!IsOpen() || now - blinked_at_ < kBlinkMs) return;
  blinked_at_ = now;
  caret_visible_ = !caret_visible_;
  area_.Redraw();
}

void InlineField::Press(const host::InputEvent& event) {
  ShowCaret();
  if (stops_.empty()) {
    pending_press_ = event.x;
    return;
  }
  PlaceCaret(event.x, (event.qualifiers & host::kShift) != 0);
  // Stays here until the drag ends, and redraws only when the caret reaches another stop.
  for (host::MouseDrag drag(event); drag.Next();) {
    if (OffsetAt(drag.x) == edit_.caret) continue;
    PlaceCaret(drag.x, true);
    area_.Redraw();
  }
}

void InlineField::SelectAll() {
  edit_.anchor = 0;
  edit_.caret = static_cast<std::int32_t>(edit_.text.size());
  // A press still waiting would collapse this selection at the next Draw.
  pending_press_.reset();
  area_.Redraw();
}

void InlineField::PlaceCaret(int x, bool extends) {
  edit_.caret = OffsetAt(x);
  if (!extends) edit_.anchor = edit_.caret;
}

int InlineField::OffsetAt(int x) const {
  // Halfway between two stops the earlier one wins, as min_element keeps the first of equals.
  const auto nearest = std::min_element(stops_.begin(), stops_.end(), [&](const auto& a, const auto& b) {
    return std::abs(a.second - x) < std::abs(b.second - x);
  });
  return nearest == stops_.end() ? 0 : nearest->first;
}

void InlineField::Draw(host::Canvas& canvas, const Box& box, const Look& look) {
  box_ = box;
  const std::string_view text = edit_.text;
  const auto width_before = [&](int offset) {
    return host::TextWidth(text.substr(0, static_cast<std::size_t>(offset)), look.font);
  };

  // A long text scrolls until the caret is in sight.
  const int margin = ScalePx(look.margin), room = std::max(1, box.width - 2 * margin);
  const int caret = width_before(edit_.caret), width = host::TextWidth(text, look.font);
  // With room 100 and the caret at 130, a scroll of 0 becomes 30. The next line takes back what
  // would leave a gap after the text, down to 0 when it all fits.
  scroll_ = std::clamp(scroll_, std::max(0, caret - room), caret);
  scroll_ = std::clamp(scroll_, 0, std::max(0, width - room));
  // A right-aligned text 40 wide in a room of 100 moves 60 to the right; one wider than the room
  // moves only by its scroll.
  const int left = box.x + margin - scroll_ + (look.right_aligned ? std::max(0, room - width) : 0);

  stops_.clear();
  for (std::size_t offset = 0; offset <= text.size(); ++offset) {
    if (offset < text.size() && quern::ContinuesCharacter(text[offset])) continue;
    stops_.emplace_back(static_cast<int>(offset), left + width_before(static_cast<int>(offset)));
  }
  // Needs the stops just made, and comes before the selection is drawn. The exchange empties it,
  // so it acts once.
  if (pending_press_) PlaceCaret(*std::exchange(pending_press_, std::nullopt), false);

  canvas.SetClip({box.x + 1, box.y + 1}, {box.Right() - 2, box.Bottom() - 2});
  const int line = host::FontHeight(look.font), y = box.y + (box.height - line) / 2;
  DrawTextAt(canvas, look.font, {left, y}, text, look.text);
  if (const auto [from, to] = std::minmax(edit_.caret, edit_.anchor); from < to) {
    const int x = left + width_before(from);
    FillBox(canvas, {x, y, left + width_before(to) - x, line}, look.selection);
    DrawTextAt(canvas, look.font, {x, y},
               text.substr(static_cast<std::size_t>(from), static_cast<std::size_t>(to - from)),
               look.selected_text);
  }
  if (caret_visible_) {
    // Measured afresh, since the waiting press may have moved the caret after the scroll was
    // worked out.
    FillBox(canvas, {left + width_before(edit_.caret), y, std::max(1, ScalePx(1)), line}, look.text);
  }
  canvas.ClearClip();
}

}  // namespace halvo
