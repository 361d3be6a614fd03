// The search dialog without its window: a query, what it found, and what the user selected of it. The dialog
// passes on what its controls report and shows what stands here.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "rules/search/lens_rows.h"
#include "rules/search/query_edits.h"
#include "rules/search/query_filter.h"
#include "rules/search/result_list.h"
#include "rules/search/search_index.h"

namespace halvo {

struct BrandChoice {
  quern::RowId id = 0;
  std::string label;

  friend bool operator==(const BrandChoice&, const BrandChoice&) = default;
};

// The entries of the brand popup: "All brands", then every brand with a name by alphabet.
std::vector<BrandChoice> BrandChoices(const quern::ProjectorDatabase& catalogue);

class ProjectorSearch {
 public:
  // Takes a moment for a large catalogue: once when the dialog opens. Settings outlive the catalogue.
  void SetCatalogue(std::shared_ptr<const quern::ProjectorDatabase> catalogue);

  // For every change of the query. The selection stays while it is found; else the first result listed is it.
  void ApplySearchQuery(std::string_view query);

  // After a change of `settings`.
  void RebuildResultList();

  void SelectSearchProjector(quern::RowId projector);
  void SelectLens(quern::RowId lens);

  // As on the first day: all settings, pins included, the query and the selection. The catalogue stays.
  void ResetSearch();

  bool CanAddToScene() const;
  std::string ResultCountText() const;

  // The entry of `brands` that the query asks for, 0 when there is none.
  std::size_t BrandOfControls() const;
  LumensRange LumensOfControls() const { return LumensRangeOfQuery(terms, lumens_max); }

  ResultListSettings settings;

  // Read only for the dialog.
  std::shared_ptr<const SearchIndex> index;
  std::vector<BrandChoice> brands;
  std::int32_t lumens_max = 50000;
  std::vector<SearchQueryToken> terms;
  SearchConditions conditions;
  std::vector<RowPosition> results;
  ResultList list;
  quern::RowId selected_projector_id = 0;
  quern::RowId selected_lens_id = 0;
  std::vector<SearchLensRow> lens_rows;
  std::vector<AccessoryConflictRow> conflict_rows;

 private:
  void RebuildSelectionRows();
};

}  // namespace halvo
