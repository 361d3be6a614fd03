#pragma once

#include <optional>

#include "host/bitmap.h"
#include "windows/group.h"
#include "windows/ticker.h"

namespace host {

// What a dialog has while it is open.
class Window : public std::enable_shared_from_this<Window> {
 public:
  Window(Dialog& dialog, int32_t id, Size asked);
  ~Window();
  // Has the dialog lay out its gadgets and fill them. False: it doesn't want to open.
  bool Build();
  // The dialog closes it, or dies.
  void Leave();

  int32_t Id() const { return id_; }
  Dialog* GetDialog() const { return dialog_; }
  std::string title;
  bool is_modal = false;
  // What may die under one of its own callbacks, beside the window: whoever calls back holds it.
  std::weak_ptr<void> owner;
  [[nodiscard]] std::array<std::shared_ptr<void>, 2> Hold() { return {shared_from_this(), owner.lock()}; }

  void Resize(Size asked);
  const Size& CurrentSize();
  void LayoutChanged() { is_laid_out_ = false; }
  void LookChanged();

  // Where new gadgets go.
  void Add(std::shared_ptr<Gadget> gadget);
  void OpenGroup(std::shared_ptr<GroupGadget> group);
  void CloseGroup();
  void Flush(int32_t group);
  // None for id 0, which many gadgets may have.
  Gadget* Find(int32_t id);

  Gadget* Focus() const { return focus_; }
  void SetFocus(Gadget* gadget);
  void Forget(const Gadget& gadget) {
    if (focus_ == &gadget) focus_ = nullptr;
  }

  // The one way in for what the user does. Places are the window's pixels.
  bool Input(const InputEvent& event);
  Cursor CursorAt(Point place);
  std::optional<Point> Pointer() const;
  bool SendCommand(int32_t gadget, const Container& action);
  void SceneChanged();

  // Lays out what changed and draws the marked areas.
  void Prepare();
  std::unique_ptr<Bitmap> Paint();

 private:
  bool KeyInput(const InputEvent& event);
  void FocusNext(bool backwards);
  void LayOut();

  Dialog* dialog_;
  const int32_t id_;
  Size asked_;  // at 100 %
  Size size_;
  std::shared_ptr<GroupGadget> root_;
  std::vector<std::shared_ptr<GroupGadget>> open_groups_;
  Gadget* focus_ = nullptr;
  bool is_laid_out_ = false;
  Ticker ticker_;
};

// All that are open, in the order in which they were opened.
std::vector<std::shared_ptr<Window>> OpenWindows();

// Before an event, a step of a drag, a tick or a picture: zones and caret places come from drawing.
void DrawMarkedAreas();

}  // namespace host
