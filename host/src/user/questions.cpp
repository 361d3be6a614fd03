/*
 * Answers the program's questions from what a script has queued, and records what was asked or
 * shown. Each function goes through AskUser, which holds the session's mutex, except for the
 * clipboard's, which lock it themselves. Without a script, questions get an empty or negative
 * answer.
 */
#include "host/questions.h"

#include <deque>
#include <functional>

#include "host/clipboard.h"
#include "host/console.h"
#include "session.h"

namespace host {
namespace {

// Answers are used up in the order they were queued, each once.
template <typename T>
std::optional<T> Take(std::deque<T>& answers) {
  if (answers.empty()) return std::nullopt;
  T answer = std::move(answers.front());
  answers.pop_front();
  return answer;
}

// Runs `ask` on the session of the living script. Nothing when there is none.
template <typename Ask>
auto AskUser(Ask ask) -> decltype(ask(*TheSession().session)) {
  // The return type is spelled out because `return {}` gives nothing to deduce from. It yields
  // false, an empty optional or null, depending on `ask`, which runs under the lock and must not
  // take it again.
  SharedSession& shared = TheSession();
  const std::lock_guard lock(shared.mutex);
  if (!shared.session) return {};
  return ask(*shared.session);
}

// An item that a user can choose, also in a submenu.
const MenuItem* FindItem(const std::vector<MenuItem>& menu, const std::string& text) {
  for (const MenuItem& item : menu) {
    // A disabled item hides its whole submenu too.
    if (!item.enabled) continue;
    // An item with a submenu can't be chosen itself: in File > Open, "Open" is found but "File" is
    // not.
    if (item.items.empty() && item.text == text) return &item;
    if (const MenuItem* found = FindItem(item.items, text)) return found;
  }
  return nullptr;
}

}  // namespace

void ShowMessage(std::string_view text, int) {
  const bool shown = AskUser([&](Session& session) {
    session.messages.emplace_back(text);
    return true;
  });
  // Without a script the message goes to the console, so it isn't lost.
  if (!shown) WriteConsole("message", "@", {text});
}

bool AskYesNo(std::string_view question) {
  return AskUser([&](Session& session) {
    session.questions.emplace_back(question);
    // With no answer queued, the reply is no.
    return Take(session.answers).value_or(false);
  });
}

std::optional<Location> AskForFile(const FileQuestion& question) {
  return AskUser([&](Session& session) {
    session.file_questions.push_back(question);
    return Take(session.files);
  });
}

std::optional<int32_t> ChooseFromMenu(const std::vector<MenuItem>& menu) {
  return AskUser([&](Session& session) -> std::optional<int32_t> {
    session.menus.push_back(menu);
    // The choice is used up even when no enabled item has that text; the result is then empty.
    const auto choice = Take(session.menu_choices);
    const MenuItem* item = choice ? FindItem(menu, *choice) : nullptr;
    return item ? std::optional(item->id) : std::nullopt;
  });
}

std::optional<std::string> AskForText(std::string_view title, std::string_view preset) {
  return AskUser([&](Session& session) {
    // Title "Name" and preset "Cube" are recorded as "Name: Cube". The preset is not a default
    // answer.
    session.questions.push_back(std::string(title) + ": " + std::string(preset));
    return Take(session.texts);
  });
}

std::optional<Rgb8> AskForColour(Rgb8) {
  return AskUser([&](Session& session) { return Take(session.colours); });
}

void ShowStatus(std::string_view text) {
  AskUser([&](Session& session) {
    session.status = text;
    // AskUser needs a result type that `{}` can make, so the lambda can't return void.
    return true;
  });
}

std::string ClipboardText() {
  const std::lock_guard lock(TheSession().mutex);
  // Kept beside the session, not in it, so the text outlasts a script and works without one.
  return TheSession().clipboard;
}
void SetClipboardText(std::string_view text) {
  const std::lock_guard lock(TheSession().mutex);
  TheSession().clipboard = text;
}

ModalUser TakeModalUser() {
  // The function is only handed out here, so the caller can run it after the lock is released.
  return AskUser([&](Session& session) { return Take(session.modal_users).value_or(nullptr); });
}

}  // namespace host
