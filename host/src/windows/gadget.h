#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "host/canvas.h"
#include "host/dialog.h"
#include "windows/rectangle.h"

namespace host {

class Window;

// One thing in a window. Places are the window's pixels; events come in the gadget's own.
//
// Whoever calls into the module holds the gadget: its own callback may take it out of the window, which
// then is none.
class Gadget : public std::enable_shared_from_this<Gadget> {
 public:
  Gadget(int32_t id, const Cell& cell) : id_(id), cell_(cell) {}
  virtual ~Gadget() = default;

  int32_t Id() const { return id_; }
  const Cell& GetCell() const { return cell_; }
  const Rectangle& Frame() const { return frame_; }
  Window* GetWindow() const { return window_; }
  Gadget* Parent() const { return parent_; }

  bool enabled = true;
  bool hidden = false;
  // Also by the groups around it.
  bool IsInSight() const;
  bool IsUsable() const;

  // The room that it needs, with what its cell asks for.
  Size Need();
  virtual void Place(const Rectangle& frame) { frame_ = frame; }
  // Within `seen`, which is where the groups around it let it show.
  void Paint(Canvas& canvas, const Rectangle& seen);

  virtual Value Get() const { return {}; }
  virtual void Set(const Value&) {}
  virtual void SetRange(const NumberRange&) {}
  virtual void SetChoices(Choices) {}
  virtual void Update(int /*visible_row*/) {}
  // What a user does to give it that value. False when a user can't.
  virtual bool Change(const Value&) { return false; }

  virtual bool TakesFocus() const { return false; }
  virtual void FocusCame() {}
  virtual void FocusLeft() {}
  virtual bool Input(const InputEvent&) { return false; }
  virtual std::optional<Cursor> CursorAt(Point) { return std::nullopt; }

  // Whatever it shows that is drawn before the window is.
  virtual void Prepare() {}
  virtual void SceneChanged() {}
  virtual void LookChanged() {}

  virtual void Enter(Window& window, Gadget* parent);
  virtual void Leave();
  // Itself and what it holds, until one of them is the one.
  virtual Gadget* Find(const std::function<bool(Gadget&)>& is_it);
  // The foremost in sight there.
  virtual Gadget* At(Point place);

 protected:
  virtual Size OwnNeed() = 0;
  virtual void Draw(Canvas& canvas, const Rectangle& seen) = 0;
  void SendCommand();
  bool HasFocus() const;

 private:
  const int32_t id_;
  const Cell cell_;
  Rectangle frame_;
  Window* window_ = nullptr;
  Gadget* parent_ = nullptr;
};

}  // namespace host
