// What a test does with mouse and keyboard, while a Script lives.
#pragma once

#include <functional>
#include <optional>
#include <string_view>
#include <vector>

#include "host/canvas.h"
#include "host/input.h"
#include "host/value.h"

namespace host {

class Dialog;
class View;

// Where the pointer goes while a button is down. Places count as the press's does.
struct PathStep {
  int x = 0, y = 0;
  std::optional<int> qualifiers = {};  // from here on
  std::function<void()> hook = {};     // runs as the pointer gets there, and may change the scene
};

struct PressOptions {
  int button = 1;
  int qualifiers = 0;
  bool double_click = false;
  std::vector<PathStep> path = {};  // ends with a release
  bool escape = false;              // ends with Escape instead
};

// True when something used the press.
bool Press(View& view, Point place, const PressOptions& options = {});

// The cursor that then shows.
Cursor Hover(View& view, Point place);

// The open window with that id; none when there is none.
Dialog* OpenDialog(int32_t id);

// The place is in the gadget's own pixels; without one it is the middle. A gadget that has scrolled away is
// scrolled into sight first. False also when it isn't there, hidden or disabled.
bool Press(Dialog& dialog, int32_t gadget, Point place, const PressOptions& options = {});
bool Press(Dialog& dialog, int32_t gadget);
Cursor Hover(Dialog& dialog, int32_t gadget, Point place);
// Steps, positive away from the user.
bool TurnWheel(Dialog& dialog, int32_t gadget, Point place, double steps, int qualifiers = 0);

// Keys go where the focus is.
bool PressKey(Dialog& dialog, int32_t key, int qualifiers = 0);
void Type(Dialog& dialog, std::string_view text);

// Gives a gadget another value as a user does: enters a number, chooses from a combo, ticks a box. False when
// a user couldn't.
bool Change(Dialog& dialog, int32_t gadget, const Value& value);

// What an area of the window reads, in its own pixels. Nothing while it is hidden.
std::vector<Canvas::Text> ReadArea(Dialog& dialog, int32_t gadget);

// By its corner. Pixels at 100 %.
void Resize(Dialog& dialog, Size size);

}  // namespace host
