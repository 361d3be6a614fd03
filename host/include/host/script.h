#pragma once

#include <string>
#include <vector>

#include "host/dialogs.h"
#include "host/input.h"

namespace host {

// Plays the user and the clock. While it lives, time stands still unless told to move, gestures can be made,
// and questions take the given answers. When a gesture's path or the answers run out, the button is up and
// the user cancels, so nothing that waits for the user can hang. One at a time; without one the
// host has no user at all: the button is up and every question is cancelled.
class Script {
 public:
  Script();
  ~Script();
  Script(const Script&) = delete;
  Script& operator=(const Script&) = delete;

  // Moves the clock on, running timers when they fall due and the jobs that are queued.
  void Advance(double milliseconds);

  // Presses and drags are in gestures.h; this only says where the mouse is.
  void MovePointer(const PointerState& state);
  void HoldQualifiers(int qualifiers);

  void Answer(bool yes);
  void ChooseFile(const Location& location);

  // What the user has been shown, oldest first.
  std::vector<std::string> Messages() const;
  std::vector<std::string> Questions() const;
  std::vector<FileQuestion> FileQuestions() const;
  std::string Status() const;
};

}  // namespace host
