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
  std::string barText;
  bool best = false;
  bool notCommunicated = false;
  bool hasBar = false;  // a throw range, on the scale that the whole row shares
  double scaleMin = 0;
  double scaleMax = 0;
  double low = 0;
  double high = 0;

  friend bool operator==(const CompareCell&, const CompareCell&) = default;
};

struct CompareRow {
  std::string label;
  std::string subText;
  std::vector<CompareCell> cells;
  bool isThrowRow = false;
};

CompareRow MakeTextCompareRow(const SearchColumn& column, std::span<const std::string> texts);

// Marks the best values; none when all are equal. Values up to 0 are missing.
CompareRow MakeNumericCompareRow(const SearchColumn& column, std::span<const double> values,
                                 std::span<const std::string> texts);

}  // namespace halvo
