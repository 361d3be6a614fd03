#include "windows/gadgets/number_field.h"

#include <algorithm>
#include <cstdlib>

#include "host/clipboard.h"
#include "text/numbers.h"

namespace halvo {
namespace {

constexpr int kBlinkTicks = 8;

bool IsDigit(char c) {
  return c >= '0' && c <= '9';
}
bool IsSeparator(char c) {
  return c == '.' || c == ',';
}
bool HasSeparator(std::string_view text) {
  return std::any_of(text.begin(), text.end(), IsSeparator);
}

}  // namespace

void NumberField::Start(std::string text) {
  edit_ = {.active = true, .text = text, .caret = static_cast<std::int32_t>(text.size()), .anchor = 0};
  start_text_ = std::move(text);
  caret_x_.clear();
  pending_press_.reset();
  had_focus_ = false;
  ticks_ = 0;
  area_.TakeFocus();
  area_.Redraw();
}

void NumberField::End() {
  edit_ = {};
  caret_x_.clear();
  area_.Redraw();
}

void NumberField::Commit() {
  const auto entered = Entered();
  End();
  if (entered) enter_(*entered);
}

// Nothing when the text says no number, or still what it said at first.
std::optional<double> NumberField::Entered() const {
  if (edit_.text == start_text_) return std::nullopt;
  std::string text = edit_.text;
  std::replace(text.begin(), text.end(), ',', '.');
  const auto number = quern::ReadLeadingNumber(text);
  return number ? std::optional(number->value) : std::nullopt;
}

std::string NumberField::Selected() const {
  const auto [first, last] = std::minmax(edit_.caret, edit_.anchor);
  return edit_.text.substr(static_cast<std::size_t>(first), static_cast<std::size_t>(last - first));
}

std::string NumberField::Unselected() const {
  const auto [first, last] = std::minmax(edit_.caret, edit_.anchor);
  return edit_.text.substr(0, static_cast<std::size_t>(first)) +
         edit_.text.substr(static_cast<std::size_t>(last));
}

void NumberField::Type(char c) {
  const bool is_signed = typing_ == Typing::kSigned;
  const bool fits = IsDigit(c) || (IsSeparator(c) && !HasSeparator(is_signed ? edit_.text : Unselected())) ||
                    (is_signed && c == '-' && std::min(edit_.caret, edit_.anchor) == 0 &&
                     edit_.text.find('-') == std::string::npos);
  if (fits) InlineTextEditInsert(edit_, std::string(1, c));
}

void NumberField::Paste() {
  constexpr std::size_t kLongest = 16;
  std::string numeric;
  bool separated = HasSeparator(Unselected());
  for (const char c : host::ClipboardText()) {
    if (numeric.size() == kLongest) break;
    if (!IsDigit(c) && (!IsSeparator(c) || separated)) continue;
    separated |= IsSeparator(c);
    numeric += c;
  }
  if (!numeric.empty()) InlineTextEditInsert(edit_, numeric);
}

void NumberField::MoveCaret(std::int32_t place, bool select) {
  edit_.caret = std::clamp(place, std::int32_t{0}, static_cast<std::int32_t>(edit_.text.size()));
  if (!select) edit_.anchor = edit_.caret;
}

bool NumberField::Key(const host::InputEvent& event) {
  if (!edit_.active) return false;
  if (event.key == host::key::kReturn) {
    Commit();
  } else if (event.key == host::key::kEscape) {
    End();
  } else {
    Edit(event);
  }
  return true;
}

void NumberField::Edit(const host::InputEvent& event) {
  ticks_ = 0;
  area_.Redraw();
  const bool select = event.qualifiers & host::kShift;
  const char letter = event.key < 128 ? static_cast<char>(event.key | 0x20) : '\0';
  const bool command = event.qualifiers & host::kCtrl;
  if (typing_ == Typing::kUnsigned && command && (letter == 'c' || letter == 'x')) {
    if (Selected().empty()) return;
    host::SetClipboardText(Selected());
    if (letter == 'x') InlineTextEditInsert(edit_, "");
  } else if (typing_ == Typing::kUnsigned && command && letter == 'v') {
    Paste();
  } else if (typing_ == Typing::kSigned && event.key == host::key::kLeft) {
    MoveCaret(edit_.caret - 1, select);
  } else if (typing_ == Typing::kSigned && event.key == host::key::kRight) {
    MoveCaret(edit_.caret + 1, select);
  } else if (!InlineTextEditKey(edit_, event.key, event.qualifiers, "") && !event.text.empty()) {
    Type(event.text.front());
  }
}

std::int32_t NumberField::PlaceAt(int x) const {
  const auto nearest = std::min_element(caret_x_.begin(), caret_x_.end(),
                                        [x](int a, int b) { return std::abs(a - x) < std::abs(b - x); });
  return static_cast<std::int32_t>(nearest - caret_x_.begin());
}

void NumberField::Press(const host::InputEvent& event) {
  ticks_ = 0;
  area_.Redraw();
  if (caret_x_.empty()) {
    pending_press_ = event.x;
    return;
  }
  MoveCaret(PlaceAt(event.x), event.qualifiers & host::kShift);
  for (host::MouseDrag drag(event); drag.Next();) {
    const std::int32_t place = PlaceAt(drag.x);
    if (place == edit_.caret) continue;
    edit_.caret = place;
    area_.Redraw();
  }
}

void NumberField::SelectAll() {
  edit_.anchor = 0;
  edit_.caret = static_cast<std::int32_t>(edit_.text.size());
  pending_press_.reset();
  area_.Redraw();
}

void NumberField::Tick() {
  if (!edit_.active) return;
  if (area_.HasFocus()) {
    had_focus_ = true;
  } else if (had_focus_) {
    return Commit();
  }
  if (++ticks_ % kBlinkTicks == 0) area_.Redraw();
}

void NumberField::Draw(host::Canvas& canvas, const Box& box, const Look& look) {
  const host::Font font = host::FontId::kEmphasis;
  canvas.SetFont(font);
  const int line = host::FontHeight(font), y = box.y + (box.height - line) / 2;
  const int x =
      look.right_aligned ? box.Right() - host::TextWidth(edit_.text, font) - ScalePx(6) : box.x + ScalePx(5);
  caret_x_.clear();
  for (std::size_t i = 0; i <= edit_.text.size(); ++i) {
    caret_x_.push_back(x + host::TextWidth(std::string_view(edit_.text).substr(0, i), font));
  }
  if (pending_press_) MoveCaret(PlaceAt(*pending_press_), false);
  pending_press_.reset();

  canvas.DrawText({x, y}, edit_.text, look.text);
  const auto [first, last] = std::minmax(edit_.caret, edit_.anchor);
  const auto left = caret_x_[static_cast<std::size_t>(first)];
  if (first != last) {
    FillBox(canvas, {left, y, caret_x_[static_cast<std::size_t>(last)] - left, line}, look.selection);
    canvas.DrawText({left, y}, Selected(), look.selected_text);
  } else if (ticks_ / kBlinkTicks % 2 == 0) {
    FillBox(canvas, {left, y, 1, line}, look.text);
  }
}

}  // namespace halvo
