/*
 * Turns the row positions that passed a query into the flat run of group headers and projector
 * lines that a list shows. BuildResultList starts ListBuilder at the first group column; AddLevel
 * splits the rows into buckets, writes a header for each and goes down into it unless it is
 * folded, and below the last group column the rows are sorted and written. After that the columns
 * and the longest name are measured. Labels, names and cells are views of texts, while group paths
 * are strings of the list's own.
 */
#include "rules/search/result_list.h"

#include <algorithm>
#include <tuple>
#include <unordered_map>
#include <unordered_set>

namespace halvo {
namespace {

constexpr std::int32_t kIndentOfLevel = 14;
// Keeps joined labels apart: AB over C and A over BC would otherwise make the same path.
constexpr char kPathSeparator = '\x1F';
constexpr std::string_view kNoValue = "(N.C)";
// Numbers get keys of 0 or less, so this one puts the group without a value behind them.
constexpr double kLastGroup = 1e18;

const PreparedColumn& ColumnOf(const SearchIndex& index, std::int32_t column) {
  return index.columns[static_cast<std::size_t>(SearchColumnById(column).id)];
}

// Projectors appear only below the last group level, so all share one indent: two group columns
// give 2 * 14 = 28.
std::int32_t IndentOf(const ResultListSettings& settings) {
  return kIndentOfLevel * static_cast<std::int32_t>(settings.group_columns.size());
}

// Sorted by key, then by order. Texts that have a value all get key 0, so the order decides among
// them.
struct ResultBucket {
  double key = 0;
  std::uint32_t order = 0;
  std::string_view label;
  std::vector<RowPosition> rows;
};

// Numbers from the largest down, bands by rank, texts by alphabet, and what has no value last. Numbers that
// read the same make one group, which goes by its first projector.
ResultBucket OpenBucket(const PreparedColumn& prepared, const SearchColumn& column, RowPosition row) {
  const std::string& label = prepared.cells[row];
  if (label.empty()) return {kLastGroup, 0, kNoValue, {}};
  const bool band = column.id == search_column::kBrightnessBand || column.id == search_column::kPowerBand;
  const double value = prepared.values[row];
  // A number 5000 gets -5000 and comes before 3000 with -3000.
  const double key = band ? value : column.numeric && value >= 0 ? -value : 0;
  return {key, prepared.text_order[prepared.cells.text_of_row[row]], label, {}};
}

// Rows are told apart by the number of their text, so no strings are compared, and they keep their
// incoming order inside a bucket.
std::vector<ResultBucket> GroupRows(const SearchIndex& index, std::int32_t column_id,
                                    const std::vector<RowPosition>& rows) {
  const SearchColumn& column = SearchColumnById(column_id);
  const PreparedColumn& prepared = ColumnOf(index, column_id);
  std::vector<ResultBucket> buckets;
  std::unordered_map<std::uint32_t, std::size_t> bucket_of_text;
  for (const RowPosition row : rows) {
    const auto [bucket, is_new] = bucket_of_text.try_emplace(prepared.cells.text_of_row[row], buckets.size());
    if (is_new) buckets.push_back(OpenBucket(prepared, column, row));
    buckets[bucket->second].rows.push_back(row);
  }
  std::ranges::sort(buckets, {},
                    [](const ResultBucket& bucket) { return std::pair(bucket.key, bucket.order); });
  return buckets;
}

class ListBuilder {
 public:
  ListBuilder(const SearchIndex& index, const ResultListSettings& settings, ResultList& list)
      : index_(index),
        settings_(settings),
        pinned_(settings.pinned_ids.begin(), settings.pinned_ids.end()),
        indent_(IndentOf(settings)),
        list_(list) {}

  void AddLevel(const std::vector<RowPosition>& rows, std::size_t level, const std::string& parent_path) {
    if (level >= settings_.group_columns.size()) return AddProjectors(rows);
    for (const ResultBucket& bucket : GroupRows(index_, settings_.group_columns[level], rows)) {
      const std::string path = parent_path + kPathSeparator + std::string(bucket.label);
      const bool collapsed = settings_.collapsed_groups.contains(path);
      // path_index is read before the path is pushed, so it points to this group's own path.
      list_.items.push_back({.level = static_cast<std::int32_t>(level),
                             .is_group = true,
                             .collapsed = collapsed,
                             .path_index = static_cast<std::int32_t>(list_.group_paths.size()),
                             .count = static_cast<std::int32_t>(bucket.rows.size()),
                             .label = bucket.label});
      list_.group_paths.push_back(path);
      // A folded group still has its header, path and full count, but nothing below it enters the
      // list.
      if (!collapsed) AddLevel(bucket.rows, level + 1, path);
    }
  }

