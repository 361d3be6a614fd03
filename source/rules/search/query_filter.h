// Which projectors a query lets through.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "rules/search/query_language.h"
#include "rules/search/search_index.h"

namespace halvo {

struct QueryChip {
  std::string text;
  std::int32_t token_index = 0;  // of the term among all terms, also those without a chip
  bool is_field = false;

  friend bool operator==(const QueryChip&, const QueryChip&) = default;
};

// A usable term of a query that names a field.
struct FieldCondition {
  search_field::Id field;
  std::string value;  // in lower case
  NumberCondition number = {};
  bool yes = false;
};

struct SearchConditions {
  std::vector<QueryChip> query_chips;
  std::vector<std::string> not_understood;  // terms whose value doesn't suit their field, as typed
  std::vector<std::string> free_words;      // in lower case
  std::vector<FieldCondition> projector;
  std::vector<FieldCondition> lens;
};

SearchConditions ReadConditions(const std::vector<SearchQueryToken>& terms);

// In the order of the catalogue. Conditions on lenses must all hold for one and the same lens.
std::vector<RowPosition> FilterProjectors(const SearchIndex& index, const SearchConditions& conditions);

}  // namespace halvo
