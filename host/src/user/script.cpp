/*
 * Plays the user for as long as a Script lives: it owns the session, its clock and the temporary
 * look of the interface. Methods queue answers, choices and modal actions that the question
 * functions take later, and return copies of what was asked or shown. Session and look have a
 * mutex each, and neither is held while jobs run or windows are told of a new look.
 */
#include "headless/script.h"
#include "headless/program.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>
#include <utility>

#include "host/clock.h"
#include "host/main_loop.h"
#include "interface_look.h"
#include "main_loop_state.h"
#include "session.h"
#include "windows/window.h"

namespace host {
namespace {

// Runs `act` on the session of the living script.
template <typename Act>
auto InSession(Act act) {
  // Works only while a Script lives, as the session is not checked for. The result is returned by
  // value, so nothing refers to the session once the lock is gone.
  SharedSession& shared = TheSession();
  std::lock_guard lock(shared.mutex);
  return act(*shared.session);
}

// Everything that is open looks like it at once.
template <typename Change>
void ChangeLook(Change change) {
  {
    // The inner block ends the lock before the windows hear of the change. They may ask for
    // colours, and InterfaceColour takes the same mutex.
    InterfaceLook& look = TheLook();
    const std::lock_guard lock(look.mutex);
    change(look);
  }
  for (const auto& window : OpenWindows()) window->LookChanged();
}

}  // namespace

SharedSession& TheSession() {
  static auto& session = *new SharedSession;
  return session;
}

// Time is rounded up, so 1234.2 starts the session at 1235. A second Script throws and leaves the
// first one's session alone.
Script::Script() {
  // A whole number, so that sums of delays come out exactly.
  const double now = std::ceil(Milliseconds());
  SharedSession& shared = TheSession();
  std::lock_guard lock(shared.mutex);
  if (shared.session) throw std::logic_error("a script is running already");
  shared.session.emplace().now = now;
}

Script::~Script() {
  // Comes before the session goes, so open windows take on the default look while there still is
  // one.
  ChangeLook([](InterfaceLook& look) {
    look.light = false;
    look.scale = 1;
    look.changed.clear();
  });
  SharedSession& shared = TheSession();
  std::lock_guard lock(shared.mutex);
  shared.session.reset();
}

// Goes from timer to timer instead of jumping to the end. From 1000, Advance(100) with timers at
// 1030 and 1150 runs the first at 1030, leaves the second and stops at 1100.
void Script::Advance(double milliseconds) {
  const double end = Milliseconds() + milliseconds;
  // Jobs that are already waiting run at the old time, before any timer.
  RunPending();
  while (const auto due = NextTimerDue()) {
    if (*due > end) break;
    // An overdue timer must not turn the clock back, hence max.
    InSession([&](Session& session) { session.now = std::max(session.now, *due); });
    // Outside the lock, since jobs may use the session. They may also set new timers, so the next
    // due time is asked for again.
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

// The text is matched only when a menu opens, so a wrong one isn't noticed here.
void Script::ChooseFromMenu(const std::string& text) {
  InSession([&](Session& session) { session.menu_choices.push_back(text); });
}

void Script::EnterText(const std::string& text) {
  InSession([&](Session& session) { session.texts.push_back(text); });
}

void Script::ChooseColour(Rgb8 colour) {
  InSession([&](Session& session) { session.colours.push_back(colour); });
}

// Actions wait in a queue, and each TakeModalUser takes the next one.
void Script::WhenModal(std::function<void(Dialog&)> act) {
  InSession([&](Session& session) { session.modal_users.push_back(std::move(act)); });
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

std::vector<std::vector<MenuItem>> Script::Menus() const {
  return InSession([](Session& session) { return session.menus; });
}

std::string Script::Status() const {
  return InSession([](Session& session) { return session.status; });
}

void Script::UseLightTheme(bool light) {
  ChangeLook([&](InterfaceLook& look) { look.light = light; });
}

void Script::SetInterfaceScale(double scale) {
  ChangeLook([&](InterfaceLook& look) { look.scale = scale; });
}

// An empty colour is stored as well and means that the host has none for this id. The entry stays
// until the script ends.
void Script::SetInterfaceColour(int32_t id, std::optional<Rgb8> colour) {
  ChangeLook([&](InterfaceLook& look) { look.changed[id] = colour; });
}

}  // namespace host
