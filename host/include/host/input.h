#pragma once

#include <optional>

namespace host {

enum Qualifier : int { kShift = 1, kCtrl = 2 };

struct PointerState {
  double x = 0;
  double y = 0;
  bool pressed = false;  // the left button
  int qualifiers = 0;
};

// Nothing when the device can't be read. Under a Script a read takes the next step of the pointer's path.
std::optional<PointerState> ReadPointer();
std::optional<int> ReadQualifiers();

}  // namespace host
