// A catalogue prepared for a search that answers every key typed: texts in lower case, the cells of the
// result list and the order of every column, worked out once. Projectors, lenses and accessories are known by
// their positions in the catalogue's lists.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "projectordatabase/catalogue/catalogue.h"
#include "rules/search/columns.h"
#include "rules/search/query_language.h"

namespace halvo {

using RowPosition = quern::ProjectorDatabase::Position;

// One text for each projector. Few differ, so each text is kept, and compared, only once.
struct ProjectorTexts {
  std::vector<std::string> texts;
  std::vector<std::uint32_t> text_of_row;

  const std::string& operator[](RowPosition row) const { return texts[text_of_row[row]]; }
};

struct PreparedColumn {
  ProjectorTexts cells;                   // with units; empty when the catalogue has no value
  std::vector<double> values;             // SearchColumnSortValue
  std::vector<std::uint32_t> text_order;  // for each of the cells' texts, equal for those equal without case

  double OrderOf(RowPosition row) const { return text_order[cells.text_of_row[row]]; }
};

// A range whose single known end stands for both; nothing is in it when neither is known.
struct ValueWindow {
  double low = 0;
  double high = 0;
};

struct FittingLens {
  RowPosition lens = 0;
  ValueWindow throw_ratio;
};

using SearchNames = std::array<std::string, 3>;  // in lower case

class SearchIndex {
 public:
  explicit SearchIndex(std::shared_ptr<const quern::ProjectorDatabase> database);

  const std::shared_ptr<const quern::ProjectorDatabase> catalogue;

  // Of the text fields of a query, in lower case.
  std::array<ProjectorTexts, search_field::kResolution + 1> field_texts;
  std::array<PreparedColumn, search_column::kPowerBand + 1> columns;

  std::vector<SearchNames> lens_names;
  std::vector<std::string> lens_types;  // in lower case
  std::vector<ValueWindow> lens_apertures;
  std::vector<SearchNames> accessory_names;

  std::vector<std::vector<FittingLens>> lenses_of_projector;
  // Its own ones and those of its pairs with lenses, each once.
  std::vector<std::vector<RowPosition>> accessories_of_projector;
};

// Label, or what stands in for it, reference and model name.
SearchNames NamesOf(const quern::LensRow& lens);
SearchNames NamesOf(const quern::AccessoryRow& accessory);

bool HoldsWord(const SearchNames& names, const std::string& lower_word);

}  // namespace halvo
