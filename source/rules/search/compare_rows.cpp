/*
 * Turns the pinned projectors into a table with a column of cells for each model and a row for
 * each fact. BuildCompareTable resolves the pins to catalogue rows once, and that one list feeds
 * the row makers, so cell i of a row belongs to header i. Texts and comparable values come from
 * the column functions, while the throw range is built apart, as bars on a shared scale. Rows that
 * don't differ are dropped last, when all their cells are known.
 */
#include "rules/search/compare_rows.h"

#include <algorithm>
#include <functional>
#include <optional>

#include "projectordatabase/catalogue/lookups.h"

namespace halvo {
namespace {

// Multiplying by better turns a search for the smallest into one for the largest: with -1 and the
// values 12 and 9, -9 > -12, so 9 wins. When no two neighbours differ, all values are equal or
// there is just one, and nothing is best.
std::optional<double> BestValue(int better, std::span<const double> values) {
  if (better == 0 || std::ranges::adjacent_find(values, std::not_equal_to()) == values.end()) {
    return std::nullopt;
  }
  std::optional<double> best;
  for (const double value : values) {
    // Without the test against 0, a missing -1 would win wherever the smallest value is best.
    if (value > 0 && (!best || better * value > better * *best)) best = value;
  }
  return best;
}

using Models = std::vector<const quern::ProjectorRow*>;

CompareRow MakeColumnRow(const quern::ProjectorDatabase& catalogue, const Models& models,
                         const SearchColumn& column) {
  std::vector<std::string> texts;
  std::vector<double> values;
  for (const quern::ProjectorRow* model : models) {
    texts.push_back(FormatSearchCell(catalogue, *model, column.id));
    values.push_back(SearchColumnSortValue(catalogue, *model, column.id));
  }
  return column.numeric ? MakeNumericCompareRow(column, values, texts) : MakeTextCompareRow(column, texts);
}

// What the lenses of each model reach, on a scale from the shortest throw of all to the longest.
CompareRow MakeThrowRow(const quern::ProjectorDatabase& catalogue, const Models& models) {
  constexpr const char* kTo = " \u2013 ";
  CompareRow row{.label = "Throw coverage", .sub_text = "", .cells = {}, .is_throw_row = true};
  std::optional<ThrowRange> scale;
  for (const quern::ProjectorRow* model : models) {
    const ThrowRange range = ThrowRangeOfProjector(catalogue, model->IdProjector);
    CompareCell& cell = row.cells.emplace_back();
    // A projector without any ratio has 0 at both ends. It gets no bar and must not pull the
    // shared scale down to 0.
    cell.has_bar = range.max > range.min;
    cell.not_communicated = !cell.has_bar;
    if (!cell.has_bar) continue;
    cell.low = range.min;
    cell.high = range.max;
    cell.bar_text = FormatRatioRange(kTo, range.min, range.max);
    // The ranges 1.2 to 2.0 and 0.8 to 1.5 give a scale of 0.8 to 2.0.
    scale = scale ? ThrowRange{std::min(scale->min, range.min), std::max(scale->max, range.max)} : range;
  }
  if (!scale) return row;
  row.sub_text = FormatRatioRange(kTo, scale->min, scale->max);
  // The scale is known only after the last model, hence this second pass.
  for (CompareCell& cell : row.cells) {
    if (!cell.has_bar) continue;
    cell.scale_min = scale->min;
    cell.scale_max = scale->max;
  }
  return row;
}

// Throw rows carry their text in bar_text and the others in value, so both are compared. A single
// model always equals itself, which leaves no row at all.
bool ReadsTheSameEverywhere(const CompareRow& row) {
  return std::ranges::all_of(row.cells, [&](const CompareCell& cell) {
    return cell.value == row.cells[0].value && cell.bar_text == row.cells[0].bar_text;
  });
}

}  // namespace

CompareRow MakeTextCompareRow(const SearchColumn& column, std::span<const std::string> texts) {
  CompareRow row{.label = column.label, .sub_text = "", .cells = {}};
  for (const std::string& text : texts) {
    CompareCell& cell = row.cells.emplace_back();
    cell.value = text;
    cell.not_communicated = text.empty();
  }
  return row;
}

// Both spans follow the order of the models, and values must be at least as long as texts.
CompareRow MakeNumericCompareRow(const SearchColumn& column, std::span<const double> values,
                                 std::span<const std::string> texts) {
  CompareRow row = MakeTextCompareRow(column, texts);
  const std::optional<double> best = BestValue(column.better, values);
  for (std::size_t i = 0; i < row.cells.size(); ++i) {
    CompareCell& cell = row.cells[i];
    if (cell.not_communicated) continue;
    cell.unit = column.unit;
    // The exact comparison works because best is a copy of one of these values. Models that tie
    // for it are all marked.
    cell.best = best && values[i] == *best;
  }
  return row;
}

CompareTable BuildCompareTable(const quern::ProjectorDatabase& catalogue,
                               std::span<const quern::RowId> pinned_ids, quern::RowId selected_projector,
                               bool differences_only) {
  CompareTable table;
  Models models;
  for (const quern::RowId id : pinned_ids) {
    const quern::ProjectorRow* model = quern::FindProjector(catalogue, id);
    if (!model) continue;
    models.push_back(model);
    table.models.push_back({id, std::string(quern::DisplayName(*model)),
                            quern::LabelOf(quern::FindBrand(catalogue, model->IdBrand)),
                            id == selected_projector});
  }
  if (models.empty()) return table;

  for (const SearchColumn& column : SearchColumnTable()) {
    // The throw range has its own row, drawn as bars.
    if (!column.listable || column.id == search_column::kThrowRange) continue;
    table.rows.push_back(MakeColumnRow(catalogue, models, column));
  }
  table.rows.push_back(MakeThrowRow(catalogue, models));
  if (differences_only) std::erase_if(table.rows, ReadsTheSameEverywhere);
  return table;
}

}  // namespace halvo
