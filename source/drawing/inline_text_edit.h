// A one-line text field that a user area draws and edits itself. The owner begins and ends the edit, handles
// Return and Escape, and decides what may be typed; offsets are bytes of UTF-8 text.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "host/input.h"

namespace halvo {

namespace key = host::key;

struct InlineTextEdit {
  bool active = false;
  std::string text;
  std::int32_t caret = 0;   // the moving end of the selection
  std::int32_t anchor = 0;  // its other end

  friend bool operator==(const InlineTextEdit&, const InlineTextEdit&) = default;
};

// Whether the field used the key, so that the owner must redraw it and not treat the key otherwise. `typed`
// is the text that the key enters, if any.
bool InlineTextEditKey(InlineTextEdit& edit, std::int32_t pressed, std::int32_t qualifiers,
                       std::string_view typed);

// These replace the selection; without one they work at the caret.
void InlineTextEditInsert(InlineTextEdit& edit, std::string_view text);
void InlineTextEditDeleteBack(InlineTextEdit& edit);
void InlineTextEditDeleteForward(InlineTextEdit& edit);

}  // namespace halvo
