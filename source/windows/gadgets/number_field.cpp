/*
 * Filters what is typed or pasted into a number, and reports the number once the text has been
 * changed. Start notes the opening text and opens the field, Edit takes the keys, and the function
 * given to InlineField compares the final text with the opening one before it reads it. Signed and
 * unsigned fields differ in their handling of arrows, clipboard and separators.
 */
#include "windows/gadgets/number_field.h"

#include <algorithm>

#include "host/clipboard.h"
#include "text/numbers.h"

namespace halvo {
namespace {

bool IsDigit(char c) {
  return c >= '0' && c <= '9';
}
bool IsSeparator(char c) {
  return c == '.' || c == ',';
}
bool HasSeparator(std::string_view text) {
  return std::any_of(text.begin(), text.end(), IsSeparator);
}

std::string Selected(const InlineTextEdit& edit) {
  // The caret can stand before or behind the anchor, so they are sorted first. Where they are
  // equal, the selection is empty.
  const auto [first, last] = std::minmax(edit.caret, edit.anchor);
  return edit.text.substr(static_cast<std::size_t>(first), static_cast<std::size_t>(last - first));
}

std::string Unselected(const InlineTextEdit& edit) {
  const auto [first, last] = std::minmax(edit.caret, edit.anchor);
  return edit.text.substr(0, static_cast<std::size_t>(first)) +
         edit.text.substr(static_cast<std::size_t>(last));
}

void Type(InlineTextEdit& edit, char c, bool is_signed) {
  // A second separator is refused. An unsigned field leaves the selection out of that test,
  // because typing replaces it: with "1.5" all selected, a point is taken there but not in a
  // signed field.
  const bool fits = IsDigit(c) ||
                    (IsSeparator(c) && !HasSeparator(is_signed ? edit.text : Unselected(edit))) ||
                    (is_signed && c == '-' && std::min(edit.caret, edit.anchor) == 0 &&
                     edit.text.find('-') == std::string::npos);
  if (fits) InlineTextEditInsert(edit, std::string(1, c));
}

void Paste(InlineTextEdit& edit) {
  // Unfit characters are skipped rather than ending the paste, so "1 250.5 mm" becomes "1250.5".
  // The limit counts only the characters that are kept.
  constexpr std::size_t kLongest = 16;
  std::string numeric;
  bool separated = HasSeparator(Unselected(edit));
  for (const char c : host::ClipboardText()) {
    if (numeric.size() == kLongest) break;
    if (!IsDigit(c) && (!IsSeparator(c) || separated)) continue;
    separated |= IsSeparator(c);
    numeric += c;
  }
  if (!numeric.empty()) InlineTextEditInsert(edit, numeric);
}

// Leaves the selection behind, where a text field would first go to its end.
void MoveCaret(InlineTextEdit& edit, std::int32_t by, bool selects) {
  // Clamped to the text, so an arrow at either end leaves the caret there.
  edit.caret = std::clamp(edit.caret + by, 0, static_cast<std::int32_t>(edit.text.size()));
  if (!selects) edit.anchor = edit.caret;
}

}  // namespace

NumberField::NumberField(host::UserArea& area, Typing typing, std::function<void(double)> enter)
    : InlineField(area,
                  [this, enter = std::move(enter)](std::string text) {
                    // The opening text can hold fewer digits than the value behind it; entering it
                    // unchanged would round that value.
                    if (text == start_text_) return;
                    // Either separator may be typed, but the number is read with a point. Text
                    // that yields no number enters nothing.
                    std::replace(text.begin(), text.end(), ',', '.');
                    if (const auto number = quern::ReadLeadingNumber(text)) enter(number->value);
                  }),
      typing_(typing) {}

void NumberField::Start(const std::string& text) {
  start_text_ = text;
  Open(text);
}

bool NumberField::Edit(InlineTextEdit& edit, const host::InputEvent& event) {
  const bool is_signed = typing_ == Typing::kSigned, selects = (event.qualifiers & host::kShift) != 0;
  // Setting bit 0x20 turns capitals into small letters, so 'C' and 'c' are one key. Keys from 128
  // on become '\0', which matches no command.
  const char letter = event.key < 128 ? static_cast<char>(event.key | 0x20) : '\0';
  const bool command = !is_signed && (event.qualifiers & host::kCtrl) != 0;
  if (command && (letter == 'c' || letter == 'x')) {
    // Without a selection the clipboard keeps what it has.
    if (Selected(edit).empty()) return true;
    host::SetClipboardText(Selected(edit));
    if (letter == 'x') InlineTextEditInsert(edit, "");
  } else if (command && letter == 'v') {
    Paste(edit);
  } else if (is_signed && event.key == host::key::kLeft) {
    MoveCaret(edit, -1, selects);
  } else if (is_signed && event.key == host::key::kRight) {
    MoveCaret(edit, 1, selects);
  } else if (!InlineTextEditKey(edit, event.key, event.qualifiers, "") && !event.text.empty()) {
    // The call above was given no text to insert, so typed characters arrive here and pass the
    // filter. Only the first one of an event is taken.
    Type(edit, event.text.front(), is_signed);
  }
  return true;
}

}  // namespace halvo
