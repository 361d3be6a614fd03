/*
 * Turns what the user does in the search window into changes of one search object and brings the
 * panes up to date from it. The query text leads: the brand and lumens controls rewrite their
 * condition in it, the search runs on the text, and the controls are then set from the outcome.
 * The layout has to exist before InitValues loads the catalogue and fills it. A different
 * catalogue found on a scene change goes through ShowCatalogue just like the first one.
 */
#include "windows/search/search_dialog.h"

#include <algorithm>

#include "projectordatabase/catalogue/lookups.h"
#include "projectordatabase/catalogue/service.h"
#include "projectordatabase/install/database_candidates.h"
#include "rules/search/list_choices.h"
#include "shell/projector_prefs.h"

namespace halvo {

using namespace search_gadget;
using host::Fit;

void ProjectorSearchDialog::CreateLayout() {
  SetTitle("Projector Search  [v7 - search and compare]");
  AddArea(kTitleBand, title_band_);
  LayOutControls();
  LayOutPages();
  Group(0, {.margins = {0, 10, 0, 0}});
  AddArea(kSeparator, separator_);
  EndGroup();
  Group(0, {.margins = {14, 8, 14, 10}});
  AddArea(kFooter, footer_);
  EndGroup();
}

void ProjectorSearchDialog::LayOutControls() {
  // The first label of the three rows has this width, the empty one before the chips too, so that
  // what follows them lines up.
  constexpr int kLabelWidth = 70;
  // Has no upper limit yet; ShowCatalogue sets one from the brightest value the search reports.
  constexpr host::NumberRange kLumens{.lowest = 0, .step = 500};

  constexpr int kGap = 10;

  // One column for each of the nine gadgets in the row, so the number has to change along with
  // them.
  Group(0, {.columns = 9, .margins = {14, 8, 14, 0}, .spacing = {kGap, 0}});
  AddText(0, "BRAND", {.width = kLabelWidth});
  AddCombo(kBrand, {}, {.width = 240});
  AddText(0, "LUMENS MIN");
  AddNumber(kLumensMin, kLumens, {.width = 65});
  AddSlider(kLumensMinSlider, kLumens, {Fit::kAcross, 180});
  AddText(0, "MAX");
  AddNumber(kLumensMax, kLumens, {.width = 65});
  AddSlider(kLumensMaxSlider, kLumens, {Fit::kAcross, 180});
  AddText(kResultCount, "", {Fit::kRight, 160});
  EndGroup();

  Group(0, {.columns = 3, .margins = {14, 7, 14, 0}, .spacing = {kGap, 0}});
  AddText(0, "SEARCH", {.width = kLabelWidth});
  AddEdit(kQuery);
  AddArea(kQueryButtons, query_buttons_, {Fit::kLeft});
  EndGroup();

  Group(0, {.columns = 2, .margins = {14, 7, 14, 0}, .spacing = {kGap, 0}});
  AddText(0, "", {.width = kLabelWidth});
  AddArea(kChips, chips_);
  EndGroup();
}

void ProjectorSearchDialog::LayOutPages() {
  // Opens a group without spacing, so that neighbouring panes touch. Each call needs its own
  // EndGroup further down.
  const auto group = [&](int32_t id, Fit fit, int columns = 1) {
    Group(id, {.columns = columns, .fit = fit, .spacing = {0, 0}});
  };
  Group(0, {.fit = Fit::kBoth, .margins = {14, 9, 14, 0}, .spacing = {0, 0}});
  AddArea(kTabs, tabs_);
  // Holds both pages in the same place; ShowTab hides one and shows the other.
  group(kPages, Fit::kBoth);

  group(kResultsPage, Fit::kBoth);
  AddArea(kGroupBy, group_by_);
  group(0, Fit::kBoth, 2);
  AddArea(kResults, results_, {Fit::kBoth});
  group(0, Fit::kDown);
  AddArea(kSpecificationsBand, specifications_);
  group(0, Fit::kBoth, 2);
  AddArea(kDetail, detail_, {Fit::kDown});
  AddArea(kLenses, lenses_, {Fit::kBoth});
  EndGroup();
  EndGroup();
  EndGroup();
  EndGroup();

  group(kComparePage, Fit::kBoth);
  AddArea(kCompareHeader, compare_header_);
  AddArea(kCompareTable, compare_table_, {Fit::kBoth});
  EndGroup();

  EndGroup();
  EndGroup();
}

bool ProjectorSearchDialog::InitValues() {
  shows_light_loss_ = CountsLensLightLoss();
  ShowCatalogue(quern::CurrentProjectorDatabase());
  ShowTab(SearchTab::kResults);
  if (database_loaded_) Focus(kQuery);
  return true;
}

void ProjectorSearchDialog::ShowCatalogue(quern::CatalogueHandle catalogue) {
  // Has to be noted before the handle is replaced below, after which it is no longer null.
  database_loaded_ = catalogue != nullptr;
  // Without a database there is an empty catalogue, which has nothing of an earlier one.
  if (!catalogue) catalogue = std::make_shared<const quern::ProjectorDatabase>("");
  search_.SetCatalogue(std::move(catalogue));
  title_band_.ShowVersion(quern::LocalDatabaseVersion(quern::ProjectorDatabasePath()));

  host::Choices brands;
  // The id of an entry is its place in search_.brands. ApplyBrandControl and SyncControlsWithQuery
  // count on that.
  for (const BrandChoice& brand : search_.brands) {
    brands.emplace_back(static_cast<int32_t>(brands.size()), brand.label);
  }
  SetChoices(kBrand, std::move(brands));
  for (const int32_t control : {kLumensMin, kLumensMax, kLumensMinSlider, kLumensMaxSlider}) {
    SetRange(control, {.lowest = 0, .highest = static_cast<double>(search_.lumens_max), .step = 500});
  }
  EnableControls();
  ApplySearchQuery();
  // Needed although the search was just applied: RefreshSearchDetail rebuilds the comparison only
  // for a different selection, and the same id may now stand for other data.
  RebuildCompare();
}

// Leaves Add to Scene alone, which depends on the selection and the tab and is decided in
// EnableAddToScene.
void ProjectorSearchDialog::EnableControls() {
  for (const int32_t control : {kQuery, kBrand, kLumensMin, kLumensMax, kLumensMinSlider, kLumensMaxSlider}) {
    Enable(control, database_loaded_);
  }
  query_buttons_.Enable(search_action::kPickField, database_loaded_);
  query_buttons_.Enable(search_action::kReset, database_loaded_);
  footer_.ShowStatus(
      database_loaded_ ? "" : "Projector database not found or unreadable. Check the plugin installation.");
}

void ProjectorSearchDialog::SceneChanged() {
  // One that arrives, or is updated, while the window is open. What can't be read for a moment stays.
  const quern::CatalogueHandle catalogue = quern::CurrentProjectorDatabase();
  // Compares the handles and not the contents, so a scene change with the same catalogue object
  // doesn't search again.
  if (catalogue && catalogue != search_.index->catalogue) ShowCatalogue(catalogue);
  if (std::exchange(shows_light_loss_, CountsLensLightLoss()) == shows_light_loss_) return;
  lenses_.Redraw();
  LayoutChanged();
}

bool ProjectorSearchDialog::Command(int32_t gadget, const host::Container& container) {
  switch (gadget) {
    case kQuery:
      ApplySearchQuery();
      return true;
    case kBrand:
      ApplyBrandControl();
      return true;
    case kLumensMin:
    case kLumensMax:
    case kLumensMinSlider:
    case kLumensMaxSlider:
      ApplyLumensControl(gadget);
      return true;
    default:
      return RunPaneAction(gadget, ReadPaneAction(container, kSearchActionKeys));
  }
}

std::string ProjectorSearchDialog::QueryText() const {
  return host::AsText(Get(kQuery));
}

void ProjectorSearchDialog::SetQueryText(const std::string& query) {
  Set(kQuery, query);
  ApplySearchQuery();
}

void ProjectorSearchDialog::ApplySearchQuery() {
  search_.ApplySearchQuery(QueryText());
  chips_.Redraw();
  // Scrolls to the top first, so that RevealSelected below has the last word on the position of
  // the list.
  ShowResults(true);
  results_.RevealSelected();
  RefreshSearchDetail();
  SyncControlsWithQuery();
}

// Each control rewrites its own condition only: the other may say more than its control can show.
void ProjectorSearchDialog::ApplyBrandControl() {
  const auto entry = static_cast<size_t>(host::AsInt(Get(kBrand)));
  // Only places from 1 to size - 1 name a brand. A negative value becomes a huge size_t and fails
  // the same test as one past the end.
  const std::string brand = entry > 0 && entry < search_.brands.size() ? search_.brands[entry].label : "";
  SetQueryText(SetQueryCondition(QueryText(), "brand", brand));
}

void ProjectorSearchDialog::ApplyLumensControl(int32_t changed) {
  // Both limits are read from the number fields, then the one that moved is read again from the
  // gadget that was used, since a slider and its field differ until the controls are synced.
  LumensRange range{host::AsInt(Get(kLumensMin)), host::AsInt(Get(kLumensMax))};
  const bool is_minimum = changed == kLumensMin || changed == kLumensMinSlider;
  (is_minimum ? range.minimum : range.maximum) = host::AsInt(Get(changed));
  // The minimum wins. From 5000 to 8000, raising the minimum to 9000 gives 9000 to 9000, and
  // lowering the maximum to 3000 gives 5000 to 5000.
  range.maximum = std::max(range.minimum, range.maximum);
  SetQueryText(SetQueryCondition(QueryText(), "lumens", LumensQueryValue(range, search_.lumens_max)));
}

// Gives the field and the slider of a limit the same value, which is why ApplyLumensControl can
// take the untouched limit from its field.
void ProjectorSearchDialog::SyncControlsWithQuery() {
  Set(kBrand, static_cast<int32_t>(search_.BrandOfControls()));
  const LumensRange range = search_.LumensOfControls();
  for (const int32_t control : {kLumensMin, kLumensMinSlider}) Set(control, range.minimum);
  for (const int32_t control : {kLumensMax, kLumensMaxSlider}) Set(control, range.maximum);
}

void ProjectorSearchDialog::ShowResults(bool from_top) {
  if (from_top) results_.ScrollTo({});
  results_.Redraw();
  group_by_.Redraw();
  tabs_.Redraw();
  Set(kResultCount, search_.ResultCountText());
}

void ProjectorSearchDialog::RefreshSearchDetail() {
  // ShowCatalogue puts an empty catalogue in place of none, so there is one to refer to here once
  // it has run.
  const quern::ProjectorDatabase& catalogue = *search_.index->catalogue;
  const quern::RowId selected = search_.selected_projector_id;
  // The exchange returns the projector shown before. Going from 12 to 15 is new, while another
  // search that keeps 15 selected isn't and leaves the comparison as it was.
  const bool is_new = std::exchange(shown_projector_id_, selected) != selected;
  // Null if the catalogue lacks the selected id; the detail pane then gets no rows.
  const quern::ProjectorRow* projector = quern::FindProjector(catalogue, selected);
  detail_.Show(projector ? BuildSpecDetail(catalogue, *projector, search_.conflict_rows)
                         : std::vector<SpecDetailRow>(),
               is_new);
  lenses_.Show(BuildLensPane(catalogue, selected, search_.lens_rows, search_.selected_lens_id), is_new);
  if (is_new) RebuildCompare();  // which marks the selection
  EnableAddToScene();
}

// What would be added has to be in sight on the tab.
void ProjectorSearchDialog::EnableAddToScene() {
  const bool shown =
      tabs_.Shown() == SearchTab::kResults || IsPinned(search_.settings, search_.selected_projector_id);
  // On the compare tab the selection has to be pinned to count as shown. A change of tab and a
  // change of selection can both alter the answer, so ShowTab and RefreshSearchDetail each end
  // with this method.
  footer_.Enable(search_action::kAddToScene, shown && search_.CanAddToScene());
}

// The table is built from the catalogue, the pins, the selection and the differences switch, so a
// change to one of them has to be followed by this call.
void ProjectorSearchDialog::RebuildCompare() {
  compare_header_.Show(differences_only_);
  compare_table_.SetCompareRows(BuildCompareTable(*search_.index->catalogue, search_.settings.pinned_ids,
                                                  search_.selected_projector_id, differences_only_));
}

void ProjectorSearchDialog::ShowTab(SearchTab tab) {
  Hide(kResultsPage, tab != SearchTab::kResults);
  Hide(kComparePage, tab != SearchTab::kCompare);
  // Has to come before EnableAddToScene, which asks this pane for the shown tab.
  tabs_.Show(tab);
  EnableAddToScene();
}

}  // namespace halvo
