/*
 * Changes the settings of the result list in place: columns, sorting, grouping, folded groups and
 * pins. The visible columns and their widths are parallel lists, so whatever adds or removes a
 * column changes both. Hiding the column that sorts the list makes it sort by model, ascending.
 */
#include "rules/search/list_choices.h"

#include <algorithm>

namespace halvo {
namespace {

// A list can't be sorted by what it doesn't show.
void SortByShownColumn(ResultListSettings& settings) {
  if (std::ranges::find(settings.visible_columns, settings.sort_column) != settings.visible_columns.end()) {
    return;
  }
  settings.sort_column = search_column::kModel;
  settings.sort_ascending = true;
}

}  // namespace

void SortByColumn(ResultListSettings& settings, std::int32_t column) {
  // Reads the old sort column, so it has to run before the next statement replaces it. Going from
  // the model to a numeric column sorts descending, and choosing that column again sorts
  // ascending.
  settings.sort_ascending =
      column == settings.sort_column ? !settings.sort_ascending : !SearchColumnById(column).numeric;
  settings.sort_column = column;
}

void ToggleColumn(ResultListSettings& settings, std::int32_t column) {
  std::vector<std::int32_t>& columns = settings.visible_columns;
  std::vector<std::int32_t>& widths = settings.column_widths;
  // Brings the widths to the length of the columns, with 0 for those added; otherwise the erase
  // below could reach past their end.
  widths.resize(columns.size());
  const auto shown = std::ranges::find(columns, column);
  if (shown == columns.end()) {
    columns.push_back(column);
    widths.push_back(0);
    return;
  }
  // The width goes first, because erasing from columns invalidates the iterator that gives the
  // index.
  widths.erase(widths.begin() + (shown - columns.begin()));
  columns.erase(shown);
  if (settings.sort_column == column) SortByShownColumn(settings);
}

void ShowAllColumns(ResultListSettings& settings) {
  settings.visible_columns.clear();
  for (const SearchColumn& column : SearchColumnTable()) {
    if (column.listable) settings.visible_columns.push_back(column.id);
  }
  settings.column_widths.assign(settings.visible_columns.size(), 0);
  SortByShownColumn(settings);
}

void HideAllColumns(ResultListSettings& settings) {
  settings.visible_columns.clear();
  settings.column_widths.clear();
  // With no column left, this always falls back to the model, although that isn't shown either.
  SortByShownColumn(settings);
}

void AddGroupLevel(ResultListSettings& settings, std::int32_t column) {
  settings.group_columns.push_back(column);
  settings.collapsed_groups.clear();
}

void RemoveGroupLevel(ResultListSettings& settings, std::int32_t level) {
  if (level < 0 || level >= std::ssize(settings.group_columns)) return;
  settings.group_columns.erase(settings.group_columns.begin() + level);
  settings.collapsed_groups.clear();
}

void ToggleGroup(ResultListSettings& settings, const std::string& path) {
  // erase returns how many paths it removed, so 0 means that the group was open and is now folded.
  if (settings.collapsed_groups.erase(path) == 0) settings.collapsed_groups.insert(path);
}

void SetPinned(ResultListSettings& settings, quern::RowId projector, bool pinned) {
  // Stops a second pin of the same projector, which would give it two columns in the compare
  // table.
  if (pinned == IsPinned(settings, projector)) return;
  if (pinned) {
    settings.pinned_ids.push_back(projector);
  } else {
    std::erase(settings.pinned_ids, projector);
  }
}

bool IsPinned(const ResultListSettings& settings, quern::RowId projector) {
  return std::ranges::find(settings.pinned_ids, projector) != settings.pinned_ids.end();
}

}  // namespace halvo
