#pragma once

#include <memory>
#include <vector>

#include "host/description.h"
#include "host/dialog.h"

namespace host {

class AttributePage;
class Document;
class Object;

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

// The attributes of the selected objects of one type, as the first of them describes itself. It follows the
// selection and the scene whenever the main loop runs. Each field has the number of its parameter; one whose
// value differs among the objects is empty.
class AttributePage final : public Dialog {
 public:
  AttributePage(Document& document, int32_t type);
  ~AttributePage() override;

  // Of the module's own gadgets, at 100 %.
  void SetWidth(int width);

  // None when no object is selected, or its description hides the parameter.
  CustomGui* Gui(int32_t parameter) const;

 private:
  friend class CustomGui;
  struct Row {
    DescriptionElement element;
    std::shared_ptr<CustomGui> gui;  // of a custom one
  };

  void CreateLayout() override;
  bool InitValues() override;
  bool Command(int32_t gadget, const Container& action) override;
  void SceneChanged() override;

  std::vector<Object*> Objects() const;
  std::vector<Row> RowsOf(Object& object) const;
  void Update();
  void Rebuild(std::vector<Row> rows);
  void AddRows(int32_t group);
  void AddField(const DescriptionElement& element);
  std::shared_ptr<CustomGui> MakeGui(const DescriptionElement& element);
  Size SizeOf(CustomGui& gui) const;
  void Rename(DescriptionElement& element, DescriptionElement now);
  void ShowRow(const Row& row, const std::vector<Object*>& objects);
  void Edit(int32_t parameter, const Value& value, bool in_drag);
  void StartDrag(Document& document);
  void EndDrag();

  const uint64_t document_;  // which may be closed before the page is
  const int32_t type_;
  int width_ = 400;
  std::vector<Link> shown_;    // the objects, which edits go to
  std::vector<Link> dragged_;  // those that a running gesture edits, whatever becomes of the selection
  std::vector<Row> rows_;
};

}  // namespace host
