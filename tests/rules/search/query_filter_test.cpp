/*
 * Queries are tokenized, read into conditions and run against an index of the small shared
 * catalogue. The table lists the ids that must remain, in catalogue order. A change to that
 * catalogue's rows therefore changes the answers expected here.
 */
#include "rules/search/query_filter.h"

#include <gtest/gtest.h>

#include "rules/search/search_catalogue.h"

namespace halvo {
namespace {

TEST(QueryFilter, LetsThroughWhatMeetsEveryTerm) {
  const SearchIndex index(SearchCatalogue());
  // Equality on lumens lets 5000 meet 5000.004 but not 5000.01. A lens range matches when it
  // overlaps the asked one: 1.7-2 meets both 1.2 to 1.8 and 2 to 3. Conditions on lenses must hold
  // for one and the same lens, so a zoom below 1 finds nothing although projector 1 has a zoom and
  // a short lens.
  const std::pair<const char*, std::vector<quern::RowId>> cases[] = {
      {"", {1, 2, 3, 4}},
      // Free words stand in names, brands, series, lenses and accessories.
      {"ALPHA", {1}},
      {"g-3", {3}},
      {"acme", {1, 3, 4}},
      {"stadium", {1}},
      {"et-short", {1, 2}},
      {"lens", {4}},
      {"frame-a", {1}},
      {"hood", {1}},
      {"acme et-", {1}},
      {"acme hood beta", {}},
      {"foo:bar", {}},
      // Texts.
      {"brand=ACME", {1, 3, 4}},
      {"brand>acme", {1, 3, 4}},
      {"lamp=laser", {1}},
      {"res=1920x", {1}},
      {"serie=acme", {}},
      // Numbers. What is unknown passes no condition, unless the catalogue keeps it as 0.
      {"lumens>=5000", {1, 2, 4}},
      {"lumens=5000", {2}},
      {"lumens=5000.01", {}},
      {"lumens=12499.6-12500", {1, 4}},
      {"lumens>12000 lumens<12500", {4}},
      {"lumens>-5", {1, 2, 4}},
      {"width<1", {1, 2, 3, 4}},
      {"hpix=1920", {1}},
      {"quad=yes", {4}},
      {"quad=off", {1, 2, 3}},
      // A lens must meet all that is asked of lenses.
      {"throw=1.5", {1}},
      {"throw=0.7", {1}},
      {"throw=1", {}},
      {"throw<0.8", {1}},
      {"throw<0.7", {}},
      {"throw>=3", {2}},
      {"throw=1.7-2", {1, 2}},
      {"lenstype=zoom throw<1", {}},
      {"lenstype=fixed throw<1", {1}},
      {"fvalue=2.8", {1, 2}},
      {"fvalue<1.9", {1}},
      {"lens=lens", {4}},
      // Without effect.
      {"lumens> quad=perhaps lumens=1e4 brand=", {1, 2, 3, 4}},
  };
  for (const auto& [query, expected] : cases) {
    std::vector<quern::RowId> found;
    for (const RowPosition row : FilterProjectors(index, ReadConditions(TokenizeSearchQuery(query)))) {
      // The filter returns row positions, which start at 0, while the table names ids, which start
      // at 1.
      found.push_back(index.catalogue->Projectors[row].IdProjector);
    }
    EXPECT_EQ(found, expected) << query;
  }
}

TEST(QueryFilter, ChipsKnowTheirTerm) {
  const SearchConditions conditions = ReadConditions(TokenizeSearchQuery("brand= Laser lumens=x tr<1"));
  // The number is the term's position in the query, counting terms without a chip: brand= is 0 and
  // lumens=x is 2, so the throw chip carries 3.
  EXPECT_EQ(conditions.query_chips,
            (std::vector<QueryChip>{{R"("Laser")", 1, false}, {"throw < 1", 3, true}}));
  EXPECT_EQ(conditions.free_words, std::vector<std::string>{"laser"});
  EXPECT_EQ(conditions.not_understood, std::vector<std::string>{"lumens=x"})
      << "one without a value isn't done";
}

}  // namespace
}  // namespace halvo
