#pragma once

#include <deque>
#include <functional>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

#include "host/dialogs.h"
#include "host/input.h"

namespace host {

struct PointerStep {
  PointerState state;
  std::function<void()> hook;
};

// What a Script has laid down and what has been shown under it.
struct Session {
  double now = 0;
  std::deque<PointerStep> path;
  PointerState pointer;
  int qualifiers = 0;
  std::deque<bool> answers;
  std::deque<Location> files;
  std::vector<std::string> messages;
  std::vector<std::string> questions;
  std::vector<FileQuestion> file_questions;
  std::string status;
};

// The session of the living Script, under its mutex; nothing without one.
struct SharedSession {
  std::mutex mutex;
  std::optional<Session> session;
};
SharedSession& TheSession();

}  // namespace host
