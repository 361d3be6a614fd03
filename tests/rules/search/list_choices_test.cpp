/*
 * Tests the choices behind the result list and the comparison table, and a query by resolution.
 * The list functions change ResultListSettings in place and keep visible columns, widths and sort
 * order consistent with each other. The comparison table is built afresh from the pinned ids and a
 * flag that keeps just the rows that differ.
 */
#include "rules/search/list_choices.h"

#include <gmock/gmock.h>

#include "rules/search/compare_rows.h"
#include "rules/search/projector_search.h"
#include "rules/search/search_catalogue.h"

namespace halvo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;
using namespace search_column;

TEST(ListChoicesTest, AColumnTakesItsWidthAndTheOrderAlong) {
  ResultListSettings settings;
  settings.column_widths = {80, 90};
  // The list is already sorted by lumens in descending order, so choosing that column again turns
  // the order round.
  SortByColumn(settings, kLumens);
  EXPECT_TRUE(settings.sort_ascending) << "a second time";
  ToggleColumn(settings, kWeight);
  ToggleColumn(settings, kLumens);
  EXPECT_THAT(settings.visible_columns, ElementsAre(kResolution, kWeight));
  // Widths go by position: the 80 leaves with the lumens column, and weight, which had none, gets
  // 0.
  EXPECT_THAT(settings.column_widths, ElementsAre(90, 0));
  EXPECT_EQ(settings.sort_column, kModel);

  SortByColumn(settings, kWeight);
  EXPECT_FALSE(settings.sort_ascending);
  ShowAllColumns(settings);
  EXPECT_THAT(settings.visible_columns, SizeIs(24));
  EXPECT_EQ(settings.sort_column, kWeight);
  HideAllColumns(settings);
  EXPECT_THAT(settings.visible_columns, IsEmpty());
  EXPECT_EQ(settings.sort_column, kModel);
  EXPECT_TRUE(settings.sort_ascending);
}

TEST(CompareTableTest, ShowsThePinsAsTheyWerePinned) {
  const auto catalogue = SearchCatalogue();
  // 4711 is in no catalogue row and is skipped, so four pins make three models.
  const std::vector<quern::RowId> pins{4, 4711, 1, 2};
  const CompareTable table = BuildCompareTable(*catalogue, pins, 1, false);
  ASSERT_THAT(table.models, SizeIs(3));
  EXPECT_EQ(table.models[0].name, "Delta");
  EXPECT_TRUE(table.models[1].is_selected);

  const CompareRow& reach = table.rows.back();
  EXPECT_EQ(reach.sub_text, "0.700 \u2013 3.000");
  EXPECT_TRUE(reach.cells[0].not_communicated) << "its lens has no ratio";
  EXPECT_EQ(reach.cells[1].bar_text, "0.700 \u2013 1.800");
  // The bars share one scale up to the largest ratio of all the pinned models, which makes their
  // lengths comparable.
  EXPECT_EQ(reach.cells[1].scale_max, 3);

  const auto labels = [&](std::vector<quern::RowId> pinned) {
    std::vector<std::string> found;
    for (const CompareRow& row : BuildCompareTable(*catalogue, pinned, 0, true).rows) {
      found.push_back(row.label);
    }
    return found;
  };
  // One model alone cannot differ from anything, so no rows remain. Projectors 1 and 4 share a
  // brand, and that row drops out.
  EXPECT_THAT(labels({1}), IsEmpty());
  EXPECT_THAT(labels({1, 4}), testing::AllOf(testing::Contains("Weight"), testing::Contains("Throw coverage"),
                                             testing::Not(testing::Contains("Brand"))));
  EXPECT_THAT(BuildCompareTable(*catalogue, {}, 1, false).rows, IsEmpty());
}

TEST(QueryFilterTest, FourKIsAResolutionToo) {
  auto catalogue = SearchCatalogue();
  catalogue->Projectors[1].MatrixH = 4096;
  catalogue->Projectors[1].MatrixV = 2160;
  ProjectorSearch search;
  search.SetCatalogue(catalogue);
  search.ApplySearchQuery("4K");
  // Results are positions in Projectors, so 1 is the row changed above.
  EXPECT_THAT(search.results, ElementsAre(1));
}

}  // namespace
}  // namespace halvo
