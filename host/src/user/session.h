#pragma once

#include <deque>
#include <functional>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

#include "headless/gestures.h"
#include "host/questions.h"

namespace host {

using ModalUser = std::function<void(Dialog&)>;

// What a Script has laid down and what has been shown under it.
struct Session {
  double now = 0;
  std::deque<PathStep> path;  // while the button of a press is down
  bool escape = false;        // how it ends
  PointerState pointer;
  const void* pointer_over = nullptr;  // the view or window whose pixels it counts in
  int qualifiers = 0;
  std::deque<bool> answers;
  std::deque<Location> files;
  std::deque<std::string> menu_choices;
  std::deque<std::string> texts;
  std::deque<Rgb8> colours;
  std::deque<ModalUser> modal_users;
  std::vector<std::string> messages;
  std::vector<std::string> questions;
  std::vector<FileQuestion> file_questions;
  std::vector<std::vector<MenuItem>> menus;
  std::string status;
};

// The session of the living Script, under its mutex; nothing without one.
struct SharedSession {
  std::mutex mutex;
  std::string clipboard;
  std::optional<Session> session;
};
SharedSession& TheSession();

// What the next modal window is to meet; none when the script has nobody for it.
ModalUser TakeModalUser();

}  // namespace host
