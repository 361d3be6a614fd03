/*
 * Plays pointer gestures on a View by filling the shared session that ReadPointer and
 * ReadQualifiers take their answers from. A press installs its state for the length of one Input
 * call and then puts back what was there, so presses can nest. The mutex is held just while the
 * session changes, never during the view's own call, because reading input locks it too.
 */
#include "host/gestures.h"

#include <stdexcept>
#include <utility>

#include "host/viewport.h"
#include "session.h"

namespace host {
namespace {

// Call with the session's mutex held, and drop the reference before releasing it.
Session& LivingSession() {
  SharedSession& shared = TheSession();
  if (!shared.session) throw std::logic_error("a gesture needs a Script");
  return *shared.session;
}

// A button that is down, with what the pointer does until it is up. A modal window may want gestures of its
// own meanwhile.
class HeldButton {
 public:
  HeldButton(Point place, Point origin, const PressOptions& options) {
    const std::lock_guard lock(TheSession().mutex);
    Session& session = LivingSession();
    qualifiers_ = std::exchange(session.qualifiers, session.qualifiers | options.qualifiers);
    escape_ = std::exchange(session.escape, options.escape);
    // path_ is empty here, so the swap parks the outer gesture's remaining steps and leaves a
    // clean queue.
    path_.swap(session.path);
    for (PathStep step : options.path) {
      step.x += origin.x;
      step.y += origin.y;
      session.path.push_back(std::move(step));
    }
    session.pointer = {place.x + origin.x, place.y + origin.y, options.button == 1};
  }
  ~HeldButton() {
    const std::lock_guard lock(TheSession().mutex);
    Session& session = LivingSession();
    session.qualifiers = qualifiers_;
    session.escape = escape_;
    // Steps this gesture didn't use go away with path_.
    session.path.swap(path_);
    session.pointer.pressed = false;
  }
  HeldButton(const HeldButton&) = delete;
  HeldButton& operator=(const HeldButton&) = delete;

 private:
  std::deque<PathStep> path_;
  int qualifiers_;
  bool escape_;
};

InputEvent EventOf(Point place, const PressOptions& options) {
  return {.x = place.x,
          .y = place.y,
          .button = options.button,
          .qualifiers = ReadQualifiers().value_or(0),
          .double_click = options.double_click};
}

}  // namespace

bool Press(View& view, Point place, const PressOptions& options) {
  // Must come before EventOf, which reads the qualifiers installed here.
  const HeldButton held(place, {}, options);
  return view.Input(EventOf(place, options));
}

Cursor Hover(View& view, Point place) {
  {
    const std::lock_guard lock(TheSession().mutex);
    LivingSession().pointer = {place.x, place.y};
  }
  return view.CursorAt(place.x, place.y);
}

}  // namespace host
