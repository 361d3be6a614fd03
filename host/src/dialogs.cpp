/*
 * Stands in for the user's dialogs: what would be shown is recorded in the shared session, and
 * answers come from its queues, first in, first out. Without a session a message goes to the
 * console, a question is cancelled and a status is dropped. The session is only touched under its
 * mutex.
 */
#include "host/dialogs.h"

#include <deque>

#include "host/console.h"
#include "session.h"

namespace host {
namespace {

template <typename T>
std::optional<T> Take(std::deque<T>& answers) {
  // No answers left is no error: the callers turn it into a no or a cancelled choice.
  if (answers.empty()) return std::nullopt;
  const T answer = answers.front();
  answers.pop_front();
  return answer;
}

}  // namespace

void ShowMessage(std::string_view text, int) {
  SharedSession& shared = TheSession();
  std::unique_lock lock(shared.mutex);
  if (shared.session) {
    shared.session->messages.emplace_back(text);
    return;
  }
  // The console needs nothing from the session, so other threads needn't wait for the output.
  lock.unlock();
  WriteConsole("message", "@", {text});
}

bool AskYesNo(std::string_view question) {
  SharedSession& shared = TheSession();
  std::lock_guard lock(shared.mutex);
  if (!shared.session) return false;
  shared.session->questions.emplace_back(question);
  return Take(shared.session->answers).value_or(false);
}

std::optional<Location> AskForFile(const FileQuestion& question) {
  SharedSession& shared = TheSession();
  std::lock_guard lock(shared.mutex);
  if (!shared.session) return std::nullopt;
  shared.session->file_questions.push_back(question);
  return Take(shared.session->files);
}

void ShowStatus(std::string_view text) {
  SharedSession& shared = TheSession();
  std::lock_guard lock(shared.mutex);
  if (shared.session) shared.session->status = text;
}

}  // namespace host
