/*
 * Edits the text and the selection of a one-line field. InlineTextEditKey turns a key into a move
 * of the caret or a call of one of the editing functions. Both deletions widen an empty selection
 * by one character and then have InlineTextEditInsert replace it with nothing. The selection is
 * empty when caret and anchor are equal.
 */
#include "drawing/inline_text_edit.h"

#include <algorithm>

#include "text/utf8.h"

namespace halvo {
namespace {

std::int32_t Length(const InlineTextEdit& edit) {
  return static_cast<std::int32_t>(edit.text.size());
}

std::int32_t PreviousCharacter(const InlineTextEdit& edit) {
  return static_cast<std::int32_t>(quern::PreviousCharacter(edit.text, static_cast<std::size_t>(edit.caret)));
}

std::int32_t NextCharacter(const InlineTextEdit& edit) {
  return static_cast<std::int32_t>(quern::NextCharacter(edit.text, static_cast<std::size_t>(edit.caret)));
}

// The owner sets offsets from clicks and may have changed the text since.
void HoldOffsetsInText(InlineTextEdit& edit) {
  // Keeps the later replace from throwing on a start beyond the end. An offset inside a multi-byte
  // character stays there.
  edit.caret = std::clamp(edit.caret, 0, Length(edit));
  edit.anchor = std::clamp(edit.anchor, 0, Length(edit));
}

// Leaving the anchor where it is makes the selection grow or shrink.
void MoveCaret(InlineTextEdit& edit, std::int32_t offset, bool extend_selection) {
  edit.caret = offset;
  if (!extend_selection) edit.anchor = offset;
}

}  // namespace

void InlineTextEditInsert(InlineTextEdit& edit, std::string_view text) {
  HoldOffsetsInText(edit);
  // Caret 2 with anchor 5 and caret 5 with anchor 2 both replace bytes 2 to 5; after two new
  // bytes, both offsets are 4.
  const auto [begin, end] = std::minmax({edit.caret, edit.anchor});
  edit.text.replace(static_cast<std::size_t>(begin), static_cast<std::size_t>(end - begin), text);
  edit.caret = edit.anchor = begin + static_cast<std::int32_t>(text.size());
}

void InlineTextEditDeleteBack(InlineTextEdit& edit) {
  HoldOffsetsInText(edit);
  if (edit.caret == edit.anchor) edit.anchor = PreviousCharacter(edit);
  InlineTextEditInsert(edit, "");
}

void InlineTextEditDeleteForward(InlineTextEdit& edit) {
  HoldOffsetsInText(edit);
  if (edit.caret == edit.anchor) edit.anchor = NextCharacter(edit);
  InlineTextEditInsert(edit, "");
}

bool InlineTextEditKey(InlineTextEdit& edit, std::int32_t pressed, std::int32_t qualifiers,
                       std::string_view typed) {
  if (!edit.active) return false;
  HoldOffsetsInText(edit);
  const bool shift = (qualifiers & host::kShift) != 0;
  // Without Shift, an arrow key only drops the selection: with caret 2 and anchor 5, Right goes to
  // 5, not to 3.
  const bool collapse = !shift && edit.caret != edit.anchor;
  switch (pressed) {
    case key::kBackspace:
      InlineTextEditDeleteBack(edit);
      return true;
    case key::kDelete:
      InlineTextEditDeleteForward(edit);
      return true;
    case key::kLeft:
      MoveCaret(edit, collapse ? std::min(edit.caret, edit.anchor) : PreviousCharacter(edit), shift);
      return true;
    case key::kRight:
      MoveCaret(edit, collapse ? std::max(edit.caret, edit.anchor) : NextCharacter(edit), shift);
      return true;
    case key::kHome:
      MoveCaret(edit, 0, shift);
      return true;
    case key::kEnd:
      MoveCaret(edit, Length(edit), shift);
      return true;
    default:
      break;
  }
  // Comes after the switch, so the keys above work the same with Ctrl. Of the rest only Ctrl+A is
  // used here; other shortcuts are left to the owner.
  if (qualifiers & host::kCtrl) {
    if (pressed != 'A' && pressed != 'a') return false;
    edit.anchor = 0;
    edit.caret = Length(edit);
    return true;
  }
  // Only the first byte is checked for a control character. The cast matters where char is signed,
  // since bytes from 0x80 on would be negative and refused.
  if (typed.empty() || static_cast<unsigned char>(typed.front()) < 0x20) return false;
  InlineTextEditInsert(edit, typed);
  return true;
}

}  // namespace halvo
