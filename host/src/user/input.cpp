/*
 * Feeds the session's pointer, qualifiers and drag path to code that asks for input. A MouseDrag
 * starts from a press, and each Next takes one step off the path until none is left, which means
 * that the button is up. When input is refused, a drag ends and the readers return nothing.
 */
#include "host/input.h"

#include <utility>

#include "headless/refusals.h"
#include "host/clock.h"
#include "session.h"
#include "windows/window.h"

namespace host {

MouseDrag::MouseDrag(const InputEvent& press) : x(press.x), y(press.y), qualifiers(press.qualifiers) {
  // The offset between the session's pointer and the event's own coordinates. With the pointer at
  // (105, 43) and the press at (5, 3) it is (100, 40), so a step to 110 gives x = 10.
  if (const auto pointer = ReadPointer()) origin_ = {pointer->x - x, pointer->y - y};
}

bool MouseDrag::Next() {
  constexpr double kRestMs = 1;
  DrawMarkedAreas();
  if (IsRefused(Resource::kInput)) return false;
  SharedSession& shared = TheSession();
  std::unique_lock lock(shared.mutex);
  if (!shared.session) return false;
  Session& session = *shared.session;
  if (session.path.empty()) {
    session.pointer.pressed = false;
    // Handed over once and cleared.
    escaped = std::exchange(session.escape, false);
    return false;
  }
  const PathStep step = std::move(session.path.front());
  session.path.pop_front();
  session.pointer.x = step.x;
  session.pointer.y = step.y;
  // A step without qualifiers keeps those of the step before.
  session.qualifiers = step.qualifiers.value_or(session.qualifiers);
  qualifiers = session.qualifiers;
  // The hook may use the session itself, which would deadlock under the lock.
  lock.unlock();

  if (step.hook) step.hook();
  const Point before{x, y};
  x = step.x - origin_.x;
  y = step.y - origin_.y;
  // A step that stays in place takes a millisecond.
  if (Point{x, y} == before) Sleep(kRestMs);
  return true;
}

std::optional<PointerState> ReadPointer() {
  if (IsRefused(Resource::kInput)) return std::nullopt;
  SharedSession& shared = TheSession();
  std::lock_guard lock(shared.mutex);
  return shared.session ? shared.session->pointer : PointerState{};
}

std::optional<int> ReadQualifiers() {
  if (IsRefused(Resource::kInput)) return std::nullopt;
  SharedSession& shared = TheSession();
  std::lock_guard lock(shared.mutex);
  return shared.session ? shared.session->qualifiers : 0;
}

}  // namespace host