 private:
  // Missing values come last in both directions; what is equal goes by name, always ascending.
  auto SortKey(RowPosition row) const {
    const PreparedColumn& column = ColumnOf(index_, settings_.sort_column);
    const bool numeric = SearchColumnById(settings_.sort_column).numeric;
    const bool missing = numeric && column.values[row] < 0;
    const double value = missing ? 0 : numeric ? column.values[row] : column.OrderOf(row);
    const double name = ColumnOf(index_, search_column::kModel).OrderOf(row);
    // False sorts before true, so missing values stay behind whichever sign the value has. Only
    // the value is negated for a descending list. The row settles what is left equal, so that the
    // sort, which is not stable, still gives a fixed order.
    return std::tuple(missing, settings_.sort_ascending ? value : -value, name, row);
  }

  void AddProjectors(const std::vector<RowPosition>& rows) {
    std::vector<decltype(SortKey(0))> sorted;
    sorted.reserve(rows.size());
    for (const RowPosition row : rows) sorted.push_back(SortKey(row));
    std::ranges::sort(sorted);
    // Picking by type compiles only while RowPosition occurs once in the key.
    for (const auto& key : sorted) AddProjector(std::get<RowPosition>(key));
  }

  void AddProjector(RowPosition row) {
    ResultListItem& item = list_.items.emplace_back();
    item.projector_id = index_.catalogue->Projectors[row].IdProjector;
    item.name = ColumnOf(index_, search_column::kModel).cells[row];
    item.cells.reserve(settings_.visible_columns.size());
    for (const std::int32_t column : settings_.visible_columns) {
      item.cells.push_back(ColumnOf(index_, column).cells[row]);
    }
    item.indent = indent_;
    item.pinned = pinned_.contains(item.projector_id);
  }

  const SearchIndex& index_;
  const ResultListSettings& settings_;
  const std::unordered_set<quern::RowId> pinned_;
  const std::int32_t indent_;
  ResultList& list_;
};

std::vector<ResultColumn> BuildResultColumns(const SearchIndex& index,
                                             const std::vector<RowPosition>& results,
                                             const ResultListSettings& settings) {
  std::vector<ResultColumn> columns;
  for (std::size_t place = 0; place < settings.visible_columns.size(); ++place) {
    const SearchColumn& column = SearchColumnById(settings.visible_columns[place]);
    const ProjectorTexts& cells = ColumnOf(index, column.id).cells;
    std::string_view widest;
    for (const RowPosition row : results) {
      if (cells[row].size() > widest.size()) widest = cells[row];
    }
    // The list of widths may be shorter than that of the columns; the rest get 0.
    const std::int32_t width = place < settings.column_widths.size() ? settings.column_widths[place] : 0;
    columns.push_back({column.id, column.label, widest, column.numeric, width});
  }
  return columns;
}

}  // namespace

quern::RowId ResultList::FirstProjector() const {
  const auto first = std::ranges::find(items, false, &ResultListItem::is_group);
  return first == items.end() ? 0 : first->projector_id;
}

// Sets the flag of each line anew, so an earlier selection goes. Headers keep projector id 0 and
// are ruled out by is_group, so Select(0) marks none of them.
void ResultList::Select(quern::RowId projector) {
  for (ResultListItem& item : items) item.selected = !item.is_group && item.projector_id == projector;
}

ResultList BuildResultList(const SearchIndex& index, const std::vector<RowPosition>& results,
                           const ResultListSettings& settings) {
  ResultList list;
  ListBuilder(index, settings, list).AddLevel(results, 0, "");
  list.columns = BuildResultColumns(index, results, settings);
  // Only the lines written count here, so names in folded groups do not, unlike in the columns'
  // widest texts.
  for (const ResultListItem& item : list.items) {
    if (item.name.size() > list.widest_name.size()) list.widest_name = item.name;
  }
  list.extra_name_width = IndentOf(settings);
  return list;
}

}  // namespace halvo
