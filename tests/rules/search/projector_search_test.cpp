/*
 * Tests the search as a whole: a query picks projectors, settings sort, group and fold them, and
 * the selection follows what is found. ApplySearchQuery updates the results and settles the
 * selected projector and lens along with their rows. Changes made straight to the settings show
 * once RebuildResultList has run, which Lines does before it reads the list.
 */
#include "rules/search/projector_search.h"

#include <gmock/gmock.h>

#include "rules/search/search_catalogue.h"

namespace halvo {
namespace {

using testing::ElementsAre;

class ProjectorSearchTest : public testing::Test {
 protected:
  ProjectorSearchTest() {
    search.SetCatalogue(SearchCatalogue());
    // Grouping is cleared so that list positions match projectors without headers between them;
    // tests of groups set their own columns.
    search.settings.group_columns.clear();
    search.ApplySearchQuery("");
  }

  // Headers with their counts, and names.
  std::vector<std::string> Lines() {
    search.RebuildResultList();
    std::vector<std::string> lines;
    for (const ResultListItem& item : search.list.items) {
      lines.push_back(item.is_group ? std::string(item.label) + " " + std::to_string(item.count)
                                    : std::string(item.name));
    }
    return lines;
  }

  ProjectorSearch search;
};

TEST_F(ProjectorSearchTest, SortsWithMissingValuesLast) {
  search.settings.sort_column = search_column::kWeight;
  // Alpha weighs 24 and Delta 9.5, while the other two have no weight. Those stay at the end in
  // both directions, ordered by name.
  EXPECT_THAT(Lines(), ElementsAre("Alpha", "Delta", "beta", "G-3"));
  search.settings.sort_ascending = true;
  EXPECT_THAT(Lines(), ElementsAre("Delta", "Alpha", "beta", "G-3"));
  // Equal brands by name, without case and always ascending.
  search.settings.sort_column = search_column::kBrand;
  EXPECT_THAT(Lines(), ElementsAre("Alpha", "Delta", "G-3", "beta"));
  search.settings.sort_ascending = false;
  EXPECT_THAT(Lines(), ElementsAre("beta", "Alpha", "Delta", "G-3"));
}

TEST_F(ProjectorSearchTest, GroupsInTheOrderOfTheirValues) {
  search.settings.group_columns = {search_column::kLumens};  // two projectors read 12 500 ISO
  EXPECT_THAT(Lines(),
              ElementsAre("12 500 ISO 2", "Alpha", "Delta", "5 000 ISO 1", "beta", "(N.C) 1", "G-3"));
  search.settings.group_columns = {search_column::kBrightnessBand};
  // Bands run from low to high by value; as text, 10000 would come before 5000. The unknown band
  // is last.
  EXPECT_THAT(Lines(), ElementsAre("5000 - 10000 lm 1", "beta", "10000 - 20000 lm 2", "Alpha", "Delta",
                                   "Brightness N.C 1", "G-3"));
}

TEST_F(ProjectorSearchTest, FoldedGroupsHideTheirInnerLevels) {
  search.settings.group_columns = {search_column::kQuadPixelDrive, search_column::kSource};
  EXPECT_THAT(Lines(),
              ElementsAre("No 3", "Laser 1", "Alpha", "(N.C) 2", "beta", "G-3", "Yes 1", "(N.C) 1", "Delta"));
  EXPECT_EQ(search.list.items[2].indent, 28);
  // A path joins the labels from the outermost level inwards, with \x1F before each. A hex escape
  // swallows any hex digits that follow it, so a label starting with A to F would need a split
  // literal.
  EXPECT_EQ(search.list.group_paths[1], "\x1FNo\x1FLaser");

  search.settings.collapsed_groups = {"\x1FNo", "\x1FYes\x1F(N.C)"};
  // Folding No removes its inner headers and their paths as well, but its count remains 3.
  EXPECT_THAT(Lines(), ElementsAre("No 3", "Yes 1", "(N.C) 1"));
  EXPECT_THAT(search.list.group_paths, ElementsAre("\x1FNo", "\x1FYes", "\x1FYes\x1F(N.C)"));
  EXPECT_EQ(search.list.FirstProjector(), 0);
  // The text comes from projectors hidden in folded groups, so folding does not change the
  // column's width.
  EXPECT_EQ(search.list.columns[0].widest_text, "12 500 ISO");
}

TEST_F(ProjectorSearchTest, ARowShowsItsColumnsAndMarks) {
  search.settings.visible_columns = {search_column::kWeight, search_column::kBrand};
  search.settings.column_widths = {80};
  search.settings.pinned_ids = {4};
  // Called for the rebuild alone; the returned lines are not needed.
  Lines();
  const ResultListItem& delta = search.list.items[1];
  EXPECT_THAT(delta.cells, ElementsAre("9.5 kg", "Acme"));
  EXPECT_TRUE(delta.pinned);
  EXPECT_FALSE(delta.selected);
  EXPECT_TRUE(search.list.items[0].selected);
  EXPECT_EQ(search.list.columns[0].width, 80);
  // A column without a stored width gets 0.
  EXPECT_EQ(search.list.columns[1].width, 0);
}

TEST_F(ProjectorSearchTest, TheSelectionStaysWhileItIsFound) {
  EXPECT_EQ(search.selected_projector_id, 1);
  EXPECT_EQ(search.selected_lens_id, 10);
  search.SelectSearchProjector(2);
  EXPECT_EQ(search.selected_lens_id, 11);
  search.ApplySearchQuery("et-short");
  // Lens 11 is the ET-Short, which projectors 1 and 2 both take, so the selection survives the
  // query.
  EXPECT_EQ(search.selected_projector_id, 2);
  EXPECT_EQ(search.ResultCountText(), "2 of 4");

  search.ApplySearchQuery("acme hood");
  // Projector 2 is no longer found, and the selection moves to the first result.
  EXPECT_EQ(search.selected_projector_id, 1);
  EXPECT_TRUE(search.list.items[0].selected);
  EXPECT_THAT(search.conflict_rows, ElementsAre(AccessoryConflictRow{"Smoke hood", "-", ""}));

  search.ApplySearchQuery("nobody");
  EXPECT_EQ(search.selected_projector_id, 0);
  EXPECT_FALSE(search.CanAddToScene());
  EXPECT_TRUE(search.lens_rows.empty());
  EXPECT_TRUE(search.conflict_rows.empty());
}

TEST_F(ProjectorSearchTest, TheBrandPopupFollowsTheQuery) {
  const auto brand = [&](const char* query) {
    search.ApplySearchQuery(query);
    // BrandOfControls gives a position in brands, not a brand id; position 0 is All brands.
    return search.brands[search.BrandOfControls()].label;
  };
  EXPECT_THAT(search.brands,
              ElementsAre(BrandChoice{0, "All brands"}, BrandChoice{1, "Acme"}, BrandChoice{3, "acme"},
                          BrandChoice{5, "Big Beam"}, BrandChoice{2, "\u00C9clair"}));
  // The brand must be given in full, though case does not matter. A part of a name, or a query
  // without a brand, leaves the popup at All brands.
  EXPECT_EQ(brand("brand=\"BIG beam\" lumens>1"), "Big Beam");
  EXPECT_EQ(brand("brand=big"), "All brands");
  EXPECT_EQ(brand("laser"), "All brands");
}

}  // namespace
}  // namespace halvo
