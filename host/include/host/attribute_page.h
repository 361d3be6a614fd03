#pragma once

#include <memory>
#include <vector>

#include "host/dialog.h"

namespace host {

class AttributePage;
class Document;
class Object;
struct Registration;

// Shows one parameter of a custom type among the attributes of the selected objects. The host creates it with
// the factory that was registered for the element's GUI.
class CustomGui : public Dialog {
 public:
  // `mixed`: the selected objects have different ones, and this is the first.
  virtual void SetValue(const Value& value, bool mixed) = 0;
  virtual Value GetValue(bool& mixed) const = 0;
  // At 100 %.
  virtual Size PreferredSize() = 0;

 protected:
  // The user changed it. In a drag this comes at every step, and once with false at its end.
  void SendValue(const Value& value, bool in_drag = false);
  // Its preferred size is another one now.
  void SendLayoutChanged();

 private:
  friend class AttributePage;
  AttributePage* page_ = nullptr;
  int32_t parameter_ = 0;
};

// The custom elements of the selected objects of one type. It follows the selection and the scene whenever
// the main loop runs. Ordinary elements are not shown.
class AttributePage {
 public:
  AttributePage(Document& document, int32_t type);
  ~AttributePage();
  AttributePage(const AttributePage&) = delete;
  AttributePage& operator=(const AttributePage&) = delete;

  // At 100 %, for all of them; 0: each as it prefers.
  void SetWidth(int width);

  // None when no object is selected, or its description hides the parameter.
  CustomGui* Gui(int32_t parameter) const;
  std::unique_ptr<Bitmap> Paint();

 private:
  friend class CustomGui;
  struct Row {
    int32_t parameter;
    int32_t gui_id;
    std::string name;
    std::shared_ptr<CustomGui> gui;
  };

  std::vector<Object*> Objects() const;
  void Update();
  void ShowValue(const Row& row, const std::vector<Object*>& objects);
  Row MakeRow(int32_t parameter, const Registration& gui, std::string name);
  Size SizeOf(CustomGui& gui) const;
  void Edit(int32_t parameter, const Value& value, bool in_drag);
  void StartDrag(Document& document);
  void EndDrag();

  const uint64_t document_;  // which may be closed before the page is
  const int32_t type_;
  int width_ = 0;
  std::vector<Link> dragged_;  // what a running gesture edits, whatever becomes of the selection
  std::vector<Row> rows_;
  std::shared_ptr<void> listener_;
};

}  // namespace host
