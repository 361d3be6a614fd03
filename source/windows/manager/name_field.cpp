/*
 * Edits one line of text in place and draws it with its selection and a blinking caret. Draw
 * measures the text and keeps in stops_ the pixel position of each place where the caret may
 * stand. PlaceCaret and DragCaret find their offset in those stops, so they answer for the text as
 * last drawn. Nothing here asks for a redraw; the owner learns of the need from what Key, Tick and
 * DragCaret return.
 */
#include "windows/manager/name_field.h"

#include <algorithm>
#include <cstdlib>

#include "host/clock.h"
#include "text/utf8.h"

namespace halvo {

void NameField::Open(std::string text) {
  // Read before the move below takes the text away.
  const auto length = static_cast<std::int32_t>(text.size());
  edit_ = {.active = true, .text = std::move(text), .caret = length, .anchor = 0};
  scroll_ = 0;
  ShowCaret();
}

void NameField::ShowCaret() {
  caret_visible_ = true;
  blinked_at_ = host::Milliseconds();
}

bool NameField::Key(const host::InputEvent& event) {
  if (!InlineTextEditKey(edit_, event.key, event.qualifiers, event.text)) return false;
  ShowCaret();
  return true;
}

bool NameField::Tick() {
  constexpr double kBlinkMs = 500;
  const double now = host::Milliseconds();
  // With the last change at 1000, a tick at 1420 does nothing, and one at 1560 flips the caret and
  // counts on from 1560.
  if (!IsOpen() || now - blinked_at_ < kBlinkMs) return false;
  blinked_at_ = now;
  caret_visible_ = !caret_visible_;
  return true;
}

void NameField::PlaceCaret(int x, bool extends) {
  edit_.caret = OffsetAt(x);
  if (!extends) edit_.anchor = edit_.caret;
  caret_visible_ = true;
}

bool NameField::DragCaret(int x) {
  const int before = std::exchange(edit_.caret, OffsetAt(x));
  return before != edit_.caret;
}

int NameField::OffsetAt(int x) const {
  const auto nearest = std::min_element(stops_.begin(), stops_.end(), [&](const auto& a, const auto& b) {
    return std::abs(a.second - x) < std::abs(b.second - x);
  });
  // No stops gives offset 0. The cap matters when the text has become shorter since it was drawn.
  return nearest == stops_.end() ? 0 : std::min(nearest->first, static_cast<int>(edit_.text.size()));
}

void NameField::Draw(host::Canvas& canvas, const ListColours& colours, const Box& box) {
  box_ = box;
  FillBox(canvas, box, colours.band);
  DrawRoundedFrame(canvas, box, pane_colour::kSelectionBar);
  const host::Font font = host::FontId::kPlain;
  canvas.SetFont(font);

  // Where the caret may stand, counted from the beginning of the text.
  const std::string_view text = edit_.text;
  const int length = static_cast<int>(text.size());
  const auto width_before = [&](int offset) {
    return host::TextWidth(text.substr(0, static_cast<std::size_t>(offset)), font);
  };
  stops_.clear();
  for (int offset = 0; offset <= length; ++offset) {
    // Offsets count bytes, and the caret must not stand inside a character: "a" and a two-byte
    // letter give 0, 1 and 3. The end has no byte to test but is kept, so stops_ has an entry for
    // back() below.
    if (offset < length && quern::ContinuesCharacter(text[static_cast<std::size_t>(offset)])) continue;
    stops_.emplace_back(offset, width_before(offset));
  }

  // A long text scrolls until the caret is in sight.
  const int margin = ScalePx(3), room = std::max(1, box.width - 2 * margin);
  const int caret = width_before(edit_.caret);
  scroll_ = std::clamp(scroll_, std::max(0, caret - room), caret);
  // The stops are still widths from the text's beginning here, so the last is the full width. They
  // move to canvas positions only once left is known.
  scroll_ = std::clamp(scroll_, 0, std::max(0, stops_.back().second - room));
  const int left = box.x + margin - scroll_;
  for (auto& stop : stops_) stop.second += left;

  canvas.SetClip({box.x + 1, box.y + 1}, {box.Right() - 2, box.Bottom() - 2});
  const int text_y = box.y + (box.height - host::FontHeight(font)) / 2;
  canvas.DrawText({left, text_y}, text, colours.ink_strong);
  if (const auto [from, to] = std::minmax({edit_.caret, edit_.anchor}); from < to) {
    const auto selected = text.substr(static_cast<std::size_t>(from), static_cast<std::size_t>(to - from));
    const int x = left + width_before(from);
    FillBox(canvas, {x, text_y, left + width_before(to) - x, host::FontHeight(font)},
            pane_colour::kAccentBright);
    canvas.DrawText({x, text_y}, selected, {255, 255, 255});
  }
  if (caret_visible_) {
    FillBox(canvas, {left + caret, box.y + 2, std::max(1, ScalePx(1)), box.height - 4}, colours.ink_strong);
  }
  canvas.ClearClip();
}

}  // namespace halvo
