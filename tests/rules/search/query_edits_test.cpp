/*
 * Query texts go through the tokenizer and then into the functions that show a query or rewrite
 * it: chips, replaced, removed and appended conditions, and the brightness range. The expected
 * strings are compared whole, so spacing, quoting and number format are part of what is fixed
 * here. One test fills a catalogue by hand instead, to see how far the brightness range reaches.
 */
#include "rules/search/query_edits.h"

#include <gtest/gtest.h>

#include "rules/search/query_filter.h"

namespace halvo {
namespace {

TEST(QueryEdits, ChipsSayWhatATermMeans) {
  // A null text means that the term gives no chip. Numbers are rewritten on the way: thousands are
  // grouped by blanks, a decimal comma becomes a point, and a reversed range is sorted, so
  // 8000-5000 reads 5 000 - 8 000.
  const std::pair<const char*, const char*> cases[] = {
      {"Laser", R"("Laser")"},
      {"foo:Bar", R"("foo:Bar")"},
      {"BRAND>Panasonic", "brand = Panasonic"},
      {"weight<12,5", "weight < 12.5 kg"},
      {"lumens:5000", "lumens >= 5 000 lm"},
      {"lumens=8000-5000", "lumens 5 000 - 8 000 lm"},
      {"contrast=1234567", "contrast = 1 234 567"},
      {"tr<0.8", "throw < 0.8"},
      {"throw=1.2-2.0", "throw 1.2 - 2"},
      {"qpd=ON", "quad = yes"},
      {"quad=0", "quad = no"},
      {"lens:ET-", "lens = ET-"},
      {"quad=maybe", nullptr},
      {"lumens=many", nullptr},
      {"lumens>", nullptr},
  };
  for (const auto& [term, text] : cases) {
    const std::vector<QueryChip> chips = ReadConditions(TokenizeSearchQuery(term)).query_chips;
    ASSERT_EQ(chips.size(), text ? 1u : 0u) << term;
    if (text) {
      EXPECT_EQ(chips.front().text, text);
    }
  }
  // At most two decimals remain and closing zeros go, so 0.001 ends as a plain 0.
  EXPECT_EQ(FormatQueryNumber(0.333), "0.33");
  EXPECT_EQ(FormatQueryNumber(0.001), "0");
  EXPECT_EQ(FormatQueryNumber(-1234), "-1 234");
}

TEST(QueryEdits, SettingAFieldReplacesItsTermsOnly) {
  struct Case {
    const char* query;
    const char* key;
    const char* value;
    const char* result;
  };
  // Old terms go whatever alias or case they use: setting throw drops tr<1 and throw>2 but leaves
  // f<2. The new term goes last, an empty value only removes, and a quote inside a value is
  // dropped.
  const Case cases[] = {
      {"", "brand", "Acme", "brand=Acme"},
      {"brand>x laser Brand=", "brand", "", "laser"},
      {"brand=Acme  laser", "brand", "Big Beam", R"(laser brand="Big Beam")"},
      {"tr<1 throw>2 f<2", "throw", "1", "f<2 throw=1"},
      {R"(label="a b" x)", "brand", "", R"("label=a b" x)"},
      {"\"a\tb\"", "brand", "c\td", "\"a\tb\" brand=\"c\td\""},
      {"x", "brand", R"(A"B)", "x brand=AB"},
  };
  for (const Case& c : cases) {
    const std::string result = SetQueryCondition(c.query, c.key, c.value);
    EXPECT_EQ(result, c.result);
    // Setting the same value again must change nothing, so the written term has to be read back as
    // the same field and value, quotes included.
    EXPECT_EQ(SetQueryCondition(result, c.key, c.value), result);
  }
}

TEST(QueryEdits, RemovesAndAppendsTerms) {
  const auto terms = TokenizeSearchQuery("a \"b\tc\" d=\"e f\"");
  EXPECT_EQ(QueryTextWithoutToken(terms, 0), "\"b\tc\" \"d=e f\"");
  EXPECT_EQ(QueryTextWithoutToken(terms, 2), "a \"b\tc\"");
  EXPECT_EQ(AppendFieldToQuery("", "brand"), "brand=");
  EXPECT_EQ(AppendFieldToQuery("laser", "brand"), "laser brand=");
  EXPECT_EQ(AppendFieldToQuery("laser ", "brand"), "laser brand=");
}

TEST(QueryEdits, BrightnessControlsFollowTheQuery) {
  // A single value such as lumens=8000 isn't a range and leaves both ends open. Bounds beyond the
  // end are held there instead of wrapping.
  const std::pair<const char*, LumensRange> cases[] = {
      {"laser", {0, 30000}},
      {"lumens>=8000", {8000, 30000}},
      {"lumens:9000,7", {9000, 30000}},
      {"lumens<6000", {0, 6000}},
      {"lumens=8000", {0, 30000}},
      {"lumens=5000-8000", {5000, 8000}},
      {"lumens>-5", {0, 30000}},
      {"lumens>1000 lumens=what", {1000, 30000}},
      {"lumens>4294968296", {30000, 30000}},  // 1000 in its lower 32 bits
      {"lumens<9999999999999999999999", {0, 30000}},
  };
  for (const auto& [query, range] : cases) {
    EXPECT_EQ(LumensRangeOfQuery(TokenizeSearchQuery(query), 30000), range) << query;
  }
  // The full range needs no condition, hence the empty value.
  EXPECT_EQ(LumensQueryValue({0, 30000}, 30000), "");
  EXPECT_EQ(LumensQueryValue({5000, 30000}, 30000), "5000-30000");
}

TEST(QueryEdits, BrightnessControlsReachTheBrightestProjector) {
  // The end is rounded up to a multiple of 5000, so 25001 gives 30000. It stays between 5000 and a
  // limit that fits 32 bits.
  const std::pair<double, std::int32_t> cases[] = {
      {-1, 5000}, {4200, 5000}, {25000, 25000}, {25001, 30000}, {1e300, 2000000000}};
  for (const auto& [brightest, end] : cases) {
    quern::ProjectorDatabase catalogue("");
    catalogue.Projectors.emplace_back().LumensNormalISO = brightest;
    EXPECT_EQ(LumensMaxOf(catalogue), end) << brightest;
  }
}

}  // namespace
}  // namespace halvo
