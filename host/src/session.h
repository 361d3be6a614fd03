#pragma once

#include <deque>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

#include "host/dialogs.h"
#include "host/gestures.h"

namespace host {

// What a Script has laid down and what has been shown under it.
struct Session {
  double now = 0;
  std::deque<PathStep> path;  // while the button of a press is down
  bool escape = false;        // how it ends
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
