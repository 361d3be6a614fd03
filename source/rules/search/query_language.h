// The language of the search field: terms like `brand=Solmira`, `lumens>25000` and `throw<0.8` beside free
// words. A term that can't be used is a free word or has no effect. Letters compare without case as far
// as they are ASCII.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace halvo {

// One term, without the double quotes that kept its blanks together.
struct SearchQueryToken {
  std::string text;
  std::string field;  // lower case; empty without an operator
  std::string op;
  std::string value;  // the whole text without an operator
  bool has_operator = false;

  friend bool operator==(const SearchQueryToken&, const SearchQueryToken&) = default;
};

std::vector<SearchQueryToken> TokenizeSearchQuery(std::string_view query);

enum class SearchFieldType : std::int32_t { kText = 0, kNumber = 1, kYesNo = 2, kLens = 3 };

namespace search_field {
enum Id : std::int32_t {
  kBrand,
  kSeries,
  kLabel,
  kRef,
  kModel,
  kChip,
  kLamp,
  kChassis,
  kMount,
  kResolution,
  kLumens,
  kLumensAnsi,
  kEcoLumens,
  kWeight,
  kContrast,
  kPower,
  kWidth,
  kHeight,
  kDepth,
  kRefresh,
  kStack,
  kHorizontalPixels,
  kVerticalPixels,
  kQuadPixel,
  kLens,
  kLensType,
  kThrow,
  kFValue
};
}  // namespace search_field

struct SearchField {
  const char* key;
  search_field::Id id;  // also the row's position in the table
  SearchFieldType type;
  const char* unit;  // may be empty
  const char* description;
};

std::span<const SearchField> SearchFieldTable();

constexpr bool ComparesNumbers(const SearchField& field) {
  return field.type == SearchFieldType::kNumber || field.id == search_field::kThrow ||
         field.id == search_field::kFValue;
}

// By key or alias, in lower case; null when there is none.
const SearchField* ResolveSearchField(std::string_view field);

enum class SearchOperator : std::int32_t {
  kAtLeast = 0,
  kAtMost = 1,
  kAbove = 2,
  kBelow = 3,
  kEqual = 4,
  kBetween = 5,
  kNoCondition = 6
};

struct NumberCondition {
  SearchOperator op = SearchOperator::kNoCondition;
  double lo = 0;  // the value, or the lower end of a range
  double hi = 0;
  bool valid = false;

  friend bool operator==(const NumberCondition&, const NumberCondition&) = default;
};

// An operator inside the value wins over the term's own, and a range over both.
NumberCondition ParseNumberCondition(std::string_view value, SearchOperator fallback);
// The condition of a term on this field: ":" means at least, but equal for what a lens has.
NumberCondition NumberConditionOf(const SearchQueryToken& term, const SearchField& field);

enum class YesNo { kNeither, kYes, kNo };
YesNo ParseYesNo(std::string_view value);

// -1, 0 or 1.
int CompareNoCase(std::string_view a, std::string_view b);

}  // namespace halvo
