/*
 * Carries out what a user does with the mouse and keyboard on views and dialogs. A gesture on a
 * gadget first finds the dialog's open window and brings the gadget into sight, then turns places
 * within the gadget into places in the window and sends an input event there. A press also lays
 * its path down in the session, where code that follows the drag picks it up while the event is
 * handled. Presses and hovers need a living Script, since they change its session.
 */
#include "headless/gestures.h"

#include <stdexcept>
#include <utility>

#include "host/viewport.h"
#include "session.h"
#include "values/utf8.h"
#include "windows/area_gadget.h"
#include "windows/window.h"

namespace host {
namespace {

// Takes no lock itself: the caller has to hold the session's mutex, also for as long as it uses
// the result.
Session& LivingSession() {
  SharedSession& shared = TheSession();
  if (!shared.session) throw std::logic_error("a gesture needs a Script");
  return *shared.session;
}

// A button that is down, with what the pointer does until it is up. A modal window may want gestures of its
// own meanwhile.
class HeldButton {
 public:
  // Saves the qualifiers, escape and path of an outer press and puts its own in their place, so
  // presses can nest. Path steps move from the gadget's pixels to the window's: with the origin at
  // (100, 40), a step to (5, 3) is stored as (105, 43).
  HeldButton(const void* over, Point place, Point origin, const PressOptions& options) {
    const std::lock_guard lock(TheSession().mutex);
    Session& session = LivingSession();
    qualifiers_ = std::exchange(session.qualifiers, session.qualifiers | options.qualifiers);
    escape_ = std::exchange(session.escape, options.escape);
    // path_ is still empty here, so the swap also clears the session's path for the new steps.
    path_.swap(session.path);
    for (PathStep step : options.path) {
      step.x += origin.x;
      step.y += origin.y;
      session.path.push_back(std::move(step));
    }
    session.pointer = {place.x + origin.x, place.y + origin.y, options.button == 1};
    session.pointer_over = over;
  }
  // Steps that nobody took are dropped with path_, and the outer press goes on with its own
  // remaining ones.
  ~HeldButton() {
    const std::lock_guard lock(TheSession().mutex);
    Session& session = LivingSession();
    session.qualifiers = qualifiers_;
    session.escape = escape_;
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

// Reads the qualifiers from the session, so the HeldButton has to be there first for those of the
// press to count. It must be called without the mutex, which ReadQualifiers takes.
InputEvent EventOf(Point place, const PressOptions& options) {
  return {.x = place.x,
          .y = place.y,
          .button = options.button,
          .qualifiers = ReadQualifiers().value_or(0),
          .double_click = options.double_click};
}

void MovePointerTo(const void* over, Point place) {
  const std::lock_guard lock(TheSession().mutex);
  LivingSession().pointer = {place.x, place.y};
  LivingSession().pointer_over = over;
}

// Compares addresses only and doesn't look into the dialog. Null when no open window shows it.
std::shared_ptr<Window> WindowOf(const Dialog& dialog) {
  for (const auto& window : OpenWindows()) {
    if (window->GetDialog() == &dialog) return window;
  }
  return nullptr;
}

// A gadget that a user can reach, with its window laid out so that it is in sight.
struct Reached {
  // Shared ownership keeps both alive even if the input closes the window or removes the gadget.
  std::shared_ptr<Window> window;
  std::shared_ptr<Gadget> gadget;
  Point origin;  // of its pixels, in the window's
  explicit operator bool() const { return gadget != nullptr; }
};
Reached Reach(const Dialog& dialog, int32_t id) {
  const auto window = WindowOf(dialog);
  if (!window) return {};
  DrawMarkedAreas();
  Gadget* gadget = window->Find(id);
  if (!gadget || !gadget->IsUsable()) return {};
  // From the innermost group outwards, as each group around the gadget may have to bring it into
  // view.
  for (Gadget* around = gadget->Parent(); around; around = around->Parent()) {
    static_cast<GroupGadget*>(around)->Reveal(*gadget);
  }
  // Revealing can move the gadget, so areas are drawn again before its frame is read for the
  // origin.
  DrawMarkedAreas();
  return {window, gadget->shared_from_this(), {gadget->Frame().x, gadget->Frame().y}};
}

// A disabled gadget can't be pressed, unless that enters a value which enables it.
Reached ReachToPress(const Dialog& dialog, int32_t id) {
  if (const Reached reached = Reach(dialog, id)) return reached;
  // Taking the focus away is what enters a value still being edited.
  if (const auto window = WindowOf(dialog)) window->SetFocus(nullptr);
  return Reach(dialog, id);
}

}  // namespace

bool Press(View& view, Point place, const PressOptions& options) {
  // Lives until Input has returned; its destructor then lets the button go.
  const HeldButton held(&view, place, {}, options);
  return view.Input(EventOf(place, options));
}

Cursor Hover(View& view, Point place) {
  MovePointerTo(&view, place);
  return view.CursorAt(place.x, place.y);
}

Dialog* OpenDialog(int32_t id) {
  for (const auto& window : OpenWindows()) {
    if (window->Id() == id) return window->GetDialog();
  }
  return nullptr;
}

bool Press(Dialog& dialog, int32_t gadget, Point place, const PressOptions& options) {
  const Reached reached = ReachToPress(dialog, gadget);
  if (!reached) return false;
  const HeldButton held(reached.window.get(), place, reached.origin, options);
  return reached.window->Input(EventOf({place.x + reached.origin.x, place.y + reached.origin.y}, options));
}

// Presses the middle: a gadget of 40 by 20 is pressed at (20, 10).
bool Press(Dialog& dialog, int32_t gadget) {
  const Reached reached = ReachToPress(dialog, gadget);
  if (!reached) return false;
  return Press(dialog, gadget, {reached.gadget->Frame().width / 2, reached.gadget->Frame().height / 2});
}

// A gadget that can't be reached gives the arrow and leaves the pointer where it was.
Cursor Hover(Dialog& dialog, int32_t gadget, Point place) {
  const Reached reached = Reach(dialog, gadget);
  if (!reached) return Cursor::kArrow;
  place = {place.x + reached.origin.x, place.y + reached.origin.y};
  MovePointerTo(reached.window.get(), place);
  return reached.window->CursorAt(place);
}

bool TurnWheel(Dialog& dialog, int32_t gadget, Point place, double steps, int qualifiers) {
  const Reached reached = Reach(dialog, gadget);
  return reached && reached.window->Input({.kind = InputEvent::kWheel,
                                           .x = place.x + reached.origin.x,
                                           .y = place.y + reached.origin.y,
                                           .button = 0,
                                           .qualifiers = qualifiers,
                                           .wheel = steps});
}

// The key goes to the window, which is not told of any gadget.
bool PressKey(Dialog& dialog, int32_t key, int qualifiers) {
  const auto window = WindowOf(dialog);
  return window &&
         window->Input({.kind = InputEvent::kKey, .button = 0, .qualifiers = qualifiers, .key = key});
}

void Type(Dialog& dialog, std::string_view text) {
  while (!text.empty()) {
    const size_t length = NextCharacter(text, 0);
    // Looked up for each character, because the one before may have closed the dialog. The rest of
    // the text is then dropped.
    const auto window = WindowOf(dialog);
    if (!window) return;
    const auto lead = static_cast<unsigned char>(text.front());
    window->Input({.kind = InputEvent::kKey,
                   .button = 0,
                   .key = lead < 0x80 ? lead : 0,
                   .text = std::string(text.substr(0, length))});
    text.remove_prefix(length);
  }
}

bool Change(Dialog& dialog, int32_t gadget, const Value& value) {
  const Reached reached = Reach(dialog, gadget);
  if (!reached) return false;
  if (reached.gadget->TakesFocus()) reached.window->SetFocus(reached.gadget.get());
  const auto hold = reached.window->Hold();
  // Moving the focus can take the gadget out of its window, so that is checked again before the
  // change.
  return reached.gadget->GetWindow() && reached.gadget->Change(value);
}

std::vector<Canvas::Text> ReadArea(Dialog& dialog, int32_t gadget) {
  const Reached reached = Reach(dialog, gadget);
  // The cast gives null both for an unreachable gadget and for one of another kind, and either way
  // the list is empty.
  const auto* place = dynamic_cast<const AreaGadget*>(reached.gadget.get());
  return place && place->Area() ? place->Area()->Texts() : std::vector<Canvas::Text>();
}

void Resize(Dialog& dialog, Size size) {
  if (const auto window = WindowOf(dialog)) window->Resize(size);
}

}  // namespace host
