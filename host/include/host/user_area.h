#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "host/canvas.h"
#include "host/container.h"
#include "host/input.h"

namespace host {

class AreaGadget;
class Dialog;

// A rectangle of a window that the module draws and that takes input. The module owns it: it may outlive its
// dialog, and leaves it by itself when it dies. All places are in its own pixels.
class UserArea {
 public:
  UserArea() = default;
  virtual ~UserArea();
  UserArea(const UserArea&) = delete;
  UserArea& operator=(const UserArea&) = delete;

  // Asked at every layout.
  virtual Size MinSize() { return {}; }
  // The whole area, on a canvas of its size in the colour of the window.
  virtual void Draw(Canvas&) {}
  // True when it used the event. Keys come while it has the focus, which a press gives it.
  virtual bool Input(const InputEvent&) { return false; }
  // Also before its window closes.
  virtual void FocusLeft() {}
  virtual std::optional<Cursor> CursorAt(int /*x*/, int /*y*/) { return std::nullopt; }
  // In milliseconds; 0: no timer.
  virtual int TickPeriod() const { return 0; }
  virtual void Tick() {}
  virtual void SceneChanged() {}

  int Width() const { return size_.width; }
  int Height() const { return size_.height; }
  // Of where it stands in its dialog; 0 and none while that is closed.
  int32_t GadgetId() const;
  Dialog* GetDialog() const;

  bool HasFocus() const;
  void TakeFocus();
  // Where the mouse is, also outside the area. Nothing when it can't be read or is not in this window.
  std::optional<Point> Pointer() const;
  // How much of it a scrolling host shows. Nothing when the host can't tell, as this one.
  std::optional<int> VisibleHeight() const { return std::nullopt; }

  // Marks it. It is drawn before the user or a timer does anything more.
  void Redraw() { marked_ = true; }
  void LayoutChanged();
  // To its dialog's Command, which has run when this returns. False when it declined or there is none.
  bool SendAction(const Container& action);

  // What it shows, at its size in the dialog, or alone at any other.
  std::unique_ptr<Bitmap> Paint();
  std::unique_ptr<Bitmap> Paint(Size size);
  // What it has written there.
  std::vector<Canvas::Text> Texts();

 private:
  friend class AreaGadget;
  void DrawIfMarked();

  AreaGadget* place_ = nullptr;
  Size size_;
  bool marked_ = true;
  std::unique_ptr<Canvas> drawn_;
};

}  // namespace host
