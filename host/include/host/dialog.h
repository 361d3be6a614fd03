#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "host/container.h"
#include "host/input.h"

namespace host {

class Bitmap;
class Gadget;
class UserArea;
class Window;

// How a gadget uses the room of its cell. Across and down also let the cell grow with the window.
enum class Fit { kLeft, kRight, kAcross, kDown, kBoth };

// Lengths of a layout are pixels at 100 %.
struct Cell {
  Fit fit = Fit::kLeft;
  int width = 0, height = 0;  // at least
};

struct Margins {
  int left = 0, top = 0, right = 0, bottom = 0;
};

struct GroupStyle {
  int columns = 1;
  Fit fit = Fit::kAcross;
  Margins margins = {};
  Size spacing = {8, 4};
  std::string title = {};  // with a frame around the group
  bool scrolls = false;    // up and down, when it has no more than `height` or the window leaves it less
  int height = 0;
};

struct NumberRange {
  double lowest = -1e9, highest = 1e9;
  int decimals = 0;  // 0: the user enters whole numbers, which arrive as int32_t
  double step = 1;   // of the arrow keys and of a slider
};

using Choices = std::vector<std::pair<int32_t, std::string>>;

// The rows of a list, of any length: only those in sight are asked for.
class ListRows {
 public:
  virtual ~ListRows() = default;
  virtual int Count() const = 0;
  virtual std::string Text(int row) const = 0;
  virtual bool IsSelected(int row) const = 0;
  virtual void Click(int row, const InputEvent& event) = 0;
};

// A window with gadgets. The object outlives its window: each opening lays out new gadgets. It may close
// itself, or rebuild the group of the gadget that calls it, at any time.
class Dialog {
 public:
  Dialog() = default;
  virtual ~Dialog();
  Dialog(const Dialog&) = delete;
  Dialog& operator=(const Dialog&) = delete;

  // At 100 %; larger if the gadgets need it. True also when it is open already, and then nothing changes.
  bool Open(int32_t id, Size size);
  // Returns after it was closed.
  bool OpenModal(int32_t id, Size size);
  // As the user's saved layout asks for, at the size that the layout remembers.
  bool Restore(int32_t id, void* token);
  void Close();
  bool IsOpen() const { return window_ != nullptr; }

  void SetTitle(std::string title);
  std::string Title() const;

  // Layout: gadgets fill the columns of the group that is open. Only within CreateLayout, and after Flush.
  void Group(int32_t id, const GroupStyle& style = {});
  void EndGroup();
  void AddText(int32_t id, std::string text, const Cell& cell = {});
  void AddEdit(int32_t id, const Cell& cell = {Fit::kAcross});
  void AddNumber(int32_t id, const NumberRange& range, const Cell& cell = {Fit::kAcross});
  void AddSlider(int32_t id, const NumberRange& range, const Cell& cell = {Fit::kAcross});
  void AddCombo(int32_t id, Choices choices, const Cell& cell = {Fit::kAcross});
  void AddCheckbox(int32_t id, std::string text, const Cell& cell = {});
  void AddButton(int32_t id, std::string text, const Cell& cell = {});
  void AddSeparator();
  void AddArea(int32_t id, UserArea& area, const Cell& cell = {Fit::kAcross});
  // False when the host has no lists. The rows have to outlive the gadget.
  bool AddList(int32_t id, ListRows& rows, const Cell& cell = {Fit::kBoth});
  // Takes everything out of a group; new gadgets then go there.
  void Flush(int32_t group);
  // Asks everything for its size again, before the window is next seen.
  void LayoutChanged();

  // Values by gadget: a text (also the label of a button), a number, a choice, a truth value. A gadget that
  // isn't there has no value and takes none. Setting one never calls Command.
  Value Get(int32_t id) const;
  void Set(int32_t id, const Value& value);
  void SetRange(int32_t id, const NumberRange& range);
  void SetChoices(int32_t id, Choices choices);
  void Enable(int32_t id, bool on = true);
  void Hide(int32_t id, bool hidden = true);
  void Focus(int32_t id);
  // The rows of a list changed; the given one has to be in sight.
  void UpdateList(int32_t id, int visible_row = -1);

  // What the window shows. Null when it is closed.
  std::unique_ptr<Bitmap> Paint();

 protected:
  // The user pressed Enter and nothing else wanted the key.
  static constexpr int32_t kOk = 1;

  virtual void CreateLayout() = 0;
  // After the layout. False: the window doesn't open.
  virtual bool InitValues() { return true; }
  // The user changed a gadget: texts at every key, numbers with Enter, when the focus leaves and while a
  // slider moves. An area's own action comes with its container. True when handled.
  virtual bool Command(int32_t /*gadget*/, const Container& /*action*/) { return false; }
  // Before the gadget that has the focus.
  virtual bool Key(const InputEvent&) { return false; }
  // In milliseconds; 0: no timer.
  virtual int TickPeriod() const { return 0; }
  virtual void Tick() {}
  virtual void SceneChanged() {}

 private:
  friend class AttributePage;
  friend class CustomGui;
  friend class Window;
  Gadget* Find(int32_t id) const;

  std::shared_ptr<Window> window_;  // while it is open
};

}  // namespace host
