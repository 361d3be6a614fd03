// What the scene hook does with the mouse: lens shifts on the cards, projectors under the Move tool, and with
// Ctrl the place of the cards.
#pragma once

#include <cstdint>
#include <optional>

#include "host/document.h"
#include "host/viewport.h"

namespace halvo {

class ViewportInput {
 public:
  // False leaves the event to the host.
  bool Take(host::Document& document, host::View& view, const host::InputEvent& event, bool legend_shown);

 private:
  void TakeDiagram(host::Document& document, host::View& view, const host::InputEvent& press,
                   host::Object& projector);

  // Two clicks on a diagram, one soon after the other, take the shift back to nothing.
  struct Click {
    std::uint64_t projector = 0;  // Node::Id()
    double time = 0;              // when its button went up
  } last_click_;
};

// Nothing where the mouse has no use for the module.
std::optional<host::Cursor> ViewportCursorAt(const host::Document& document, host::View& view, int x, int y,
                                             bool legend_shown);

}  // namespace halvo
