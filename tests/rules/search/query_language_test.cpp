/*
 * These tests follow a query from text to meaning: cut into terms, split at an operator, matched
 * to a field and read as a number condition. Each stage is checked by itself with small tables.
 * The later stages rely on the earlier ones, as a number condition is read from a token and its
 * resolved field.
 */
#include "rules/search/query_language.h"

#include <gmock/gmock.h>

namespace halvo {
namespace {

using testing::IsEmpty;

TEST(QueryLanguage, CutsAQueryIntoTerms) {
  struct Case {
    const char* query;
    std::vector<std::string> texts;
  };
  // Quotes keep blanks inside a term and vanish from its text. They may open in the middle of a
  // term, an unclosed one runs to the end, and an empty pair gives no term.
  const Case cases[] = {
      {"", {}},
      {" \t ", {}},
      {"laser  4k\tbright", {"laser", "4k", "bright"}},
      {R"("" " ")", {" "}},
      {R"(label="Big One" x)", {"label=Big One", "x"}},
      {R"("label=Big One" x)", {"label=Big One", "x"}},
      {R"(label="Big One x)", {"label=Big One x"}},
  };
  for (const Case& c : cases) {
    std::vector<std::string> texts;
    for (const SearchQueryToken& term : TokenizeSearchQuery(c.query)) texts.push_back(term.text);
    EXPECT_EQ(texts, c.texts) << c.query;
  }
}

TEST(QueryLanguage, SplitsATermAtItsFirstOperator) {
  struct Case {
    const char* term;
    SearchQueryToken token;
  };
  // An operator needs a field before it, so =, :Laser and >5000 stay free text, while >= alone
  // splits into field > and operator =. Whatever follows the first operator belongs to the value.
  const Case cases[] = {
      {"Lumens>=5000", {"Lumens>=5000", "lumens", ">=", "5000", true}},
      {"a:>=5", {"a:>=5", "a", ":", ">=5", true}},
      {"lumens=>5000", {"lumens=>5000", "lumens", "=", ">5000", true}},
      {"brand=", {"brand=", "brand", "=", "", true}},
      {">=", {">=", ">", "=", "", true}},
      {"=", {"=", "", "", "=", false}},
      {":Laser", {":Laser", "", "", ":Laser", false}},
      {">5000", {">5000", "", "", ">5000", false}},
      {"Laser", {"Laser", "", "", "Laser", false}},
  };
  for (const Case& c : cases)
    EXPECT_THAT(TokenizeSearchQuery(c.term), testing::ElementsAre(c.token)) << c.term;
}

TEST(QueryLanguage, NamesFieldsByKeyAndAlias) {
  std::int32_t position = 0;
  for (const SearchField& field : SearchFieldTable()) {
    // A field's id is its position in the table, so reordering the table means renumbering.
    EXPECT_EQ(field.id, position++) << field.key;
    EXPECT_EQ(ResolveSearchField(field.key), &field);
  }
  EXPECT_STREQ(ResolveSearchField("tr")->key, "throw");
  EXPECT_STREQ(ResolveSearchField("qpd")->key, "quad");
  EXPECT_EQ(ResolveSearchField("lumen"), nullptr);
  EXPECT_EQ(ResolveSearchField(""), nullptr);
}

TEST(QueryLanguage, ReadsNumberConditions) {
  using enum SearchOperator;
  constexpr double kHuge = std::numeric_limits<double>::max();
  struct Case {
    std::string value;
    NumberCondition condition;
  };
  // The operator passed in holds only if the value brings none of its own. In -5--3 the second
  // minus divides and the others are signs, giving -5 to -3. A number too big for a double is held
  // at the largest one, and an unreadable value gives a default condition.
  const Case cases[] = {
      {" 5000\t", {kAtLeast, 5000, 0, true}},
      {"12,5", {kAtLeast, 12.5, 0, true}},
      {"5.", {kAtLeast, 5, 0, true}},
      {",9", {kAtLeast, 0.9, 0, true}},
      {"+3", {kAtLeast, 3, 0, true}},
      {"-5000", {kAtLeast, -5000, 0, true}},
      {">5000", {kAbove, 5000, 0, true}},
      {"<= 0.8", {kAtMost, 0.8, 0, true}},
      {"8000-5000", {kBetween, 5000, 8000, true}},
      {"-5--3", {kBetween, -5, -3, true}},
      {"1.2 - 2", {kBetween, 1.2, 2, true}},
      {"1" + std::string(400, '0'), {kAtLeast, kHuge, 0, true}},
      {"", {}},
      {".", {}},
      {"-", {}},
      {"5000-", {}},
      {"5000lm", {}},
      {"1e4", {}},
      {"5 000", {}},
      {"1.2.3", {}},
      {"+-3", {}},
      {">=3-5", {}},
      {"nan", {}},
  };
  for (const Case& c : cases) EXPECT_EQ(ParseNumberCondition(c.value, kAtLeast), c.condition) << c.value;
}

TEST(QueryLanguage, AColonDependsOnTheField) {
  const auto op = [](const char* term) {
    const SearchQueryToken token = TokenizeSearchQuery(term).front();
    // The field is dereferenced unchecked, so the terms below must name known fields.
    return NumberConditionOf(token, *ResolveSearchField(token.field)).op;
  };
  // For a bare number a colon means at least for lumens but equal for throw. A written range wins
  // even over >=.
  EXPECT_EQ(op("lumens:5000"), SearchOperator::kAtLeast);
  EXPECT_EQ(op("throw:1.5"), SearchOperator::kEqual);
  EXPECT_EQ(op("throw<1.5"), SearchOperator::kBelow);
  EXPECT_EQ(op("lumens>=3000-5000"), SearchOperator::kBetween);
}

TEST(QueryLanguage, ComparesWithoutCase) {
  // The first byte of É in UTF-8 is above all ASCII letters, so it must be compared as unsigned to
  // sort after a.
  EXPECT_EQ(CompareNoCase("acme", "Éclair"), -1);
  EXPECT_EQ(CompareNoCase("ACME", "acme"), 0);
  EXPECT_EQ(CompareNoCase("acme 2", "Acme"), 1);
}

}  // namespace
}  // namespace halvo
