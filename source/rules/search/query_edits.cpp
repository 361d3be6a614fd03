/*
 * Turns query terms into text for the user, edits the query, and reads back what the controls
 * should show. To replace or remove a condition, the terms are taken apart, those that stay are
 * quoted again where they hold blanks, and all are joined with single blanks. When reading back,
 * later terms win over earlier ones. A term counts for a field only if it has an operator and its
 * field name resolves, so aliases count too.
 */
#include "rules/search/query_edits.h"

#include <algorithm>
#include <cmath>

#include "engine/texts/number_texts.h"
#include "text/numbers.h"
#include "text/utf8.h"

namespace halvo {
namespace {

std::string_view OperatorText(SearchOperator op) {
  switch (op) {
    case SearchOperator::kAtLeast:
      return ">=";
    case SearchOperator::kAtMost:
      return "<=";
    case SearchOperator::kAbove:
      return ">";
    case SearchOperator::kBelow:
      return "<";
    default:
      return "=";
  }
}

// The query language has no way to write a double quote: one that stayed would open a quoted stretch.
std::string Quoted(std::string_view text) {
  std::string plain(text);
  std::erase(plain, '"');
  // The quotes go around the whole term, as in "brand=Sol mira". The tokenizer drops quotes
  // wherever they stand, so this reads back as the same text.
  return plain.find_first_of(" \t") == std::string::npos ? plain : '"' + plain + '"';
}

void AppendTerm(std::string& query, std::string_view term) {
  if (!query.empty()) query += ' ';
  query += term;
}

std::string NumberText(const NumberCondition& condition) {
  if (condition.op == SearchOperator::kBetween) {
    return FormatQueryNumber(condition.lo) + " - " + FormatQueryNumber(condition.hi);
  }
  return std::string(OperatorText(condition.op)) + ' ' + FormatQueryNumber(condition.lo);
}

std::int32_t InControls(double lumens, std::int32_t lumens_max) {
  // Clamped before the cast, since casting a double beyond the integer's range is undefined.
  return static_cast<std::int32_t>(std::clamp<double>(lumens, 0, lumens_max));
}

}  // namespace

// Shows the condition as it is applied: the field's key replaces an alias and a comparison
// replaces the colon, so `weight:5` reads "weight >= 5 kg".
std::string DescribeQueryToken(const SearchQueryToken& term, const SearchField* field) {
  if (!field) return '"' + term.text + '"';
  const std::string key = field->key;
  if (field->type == SearchFieldType::kYesNo) {
    return key + (ParseYesNo(term.value) == YesNo::kYes ? " = yes" : " = no");
  }
  if (!ComparesNumbers(*field)) return key + " = " + term.value;
  const std::string unit = field->unit;
  return key + ' ' + NumberText(NumberConditionOf(term, *field)) + (unit.empty() ? "" : ' ' + unit);
}

std::string FormatQueryNumber(double value) {
  constexpr double kWhole = 1e-9;
  if (std::abs(value - std::round(value)) < kWhole) return FormatGroupedNumber(value);
  std::string text = quern::FixedText(value, 2);
  // The decimal point stops the cut, so "10.00" becomes "10." and then "10", not "1".
  text.resize(text.find_last_not_of('0') + 1);
  if (text.back() == '.') text.pop_back();
  return text;
}

std::string SetQueryCondition(std::string_view query, std::string_view field_key, std::string_view value) {
  std::string result;
  for (const SearchQueryToken& term : TokenizeSearchQuery(query)) {
    const SearchField* field = term.has_operator ? ResolveSearchField(term.field) : nullptr;
    // Compared by key after aliases are resolved: with "throw" and "1.2", `tr<0.8 laser` becomes
    // `laser throw=1.2`. `field_key` must be a key itself, as an alias would match no term here.
    if (!field || field->key != field_key) AppendTerm(result, Quoted(term.text));
  }
  if (!value.empty()) AppendTerm(result, std::string(field_key) + '=' + Quoted(value));
  return result;
}

std::string QueryTextWithoutToken(std::span<const SearchQueryToken> terms, std::size_t index) {
  std::string result;
  for (std::size_t i = 0; i < terms.size(); ++i) {
    if (i != index) AppendTerm(result, Quoted(terms[i].text));
  }
  return result;
}

std::string AppendFieldToQuery(std::string query, std::string_view field_key) {
  if (!query.empty() && query.back() != ' ') query += ' ';
  query += field_key;
  return query + '=';
}

std::int32_t LumensMaxOf(const quern::ProjectorDatabase& catalogue) {
  constexpr double kStep = 5000;
  constexpr double kMostSteps = 400000;  // as many as the controls can count
  double brightest = kStep;
  for (const quern::ProjectorRow& row : catalogue.Projectors) {
    brightest = std::max(brightest, row.LumensNormalISO);
  }
  // Rounded up to a full step: 12100 gives 3 steps, so 15000. The cap holds the product at
  // 2000000000, which still fits 32 bits.
  return static_cast<std::int32_t>(std::min(std::ceil(brightest / kStep), kMostSteps) * kStep);
}

std::string LumensQueryValue(LumensRange range, std::int32_t lumens_max) {
  // SetQueryCondition takes the empty value as a request to drop the condition.
  if (range.minimum <= 0 && range.maximum >= lumens_max) return "";
  return std::to_string(range.minimum) + '-' + std::to_string(range.maximum);
}

LumensRange LumensRangeOfQuery(std::span<const SearchQueryToken> terms, std::int32_t lumens_max) {
  double minimum = 0;
  double maximum = lumens_max;
  for (const SearchQueryToken& term : terms) {
    const SearchField* field = term.has_operator ? ResolveSearchField(term.field) : nullptr;
    if (!field || field->id != search_field::kLumens) continue;
    const NumberCondition condition = NumberConditionOf(term, *field);
    switch (condition.op) {
      case SearchOperator::kBetween:
        minimum = condition.lo;
        maximum = condition.hi;
        break;
      case SearchOperator::kAtLeast:
      case SearchOperator::kAbove:
        minimum = condition.lo;
        break;
      case SearchOperator::kAtMost:
      case SearchOperator::kBelow:
        maximum = condition.lo;
        break;
      // Equality, like a number that can't be read, moves neither end.
      default:
        break;
    }
  }
  return {InControls(minimum, lumens_max), InControls(maximum, lumens_max)};
}

std::string BrandOfQuery(std::span<const SearchQueryToken> terms) {
  std::string brand;
  for (const SearchQueryToken& term : terms) {
    const SearchField* field = term.has_operator ? ResolveSearchField(term.field) : nullptr;
    if (field && field->id == search_field::kBrand) brand = quern::AsciiLower(term.value);
  }
  return brand;
}

}  // namespace halvo
