/*
 * Sends single key presses to InlineTextEditKey and compares the whole state afterwards. The edit
 * is changed in place; caret and anchor are byte offsets into its UTF-8 text, and the text between
 * them is selected. The result tells whether the key was used, so an unused key must leave the
 * state as it was.
 */
#include "drawing/inline_text_edit.h"

#include <gtest/gtest.h>

namespace halvo {

// GoogleTest finds this through the namespace of its argument, so it has to stand outside the
// unnamed namespace below.
static void PrintTo(const InlineTextEdit& edit, std::ostream* out) {
  *out << '"' << edit.text << "\" caret " << edit.caret << " anchor " << edit.anchor;
}

namespace {

using namespace key;
using host::kCtrl;
using host::kShift;

TEST(InlineTextEdit, KeysMoveSelectAndEdit) {
  struct Case {
    const char* name;
    InlineTextEdit before;
    std::int32_t pressed;
    std::int32_t qualifiers;
    const char* typed;
    bool used;
    InlineTextEdit after;
  };
  // Offset 1 is before that character and 3 behind it; 2 would split it.
  const InlineTextEdit accented{true, "a\u00E9b", 1, 1};  // the second character has two bytes
  // A key can count as used without changing anything, such as Backspace at the start. An arrow
  // without Shift goes to the edge of a selection and no further: caret 2 with anchor 0 goes left
  // to 0. Offsets past the end are first brought back to it, so 9 in "12" acts as 2.
  const Case cases[] = {
      {"back at the start", {true, "ab", 0, 0}, kBackspace, 0, "", true, {true, "ab", 0, 0}},
      {"back over two bytes", {true, "a\u00E9b", 3, 3}, kBackspace, 0, "", true, {true, "ab", 1, 1}},
      {"back with a selection", {true, "abcd", 1, 3}, kBackspace, 0, "", true, {true, "ad", 1, 1}},
      {"delete over two bytes", accented, kDelete, 0, "", true, {true, "ab", 1, 1}},
      {"delete at the end", {true, "ab", 2, 2}, kDelete, 0, "", true, {true, "ab", 2, 2}},
      {"left collapses", {true, "12", 2, 0}, kLeft, 0, "", true, {true, "12", 0, 0}},
      {"right collapses", {true, "123", 0, 2}, kRight, 0, "", true, {true, "123", 2, 2}},
      {"right over two bytes", accented, kRight, 0, "", true, {true, "a\u00E9b", 3, 3}},
      {"left extends", {true, "12", 2, 2}, kLeft, kShift, "", true, {true, "12", 1, 2}},
      {"home extends", {true, "1234", 3, 3}, kHome, kShift, "", true, {true, "1234", 0, 3}},
      {"end", {true, "1234", 1, 0}, kEnd, 0, "", true, {true, "1234", 4, 4}},
      {"select all", {true, "12", 1, 1}, 'a', kCtrl, "a", true, {true, "12", 2, 0}},
      {"another letter with Ctrl", {true, "12", 1, 1}, 'C', kCtrl, "c", false, {true, "12", 1, 1}},
      {"typing replaces", {true, "12", 2, 0}, '5', 0, "5", true, {true, "5", 1, 1}},
      {"typing two bytes",
       {true, "12", 1, 1},
       0xE9,
       0,
       "\u00E9",
       true,
       {true,
        "1\u00E9"
        "2",
        3, 3}},
      {"a control character", {true, "12", 1, 1}, kTab, 0, "\t", false, {true, "12", 1, 1}},
      {"a key without text", {true, "12", 1, 1}, kUp, 0, "", false, {true, "12", 1, 1}},
      {"no edit in progress", {false, "12", 1, 1}, kLeft, 0, "", false, {false, "12", 1, 1}},
      {"offsets of a longer text", {true, "12", 9, 9}, kBackspace, 0, "", true, {true, "1", 1, 1}},
  };
  for (const Case& c : cases) {
    // Works on a copy, since the call changes its argument.
    InlineTextEdit edit = c.before;
    EXPECT_EQ(InlineTextEditKey(edit, c.pressed, c.qualifiers, c.typed), c.used) << c.name;
    EXPECT_EQ(edit, c.after) << c.name;
  }
}

}  // namespace
}  // namespace halvo
