// What the user does with mouse and keyboard.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "host/pixels.h"

namespace host {

enum Qualifier : int { kShift = 1, kCtrl = 2 };

// Letters, digits and signs are their ASCII codes.
namespace key {
inline constexpr int32_t kBackspace = 61704;
inline constexpr int32_t kTab = 61705;
inline constexpr int32_t kReturn = 61709;
inline constexpr int32_t kEscape = 61723;
inline constexpr int32_t kDelete = 61823;
inline constexpr int32_t kUp = 61824;
inline constexpr int32_t kDown = 61825;
inline constexpr int32_t kLeft = 61826;
inline constexpr int32_t kRight = 61827;
inline constexpr int32_t kHome = 61830;
inline constexpr int32_t kEnd = 61831;
}  // namespace key

// A button goes down, the wheel turns or a key is struck. Places are in pixels of whatever gets the event: a
// user area or a view.
struct InputEvent {
  enum Kind { kButton, kWheel, kKey };
  Kind kind = kButton;
  int x = 0, y = 0;
  int button = 1;  // 1 left, 2 right
  int qualifiers = 0;
  bool double_click = false;
  double wheel = 0;       // steps, positive away from the user
  int32_t key = 0;        // key::* or ASCII
  std::string text = {};  // what the key types, UTF-8

  bool IsPress(int which = 1) const { return kind == kButton && button == which; }
};

enum class Cursor : int32_t {
  kArrow = 1,
  kMeasure = 4,
  kMove = 13,
  kResizeAcross = 16,
  kResize = 18,
};

// The mouse while the button of a press stays down. Places are absolute, in the pixels of the press, and may
// lie outside the area.
//
//   for (MouseDrag drag(event); drag.Next();) SetWidth(start + drag.x - event.x);
//
// A loop that has to know how it ended declares the drag before it.
class MouseDrag {
 public:
  explicit MouseDrag(const InputEvent& press);

  // Waits for the next step. It also comes when nothing moved, a millisecond later, so that a list can scroll
  // while the pointer rests. False: the button is up, the user pressed Escape, or the mouse can't be read.
  bool Next();

  int x, y;
  int qualifiers;
  bool escaped = false;

 private:
  Point origin_;  // of the press's pixels, in the window's
};

// Where the mouse is now, in pixels of the window or view below it. Nothing when it can't be read.
struct PointerState {
  int x = 0, y = 0;
  bool pressed = false;  // the left button
};
std::optional<PointerState> ReadPointer();
std::optional<int> ReadQualifiers();

}  // namespace host
