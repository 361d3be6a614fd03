#pragma once

#include <functional>

#include "host/canvas.h"
#include "host/input.h"
#include "windows/rectangle.h"

namespace host {

// Which part of something tall is in sight, and the bar beside it.
class Scroller {
 public:
  static int BarWidth();

  // The frame without the bar's strip, if there is need for one.
  Rectangle SetExtent(const Rectangle& frame, int content_height);
  int Offset() const { return offset_; }
  bool IsNeeded() const { return content_ > frame_.height; }

  // Both answer whether anything moved.
  bool ScrollTo(int offset);
  bool Reveal(int top, int height);
  // Wheel, and drags of the bar, with the event's place in the frame. `moved` after each step.
  bool Input(const InputEvent& event, const std::function<void()>& moved);

  void Draw(Canvas& canvas) const;

 private:
  int Most() const { return std::max(content_ - frame_.height, 0); }
  Rectangle Thumb() const;

  Rectangle frame_;
  int content_ = 0;
  int offset_ = 0;
};

}  // namespace host
