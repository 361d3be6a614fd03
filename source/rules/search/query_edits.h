// What the dialog writes about a query, and what its controls write into one.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

#include "projectordatabase/catalogue/catalogue.h"
#include "rules/search/query_language.h"

namespace halvo {

// How a term reads in its chip; without a field it is a free word. The term must be usable.
std::string DescribeQueryToken(const SearchQueryToken& term, const SearchField* field);

// "25 000", "12.5", "0.33".
std::string FormatQueryNumber(double value);

// The query with this one condition on the field, at its end; with none when the value is empty.
std::string SetQueryCondition(std::string_view query, std::string_view field_key, std::string_view value);

std::string QueryTextWithoutToken(std::span<const SearchQueryToken> terms, std::size_t index);

// For the user to type the value behind it.
std::string AppendFieldToQuery(std::string query, std::string_view field_key);

struct LumensRange {
  std::int32_t minimum = 0;
  std::int32_t maximum = 0;

  friend bool operator==(const LumensRange&, const LumensRange&) = default;
};

// The upper end of the brightness controls.
std::int32_t LumensMaxOf(const quern::ProjectorDatabase& catalogue);

// The value of the brightness condition that the controls stand for; empty when they let everything through.
std::string LumensQueryValue(LumensRange range, std::int32_t lumens_max);

// What the brightness controls show for a query.
LumensRange LumensRangeOfQuery(std::span<const SearchQueryToken> terms, std::int32_t lumens_max);

// What the last brand condition asks for, in lower case.
std::string BrandOfQuery(std::span<const SearchQueryToken> terms);

}  // namespace halvo
