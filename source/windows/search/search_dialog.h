/*
 * Declares the search window around one search object, which holds the query's outcome, the
 * selection and the settings. Some panes are constructed from that object, while the detail, lens
 * and compare panes are handed finished rows. Host callbacks and pane actions change the search,
 * and the refresh methods then update the panes.
 */
#pragma once

#include <string>

#include "host/dialog.h"
#include "projectordatabase/catalogue/service.h"
#include "rules/search/projector_search.h"
#include "windows/search/compare_panes.h"
#include "windows/search/detail_panes.h"
#include "windows/search/result_list_pane.h"
#include "windows/search/search_bars.h"

namespace halvo {

// Finds a model of the catalogue and puts it into the scene. Pins, grouping, columns, selection and widths
// outlive the window; the query doesn't.
class ProjectorSearchDialog final : public host::Dialog {
 protected:
  void CreateLayout() override;
  bool InitValues() override;
  bool Command(int32_t gadget, const host::Container& action) override;
  void SceneChanged() override;

 private:
  void LayOutControls();
  void LayOutPages();
  void EnableControls();
  void EnableAddToScene();
  void ShowCatalogue(quern::CatalogueHandle catalogue);  // null: there is none

  std::string QueryText() const;
  void SetQueryText(const std::string& query);  // and searches for it
  void ApplySearchQuery();
  void ApplyBrandControl();
  void ApplyLumensControl(int32_t changed);
  void SyncControlsWithQuery();

  // Each shows what the search now has.
  void ShowResults(bool from_top);
  void RefreshSearchDetail();
  void RebuildCompare();
  void ShowTab(SearchTab tab);

  // Gets whatever Command doesn't handle itself: the id of the pane or button bar and the action
  // read from the message.
  bool RunPaneAction(int32_t gadget, const PaneAction& action);
  void SelectProjector(quern::RowId projector);
  void SelectLens(quern::RowId lens);
  void PinProjector(quern::RowId projector, bool pinned);
  void PreviewDetailResize(DetailEdge edge, int width);
  void CommitDetailResize(DetailEdge edge, int width);
  void SetDetailWidths(int detail, int lenses);
  void AddToScene();
  void AddTreeLevel();
  void ShowColumnPicker();
  void ShowFieldPicker();
  void ResetSearch();

  // Has to stay above the panes: members are initialised in the order of declaration, and several
  // panes take it in their initialisers.
  ProjectorSearch search_;
  // False while the search has the empty catalogue; the query and filter controls are disabled
  // then.
  bool database_loaded_ = false;
  bool shows_light_loss_ = false;
  bool differences_only_ = false;
  // What the detail panes showed last, by which RefreshSearchDetail tells a new selection from a
  // refresh.
  quern::RowId shown_projector_id_ = 0;

  SearchTitleBand title_band_{search_};
  QueryChipsPane chips_{search_};
  SearchTabsPane tabs_{search_};
  GroupByBar group_by_{search_};
  ResultListPane results_{search_};
  SpecificationsBand specifications_;
  SpecDetailPane detail_;
  LensListPane lenses_;
  CompareHeaderPane compare_header_;
  CompareTablePane compare_table_;
  SeparatorPane separator_;
  SearchButtonBar query_buttons_{{{"Fields", search_action::kPickField}, {"Reset", search_action::kReset}}};
  // Add to Scene starts disabled and stays so until EnableAddToScene finds something that can be
  // added.
  SearchButtonBar footer_{
      {{"Close", search_action::kClose},
       {.label = "Add to Scene", .action = search_action::kAddToScene, .primary = true, .enabled = false}}};
};

}  // namespace halvo
