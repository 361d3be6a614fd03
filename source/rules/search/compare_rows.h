// The rows of the compare table, with a cell for each pinned projector.
#pragma once

#include <span>
#include <string>
#include <vector>

#include "rules/search/columns.h"

namespace halvo {

struct CompareCell {
  std::string value;
  std::string unit;
  std::string bar_text;
  bool best = false;
  bool not_communicated = false;
  bool has_bar = false;  // a throw range, on the scale that the whole row shares
  double scale_min = 0;
  double scale_max = 0;
  double low = 0;
  double high = 0;

  friend bool operator==(const CompareCell&, const CompareCell&) = default;
};

struct CompareRow {
  std::string label;
  std::string sub_text;
  std::vector<CompareCell> cells;
  bool is_throw_row = false;
};

CompareRow MakeTextCompareRow(const SearchColumn& column, std::span<const std::string> texts);

// Marks the best values; none when all are equal. Values up to 0 are missing.
CompareRow MakeNumericCompareRow(const SearchColumn& column, std::span<const double> values,
                                 std::span<const std::string> texts);

}  // namespace halvo
