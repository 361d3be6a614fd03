#pragma once

#include "host/application.h"
#include "host/input.h"

namespace halvo {

// Runs a drag to its end, with a step wherever the mouse has moved. True when it has.
template <class Step>
bool ForEachMove(host::MouseDrag& drag, Step&& step) {
  bool moved = false;
  for (int x = drag.x, y = drag.y; drag.Next(); x = drag.x, y = drag.y) {
    if (drag.x == x && drag.y == y) continue;
    step();
    moved = true;
  }
  return moved;
}

inline void RedrawWhileDragging() {
  using namespace host::redraw_flag;
  host::RedrawViews(kActiveViewOnly | kNoThread | kNoAnimation);
}

}  // namespace halvo
