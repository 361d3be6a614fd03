#pragma once

#include <optional>
#include <string>
#include <vector>

#include "host/dialog.h"
#include "rules/search/catalog_rows.h"

namespace halvo {

// A search field above the list of all models. It closes as soon as one is chosen.
class CatalogDialog final : public host::Dialog, private host::ListRows {
 public:
  static constexpr int32_t kSearchField = 1000, kList = 1001, kStatus = 1002;

  // Nothing when the user closed the window.
  const CatalogRow* Chosen() const { return chosen_ ? &rows_[*chosen_] : nullptr; }

 protected:
  void CreateLayout() override;
  bool InitValues() override;
  bool Command(int32_t gadget, const host::Container& action) override;
  bool Key(const host::InputEvent& event) override;

 private:
  int Count() const override { return static_cast<int>(shown_.size()); }
  std::string Text(int line) const override { return rows_[shown_[static_cast<size_t>(line)]].text; }
  bool IsSelected(int line) const override { return line == selected_; }
  void Click(int line, const host::InputEvent& event) override;

  void ApplyFilter(const std::string& query);
  void Select(int line);
  void Choose(int line);

  std::vector<CatalogRow> rows_;
  std::vector<size_t> shown_;  // positions in rows_
  int selected_ = -1;          // line
  std::optional<size_t> chosen_;
};

}  // namespace halvo
