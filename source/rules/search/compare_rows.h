// The compare table: a column for each pinned projector, and a row for each fact.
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

struct CompareModelHeader {
  quern::RowId id = 0;
  std::string name;
  std::string brand;
  bool is_selected = false;
};

struct CompareTable {
  std::vector<CompareModelHeader> models;
  std::vector<CompareRow> rows;
};

// In the order of the pins. Those that the catalogue doesn't have are left out.
CompareTable BuildCompareTable(const quern::ProjectorDatabase& catalogue,
                               std::span<const quern::RowId> pinned_ids, quern::RowId selected_projector,
                               bool differences_only);

}  // namespace halvo
