#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "host/custom_gui.h"
#include "host/description.h"

namespace host {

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
