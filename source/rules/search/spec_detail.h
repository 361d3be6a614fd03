// What the detail pane and the lens pane tell of the selected projector.
#pragma once

#include <span>
#include <string>
#include <vector>

#include "projectordatabase/catalogue/catalogue.h"
#include "rules/search/lens_rows.h"

namespace halvo {

// Owns its texts, so a row stays valid without the catalogue it was built from.
struct SpecDetailRow {
  std::string label;
  std::string value;
  std::string unit;

  bool NotCommunicated() const { return value.empty(); }

  // Compares all three texts, which lets whole lists of rows be compared too.
  friend bool operator==(const SpecDetailRow&, const SpecDetailRow&) = default;
};

std::vector<SpecDetailRow> BuildSpecDetail(const quern::ProjectorDatabase& catalogue,
                                           const quern::ProjectorRow& projector,
                                           std::span<const AccessoryConflictRow> conflicts);

// The defaults stand for a missing range: a scale from 0 to 1 still has a length to divide by.
// BuildLensPane replaces scale and text together or not at all.
struct LensPaneContent {
  std::vector<SearchLensRow> rows;
  double scale_min = 0;
  double scale_max = 1;
  std::string range_text = "-";
};

LensPaneContent BuildLensPane(const quern::ProjectorDatabase& catalogue, quern::RowId projector,
                              std::vector<SearchLensRow> rows, quern::RowId selected_lens);

}  // namespace halvo
