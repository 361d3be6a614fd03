// What a test does with mouse and keyboard, while a Script lives.
#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "host/input.h"

namespace host {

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

// The cursor that the view then shows.
Cursor Hover(View& view, Point place);

}  // namespace host
