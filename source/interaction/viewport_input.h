// What the scene hook does with the mouse: lens shifts on the cards, projectors under the Move tool, and with
// Ctrl the place of the cards.
#pragma once

#include <cstdint>
#include <optional>

#include "host/document.h"
#include "host/viewport.h"

namespace halvo {

// Two clicks on a diagram, one soon after the other, take the shift back to nothing.
struct DiagramClick {
  std::uint64_t projector = 0;  // Node::Id()
  double time = 0;              // when its button went up
};

// False leaves the event to the host.
bool ProjectorsTakeInput(DiagramClick& last_click, host::Document& document, host::View& view,
                         const host::InputEvent& event);

// Nothing where the mouse has no use for the module.
std::optional<host::Cursor> ProjectorCursorAt(const host::Document& document, host::View& view, int x, int y);

}  // namespace halvo
