/*
 * Filters the catalogue rows as the user types and remembers the one that is chosen. InitValues
 * fills rows_ once; ApplyFilter then rebuilds shown_, which maps each visible line to its row. The
 * selection counts lines, while the final choice is a position in rows_, so Chosen doesn't depend
 * on the filter.
 */
#include "windows/catalog/catalog_dialog.h"

#include <algorithm>

#include "projectordatabase/catalogue/service.h"

namespace halvo {

void CatalogDialog::CreateLayout() {
  SetTitle("Projector Catalog");
  Group(0, {.fit = host::Fit::kBoth, .margins = {6, 6, 6, 6}, .spacing = {0, 4}});
  AddEdit(kSearchField);
  AddList(kList, *this, {.fit = host::Fit::kBoth, .height = 320});
  AddText(kStatus, "", {host::Fit::kAcross});
  EndGroup();
}

bool CatalogDialog::InitValues() {
  const quern::CatalogueHandle catalogue = quern::CurrentProjectorDatabase();
  if (catalogue) rows_ = BuildCatalogRows(*catalogue);
  ApplyFilter("");
  Focus(kSearchField);
  return true;
}

bool CatalogDialog::Command(int32_t gadget, const host::Container&) {
  if (gadget == kOk) {
    Choose(selected_);
  } else if (gadget == kSearchField) {
    ApplyFilter(host::AsText(Get(kSearchField)));
  } else {
    return false;
  }
  return true;
}

bool CatalogDialog::Key(const host::InputEvent& event) {
  if (event.key != host::key::kDown && event.key != host::key::kUp) return false;
  const int step = event.key == host::key::kDown ? 1 : -1;
  Select(std::clamp(selected_ + step, 0, std::max(0, Count() - 1)));
  return true;
}

void CatalogDialog::Click(int line, const host::InputEvent& event) {
  if (event.IsPress()) Choose(line);
}

void CatalogDialog::ApplyFilter(const std::string& query) {
  const std::vector<std::string> words = TokenizeCatalogQuery(query);
  shown_.clear();
  for (size_t i = 0; i < rows_.size(); ++i) {
    if (MatchesAllTokens(rows_[i].search_text, words)) shown_.push_back(i);
  }
  // The old line may now stand for another row, so the selection returns to the top.
  Select(shown_.empty() ? -1 : 0);

  const std::string all = std::to_string(rows_.size()) + " projectors";
  if (rows_.empty()) {
    Set(kStatus, "No projector database yet. \"Force Database Update\" fetches it.");
  } else {
    Set(kStatus, words.empty() ? all : std::to_string(shown_.size()) + " of " + all);
  }
}

void CatalogDialog::Select(int line) {
  selected_ = std::min(line, Count() - 1);
  UpdateList(kList, selected_);
}

void CatalogDialog::Choose(int line) {
  // Only the first choice counts. OK on an empty list passes -1 and leaves the window open.
  if (chosen_ || line < 0 || line >= Count()) return;
  chosen_ = shown_[static_cast<size_t>(line)];
  Close();
}

}  // namespace halvo
