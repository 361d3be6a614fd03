// What clicks in the panes of the search window do, and its menus.
#include <algorithm>

#include "host/application.h"
#include "host/main_loop.h"
#include "host/questions.h"
#include "projectordatabase/catalogue/lookups.h"
#include "rules/search/list_choices.h"
#include "windows/catalog/add_projector.h"
#include "windows/search/search_dialog.h"

namespace halvo {
namespace {

// True once the job is queued; the scene has the projector when it has run.
bool AddProjectorFromSearch(const quern::ProjectorDatabase& catalogue, quern::RowId projector,
                            quern::RowId lens) {
  // The row supplies the brand for the pick. An id that isn't in the catalogue, zero included,
  // ends the attempt before anything is queued.
  const quern::ProjectorRow* row = quern::FindProjector(catalogue, projector);
  if (!row || !host::ActiveDocument()) return false;
  PickedProjector pick{.brand_id = row->IdBrand, .projector_id = projector};
  // The lens is optional. Without a relation between this projector and this lens, the pick goes
  // out with neither lens nor throw ratio.
  if (const quern::LensRelation* relation = quern::FindRelation(catalogue, projector, lens)) {
    pick.lens_id = lens;
    pick.throw_ratio = relation->CommercialRatioMin;
  }
  // The name is composed now and the pick is copied into the job, so neither depends on the
  // dialog, which closes right afterwards. The document is asked for again inside, since the
  // active one can change or go before the job runs.
  return host::PostJob([pick, name = ComposeProjectorObjectName(pick)] {
    if (host::Document* document = host::ActiveDocument()) CreateProjectorInDocument(*document, name, pick);
  });
}

// Both share a menu with the column entries, which are numbered 900600 plus the column id, so
// listable columns can't have the ids 27 and 28.
constexpr int32_t kAddAll = 900627, kRemoveAll = 900628;

}  // namespace

// False means that nothing was done: the action is unknown, or the database isn't loaded yet. An
// action whose index is out of range still counts as handled.
bool ProjectorSearchDialog::RunPaneAction(int32_t gadget, const PaneAction& action) {
  using namespace search_action;
  // Tested first, so that a right click never sets off the action of the zone below it. Outside
  // the results it is swallowed.
  if (action.right_button) {
    if (gadget == search_gadget::kResults && database_loaded_) ShowColumnPicker();
    return true;
  }
  // The cases below work on the search and its catalogue, so until those are loaded only closing
  // is let through.
  if (!database_loaded_ && action.action != kClose) return false;

  ResultListSettings& settings = search_.settings;
  const int32_t value = action.value;
  // Sorting and regrouping ask for the list from its top, while folding a group or widening a
  // column passes false.
  const auto rebuild_list = [&](bool from_top) {
    search_.RebuildResultList();
    ShowResults(from_top);
  };
  switch (action.action) {
    case kRemoveTerm: {
      // Of the text as it stands: a field that was just inserted hasn't been searched for yet.
      const std::vector<SearchQueryToken> terms = TokenizeSearchQuery(QueryText());
      // The index dates from when the chips were drawn, and the text may have lost terms since.
      // With two terms left, a value of 2 does nothing.
      if (value >= 0 && value < std::ssize(terms)) {
        SetQueryText(QueryTextWithoutToken(terms, static_cast<size_t>(value)));
      }
      break;
    }
    case kShowTab:
      ShowTab(static_cast<SearchTab>(value));
      break;
    case kSelectProjector:
      SelectProjector(value);
      // The selection has to come first, because AddToScene takes the projector and lens from
      // search_.
      if (action.double_click) AddToScene();
      break;
    case kTogglePin:
      PinProjector(value, !IsPinned(settings, value));
      break;
    case kUnpin:
      PinProjector(value, false);
      break;
    case kSelectLens:
      SelectLens(value);
      if (action.double_click) AddToScene();
      break;
    case kSort:
      SortByColumn(settings, value);
      rebuild_list(true);
      break;
    case kRemoveGroupLevel:
      RemoveGroupLevel(settings, value);
      rebuild_list(true);
      break;
    case kAddGroupLevel:
      AddTreeLevel();
      break;
    case kToggleGroup:
      // The number refers to the list as last built. It is turned into the group's path before the
      // rebuild replaces that list.
      if (value >= 0 && value < std::ssize(search_.list.group_paths)) {
        ToggleGroup(settings, search_.list.group_paths[static_cast<size_t>(value)]);
        rebuild_list(false);
      }
      break;
    case kToggleDifferences:
      differences_only_ = !differences_only_;
      RebuildCompare();
      break;
    case kSetColumnWidth:
      if (value >= 0 && value < std::ssize(settings.column_widths)) {
        settings.column_widths[static_cast<size_t>(value)] = action.second_value;
        rebuild_list(false);
      }
      break;
    case kResizeDetail:
      CommitDetailResize(static_cast<DetailEdge>(value), action.second_value);
      break;
    case kPreviewDetailWidth:
      PreviewDetailResize(static_cast<DetailEdge>(value), action.second_value);
      break;
    case kClose:
      Close();
      break;
    case kAddToScene:
      AddToScene();
      break;
    case kPickField:
      ShowFieldPicker();
      break;
    case kReset:
      ResetSearch();
      break;
    default:
      return false;
  }
  return true;
}

void ProjectorSearchDialog::SelectProjector(quern::RowId projector) {
  // Real rows have ids from 1 up; anything else leaves the selection as it was.
  if (projector <= 0) return;
  search_.SelectSearchProjector(projector);
  results_.Redraw();
  RefreshSearchDetail();
}

void ProjectorSearchDialog::SelectLens(quern::RowId lens) {
  if (lens <= 0) return;
  search_.SelectLens(lens);
  RefreshSearchDetail();
}

// Settings change first, then the list is rebuilt and shown, so that the results, the comparison
// and the button all follow the new pins.
void ProjectorSearchDialog::PinProjector(quern::RowId projector, bool pinned) {
  SetPinned(search_.settings, projector, pinned);
  search_.RebuildResultList();
  ShowResults(false);
  RebuildCompare();
  EnableAddToScene();
}

// Needs a loaded catalogue, which RunPaneAction has checked for its own calls. The window closes
// only if the job was queued; otherwise it stays open with its selection.
void ProjectorSearchDialog::AddToScene() {
  if (AddProjectorFromSearch(*search_.index->catalogue, search_.selected_projector_id,
                             search_.selected_lens_id)) {
    Close();
  }
}

// A line where the edge will be: within the pane itself, or within the neighbour that it grows into.
void ProjectorSearchDialog::PreviewDetailResize(DetailEdge edge, int width) {
  // All three start without a marker and all three are set below, so a line left in one pane goes
  // away once the drag crosses into another.
  int in_results = MarkedPane::kNoMarker, in_detail = in_results, in_lenses = in_results;
  const int growth = width - detail_.Width();
  // With the detail 300 wide, dragging its right edge to 340 puts the line at 40 in the lenses,
  // and to 260 at 260 in the detail. For the left edge, with results 500 wide, 340 gives 460 in
  // the results and 260 gives 40 in the detail.
  if (edge == DetailEdge::kRight) {
    (growth > 0 ? in_lenses : in_detail) = growth > 0 ? growth : width;
  } else {
    (growth > 0 ? in_results : in_detail) = growth > 0 ? results_.Width() - growth : -growth;
  }
  results_.ShowMarker(in_results);
  detail_.ShowMarker(in_detail);
  lenses_.ShowMarker(in_lenses);
}

void ProjectorSearchDialog::CommitDetailResize(DetailEdge edge, int width) {
  for (MarkedPane* pane : {static_cast<MarkedPane*>(&results_), static_cast<MarkedPane*>(&detail_),
                           static_cast<MarkedPane*>(&lenses_)}) {
    pane->ShowMarker(MarkedPane::kNoMarker);
  }
  // The right edge lies between detail and lenses, the left one between detail and results.
  int lens_width = lenses_.Width();
  // The lenses give up what the detail gains: from 300 and 250, a detail of 340 leaves them 210.
  // At their minimum they stop shrinking, so the two together then become wider.
  if (edge == DetailEdge::kRight) {
    lens_width = std::max(ScalePx(160), lens_width + detail_.Width() - width);
  }
  SetDetailWidths(std::max(ScalePx(120), width), lens_width);
}

// Both widths are set before the one layout pass, so no layout sees a new width beside an old one.
void ProjectorSearchDialog::SetDetailWidths(int detail, int lenses) {
  detail_.SetOwnWidth(detail);
  lenses_.SetOwnWidth(lenses);
  LayoutChanged();
}

void ProjectorSearchDialog::AddTreeLevel() {
  const std::vector<int32_t>& levels = search_.settings.group_columns;
  // The message spells out the limit, so it has to be changed along with kMostGroupLevels.
  if (levels.size() >= kMostGroupLevels) {
    host::ShowMessage("Three levels is as deep as the tree goes. Drop one to add another.");
    return;
  }
  // The offset carries the column id through the menu: column 7 becomes 900207, and subtracting
  // gives 7 again.
  constexpr int32_t kFirstColumn = 900200;
  std::vector<host::MenuItem> menu;
  for (const SearchColumn& column : SearchColumnTable()) {
    if (column.id == search_column::kModel || std::ranges::find(levels, column.id) != levels.end()) continue;
    menu.push_back({.id = kFirstColumn + column.id, .text = column.label});
  }
  const auto chosen = host::ChooseFromMenu(menu);
  if (!chosen) return;
  AddGroupLevel(search_.settings, *chosen - kFirstColumn);
  search_.RebuildResultList();
  ShowResults(true);
}

void ProjectorSearchDialog::ShowColumnPicker() {
  constexpr int32_t kFirstColumn = 900600;
  const std::vector<int32_t>& shown = search_.settings.visible_columns;
  std::vector<host::MenuItem> menu{{.id = kAddAll, .text = "Add all"},
                                   {.id = kRemoveAll, .text = "Remove all"}};
  for (const SearchColumn& column : SearchColumnTable()) {
    if (!column.listable) continue;
    const bool is_shown = std::ranges::find(shown, column.id) != shown.end();
    menu.push_back(
        {.id = kFirstColumn + column.id, .text = std::string(is_shown ? "\u2022 " : "") + column.label});
  }
  const auto chosen = host::ChooseFromMenu(menu);
  if (!chosen) return;
  // The two fixed entries are tested before the subtraction, which would otherwise turn them into
  // columns 27 and 28.
  if (*chosen == kAddAll) {
    ShowAllColumns(search_.settings);
  } else if (*chosen == kRemoveAll) {
    HideAllColumns(search_.settings);
  } else {
    ToggleColumn(search_.settings, *chosen - kFirstColumn);
  }
  search_.RebuildResultList();
  ShowResults(*chosen == kAddAll || *chosen == kRemoveAll);
}

void ProjectorSearchDialog::ShowFieldPicker() {
  constexpr int32_t kFirstField = 900100;
  std::vector<host::MenuItem> menu{{.id = 900001, .text = "Projector - Text"},
                                   {.id = 900002, .text = "Projector - Numbers"},
                                   {.id = 900003, .text = "Projector - Options"},
                                   {.id = 900004, .text = "Lenses"}};
  for (const SearchField& field : SearchFieldTable()) {
    // The field's type is the position of its submenu, so the four entries above have to stay in
    // the order of that enum.
    menu[static_cast<size_t>(field.type)].items.push_back(
        {.id = kFirstField + field.id, .text = std::string(field.key) + ":   " + field.description});
  }
  const auto chosen = host::ChooseFromMenu(menu);
  if (!chosen) return;
  // The id is used as a position here, so each field's id has to equal its place in
  // SearchFieldTable.
  const SearchField& field = SearchFieldTable()[static_cast<size_t>(*chosen - kFirstField)];
  Set(search_gadget::kQuery, AppendFieldToQuery(QueryText(), field.key));
  Focus(search_gadget::kQuery);
}

void ProjectorSearchDialog::ResetSearch() {
  // The search is cleared first, so the comparison and results below are made from the empty
  // state.
  search_.ResetSearch();
  differences_only_ = false;
  SetQueryText("");
  SetDetailWidths(0, 0);
  RebuildCompare();
  ShowTab(SearchTab::kResults);
}

}  // namespace halvo
