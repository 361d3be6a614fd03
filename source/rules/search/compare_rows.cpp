#include "rules/search/compare_rows.h"

#include <algorithm>
#include <functional>
#include <optional>

namespace halvo {
namespace {

std::optional<double> BestValue(int better, std::span<const double> values) {
  if (better == 0 || std::ranges::adjacent_find(values, std::not_equal_to()) == values.end()) {
    return std::nullopt;
  }
  std::optional<double> best;
  for (const double value : values) {
    if (value > 0 && (!best || better * value > better * *best)) best = value;
  }
  return best;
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

CompareRow MakeNumericCompareRow(const SearchColumn& column, std::span<const double> values,
                                 std::span<const std::string> texts) {
  CompareRow row = MakeTextCompareRow(column, texts);
  const std::optional<double> best = BestValue(column.better, values);
  for (std::size_t i = 0; i < row.cells.size(); ++i) {
    CompareCell& cell = row.cells[i];
    if (cell.not_communicated) continue;
    cell.unit = column.unit;
    cell.best = best && values[i] == *best;
  }
  return row;
}

}  // namespace halvo
