// The lines of the result list: the projectors that passed the query, sorted, and grouped on any number of
// levels.
#pragma once

#include <cstdint>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "rules/search/search_index.h"

namespace halvo {

// What the user chose about the list. Columns are ids of SearchColumnTable.
struct ResultListSettings {
  std::vector<std::int32_t> visible_columns{search_column::kLumens, search_column::kResolution};
  std::vector<std::int32_t> column_widths{0, 0};  // of the visible columns; 0 or none: automatic
  std::vector<std::int32_t> group_columns{search_column::kBrand, search_column::kResolution};
  std::set<std::string> collapsed_groups;  // paths, as in ResultList::group_paths
  std::int32_t sort_column = search_column::kLumens;
  bool sort_ascending = false;
  std::vector<quern::RowId> pinned_ids;
};

// A group's header or a projector. Its texts belong to the index.
struct ResultListItem {
  std::int32_t level = 0;
  bool is_group = false;
  bool collapsed = false;
  std::int32_t path_index = 0;
  std::int32_t count = 0;  // of the group's projectors, also while it is folded
  std::string_view label = {};
  quern::RowId projector_id = 0;
  std::string_view name = {};
  std::vector<std::string_view> cells = {};  // one for each visible column
  std::int32_t indent = 0;                   // pixels
  bool pinned = false;
  bool selected = false;
};

struct ResultColumn {
  std::int32_t id = 0;
  const char* label = "";
  std::string_view widest_text;  // of all results, also in folded groups
  bool numeric = false;
  std::int32_t width = 0;  // 0: automatic
};

struct ResultList {
  std::vector<ResultListItem> items;
  std::vector<ResultColumn> columns;
  std::string_view widest_name;
  std::int32_t extra_name_width = 0;  // pixels
  std::vector<std::string> group_paths;

  // 0 when the list shows none.
  quern::RowId FirstProjector() const;
  void Select(quern::RowId projector);
};

// `results` in the order of the catalogue. The list may be used as long as the index lives.
ResultList BuildResultList(const SearchIndex& index, const std::vector<RowPosition>& results,
                           const ResultListSettings& settings);

}  // namespace halvo
