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
  std::vector<std::int32_t> visibleColumns{search_column::kLumens, search_column::kResolution};
  std::vector<std::int32_t> columnWidths{0, 0};  // of the visible columns; 0 or none: automatic
  std::vector<std::int32_t> groupColumns{search_column::kBrand, search_column::kResolution};
  std::set<std::string> collapsedGroups;  // paths, as in ResultList::groupPaths
  std::int32_t sortColumn = search_column::kLumens;
  bool sortAscending = false;
  std::vector<quern::RowId> pinnedIds;
};

// A group's header or a projector. Its texts belong to the index.
struct ResultListItem {
  std::int32_t level = 0;
  bool isGroup = false;
  bool collapsed = false;
  std::int32_t pathIndex = 0;
  std::int32_t count = 0;  // of the group's projectors, also while it is folded
  std::string_view label = {};
  quern::RowId projectorId = 0;
  std::string_view name = {};
  std::vector<std::string_view> cells = {};  // one for each visible column
  std::int32_t indent = 0;                   // pixels
  bool pinned = false;
  bool selected = false;
};

struct ResultColumn {
  std::int32_t id = 0;
  const char* label = "";
  std::string_view widestText;  // of all results, also in folded groups
  bool numeric = false;
  std::int32_t width = 0;  // 0: automatic
};

struct ResultList {
  std::vector<ResultListItem> items;
  std::vector<ResultColumn> columns;
  std::string_view widestName;
  std::int32_t extraNameWidth = 0;  // pixels
  std::vector<std::string> groupPaths;

  // 0 when the list shows none.
  quern::RowId FirstProjector() const;
  void Select(quern::RowId projector);
};

// `results` in the order of the catalogue. The list may be used as long as the index lives.
ResultList BuildResultList(const SearchIndex& index, const std::vector<RowPosition>& results,
                           const ResultListSettings& settings);

}  // namespace halvo
