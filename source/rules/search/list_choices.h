// What the user changes about the result list by clicks and menus. The list has to be rebuilt afterwards.
#pragma once

#include <cstdint>
#include <string>

#include "rules/search/result_list.h"

namespace halvo {

// Once more turns the order round. Numbers start with the largest.
void SortByColumn(ResultListSettings& settings, std::int32_t column);

void ToggleColumn(ResultListSettings& settings, std::int32_t column);
void ShowAllColumns(ResultListSettings& settings);
void HideAllColumns(ResultListSettings& settings);

inline constexpr std::size_t kMostGroupLevels = 3;
// Either unfolds every group, since each then has another path.
void AddGroupLevel(ResultListSettings& settings, std::int32_t column);
void RemoveGroupLevel(ResultListSettings& settings, std::int32_t level);
void ToggleGroup(ResultListSettings& settings, const std::string& path);

void SetPinned(ResultListSettings& settings, quern::RowId projector, bool pinned);
bool IsPinned(const ResultListSettings& settings, quern::RowId projector);

}  // namespace halvo
