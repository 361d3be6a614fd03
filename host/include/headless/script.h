#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "host/input.h"
#include "host/questions.h"

namespace host {

class Dialog;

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

  // Answers, in the order of the questions.
  void Answer(bool yes);
  void ChooseFile(const Location& location);
  void ChooseFromMenu(const std::string& text);  // also for combos, and in submenus
  void EnterText(const std::string& text);
  void ChooseColour(Rgb8 colour);
  // What the user does in the next modal window, which then closes. Without this it closes at once.
  void WhenModal(std::function<void(Dialog&)> act);

  // What the user has been shown, oldest first.
  std::vector<std::string> Messages() const;
  std::vector<std::string> Questions() const;
  std::vector<FileQuestion> FileQuestions() const;
  std::vector<std::vector<MenuItem>> Menus() const;
  std::string Status() const;

  // What the user's interface looks like: dark at 100 % unless told otherwise.
  void UseLightTheme(bool light = true);
  void SetInterfaceScale(double scale);
  void SetInterfaceColour(int32_t id, std::optional<Rgb8> colour);  // nothing: the host has none
};

}  // namespace host
