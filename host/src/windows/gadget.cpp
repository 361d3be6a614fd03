/*
 * Holds what gadgets have in common: state asked through the chain of parents, size, clipped
 * painting and the link to the window. Enter sets that link and Leave clears it; outside a window
 * a gadget is never in sight and sends no commands.
 */
#include "windows/gadget.h"

#include "windows/gadget_style.h"
#include "windows/window.h"

namespace host {

bool Gadget::IsInSight() const {
  for (const Gadget* gadget = this; gadget; gadget = gadget->parent_) {
    if (gadget->hidden) return false;
  }
  return window_ != nullptr;
}

bool Gadget::IsUsable() const {
  for (const Gadget* gadget = this; gadget; gadget = gadget->parent_) {
    if (!gadget->enabled) return false;
  }
  return IsInSight();
}

Size Gadget::Need() {
  const Size own = OwnNeed();
  return {std::max(own.width, ScaledPixels(cell_.width)), std::max(own.height, ScaledPixels(cell_.height))};
}

void Gadget::Paint(Canvas& canvas, const Rectangle& seen) {
  const Rectangle mine = frame_.Common(seen);
  if (hidden || mine.IsEmpty()) return;
  // The clip's second corner is the last pixel inside: 10 pixels from x 5 give 5 to 14.
  canvas.SetClip({mine.x, mine.y}, {mine.Right() - 1, mine.Bottom() - 1});
  Draw(canvas, mine);
}

void Gadget::Enter(Window& window, Gadget* parent) {
  window_ = &window;
  parent_ = parent;
}
void Gadget::Leave() {
  // The window must forget the gadget first, while window_ still points to it.
  if (window_) window_->Forget(*this);
  window_ = nullptr;
  parent_ = nullptr;
}

Gadget* Gadget::Find(const std::function<bool(Gadget&)>& is_it) {
  return is_it(*this) ? this : nullptr;
}
Gadget* Gadget::At(Point place) {
  return !hidden && frame_.Contains(place) ? this : nullptr;
}

void Gadget::SendCommand() {
  if (window_) window_->SendCommand(id_, Container());
}
bool Gadget::HasFocus() const {
  return window_ && window_->Focus() == this;
}

}  // namespace host
