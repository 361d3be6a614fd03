/*
 * Answers polls for the pointer and the qualifiers from the shared session; a refusal gives
 * nullopt. Each pointer read uses up one step of the path.
 */
#include "host/input.h"

#include <utility>

#include "host/refusals.h"
#include "session.h"

namespace host {

std::optional<PointerState> ReadPointer() {
  if (IsRefused(Resource::kInput)) return std::nullopt;
  SharedSession& shared = TheSession();
  std::unique_lock lock(shared.mutex);
  if (!shared.session) return PointerState{};
  Session& session = *shared.session;
  if (session.path.empty()) {
    // With no steps left the button counts as released.
    session.pointer.pressed = false;
    return session.pointer;
  }
  const PointerStep step = std::move(session.path.front());
  session.path.pop_front();
  session.pointer = step.state;
  // The hook may read input itself, which would deadlock under the lock.
  lock.unlock();
  if (step.hook) step.hook();
  return step.state;
}

std::optional<int> ReadQualifiers() {
  if (IsRefused(Resource::kInput)) return std::nullopt;
  SharedSession& shared = TheSession();
  std::lock_guard lock(shared.mutex);
  return shared.session ? shared.session->qualifiers : 0;
}

}  // namespace host
