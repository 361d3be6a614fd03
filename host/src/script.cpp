/*
 * Keeps the one session that stands in for a user and a clock while a Script lives. The
 * constructor fills it and the destructor empties it, and the methods in between queue answers or
 * read back what was shown. Each access holds the session's mutex, and Advance moves the time on
 * while it runs jobs and timers.
 */
#include "host/script.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>
#include <utility>

#include "host/clock.h"
#include "host/main_loop.h"
#include "main_loop_state.h"
#include "session.h"

namespace host {
namespace {

// Runs `act` on the session of the living script.
template <typename Act>
auto InSession(Act act) {
  // The session exists from the constructor of Script to its destructor, so this may only be
  // called in between. `act` must not take the mutex again.
  SharedSession& shared = TheSession();
  std::lock_guard lock(shared.mutex);
  return act(*shared.session);
}

}  // namespace

SharedSession& TheSession() {
  // Never deleted, so it can still be used while static objects are being destroyed.
  static auto& session = *new SharedSession;
  return session;
}

Script::Script() {
  // A whole number, so that sums of delays come out exactly.
  const double now = std::ceil(Milliseconds());
  SharedSession& shared = TheSession();
  std::lock_guard lock(shared.mutex);
  // The living session stays untouched, as the destructor doesn't run for a Script whose
  // constructor throws.
  if (shared.session) throw std::logic_error("a script is running already");
  shared.session.emplace().now = now;
}

Script::~Script() {
  SharedSession& shared = TheSession();
  std::lock_guard lock(shared.mutex);
  shared.session.reset();
}

void Script::Advance(double milliseconds) {
  const double end = Milliseconds() + milliseconds;
  RunPending();
  while (const auto due = NextTimerDue()) {
    // A timer due exactly at the end still runs.
    if (*due > end) break;
    // Each timer sees its own due time; max keeps an overdue one from turning the clock back.
    InSession([&](Session& session) { session.now = std::max(session.now, *due); });
    RunPending();
  }
  InSession([&](Session& session) { session.now = std::max(session.now, end); });
}

void Script::MovePointer(const PointerState& state) {
  InSession([&](Session& session) { session.pointer = state; });
}

void Script::HoldQualifiers(int qualifiers) {
  InSession([&](Session& session) { session.qualifiers = qualifiers; });
}

void Script::Answer(bool yes) {
  InSession([&](Session& session) { session.answers.push_back(yes); });
}

void Script::ChooseFile(const Location& location) {
  InSession([&](Session& session) { session.files.push_back(location); });
}

std::vector<std::string> Script::Messages() const {
  return InSession([](Session& session) { return session.messages; });
}

std::vector<std::string> Script::Questions() const {
  return InSession([](Session& session) { return session.questions; });
}

std::vector<FileQuestion> Script::FileQuestions() const {
  return InSession([](Session& session) { return session.file_questions; });
}

std::string Script::Status() const {
  return InSession([](Session& session) { return session.status; });
}

}  // namespace host
