/*
 * Tests what the search shows about the lenses of a projector: the list thinned by query words,
 * the lens that stays selected, the range pane and the accessories a lens conflicts with.
 * BuildLensRows yields the rows that SettleSelectedLens and BuildLensPane take as input, so a
 * query affects the selection through the rows it leaves. In the sample, lens 10 is the default of
 * projector 1 and lens 11 reaches the smaller ratio.
 */
#include "rules/search/lens_rows.h"

#include <gmock/gmock.h>

#include "rules/search/search_catalogue.h"
#include "rules/search/spec_detail.h"

namespace halvo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using Words = std::vector<std::string>;

std::vector<quern::RowId> LensesFor(const Words& words) {
  std::vector<quern::RowId> lenses;
  for (const SearchLensRow& row : BuildLensRows(*SearchCatalogue(), 1, words)) lenses.push_back(row.lens_id);
  return lenses;
}

TEST(LensRows, ShowWhatALensDoesOnTheProjector) {
  const auto rows = BuildLensRows(*SearchCatalogue(), 1, {});
  ASSERT_EQ(rows.size(), 2u);
  EXPECT_EQ(rows[0].name, "ET-Short");  // reaches the smaller ratio
  EXPECT_EQ(rows[1].type_name, "Zoom");
  EXPECT_EQ(rows[1].throw_text, "1.200 - 1.800");
  EXPECT_EQ(rows[1].aperture_text, "f/1.8 - f/2.4");
  EXPECT_TRUE(rows[1].is_default);

  // Copied by value, because the vector is gone at the end of this statement and a reference to
  // its first row would dangle.
  const SearchLensRow nameless = BuildLensRows(*SearchCatalogue(), 4, {}).front();
  EXPECT_EQ(nameless.name, "Lens");
  EXPECT_EQ(nameless.type_name, "-");
  EXPECT_EQ(nameless.aperture_text, "-");
}

TEST(LensRows, WordsOfALensThinTheList) {
  EXPECT_THAT(LensesFor({"acme"}), ElementsAre(11, 10));
  EXPECT_THAT(LensesFor({"acme", "zoom"}), ElementsAre(10));
  // A lens has to match all the words. These two each fit a different lens, so none is left.
  EXPECT_THAT(LensesFor({"short", "zoom"}), IsEmpty());
}

TEST(LensRows, TheSelectedLensStaysWhileItIsListed) {
  const auto catalogue = SearchCatalogue();
  const auto settle = [&](const Words& words, quern::RowId selected) {
    return SettleSelectedLens(*catalogue, 1, BuildLensRows(*catalogue, 1, words), selected);
  };
  // A listed selection is kept, and with none the default lens 10 is taken. When the words remove
  // lens 10, the choice falls on lens 11, which is still listed; with no rows left it becomes 0.
  EXPECT_EQ(settle({}, 11), 11);
  EXPECT_EQ(settle({}, 0), 10);
  EXPECT_EQ(settle({"short"}, 10), 11);
  EXPECT_EQ(settle({"short", "zoom"}, 10), 0);
}

TEST(LensPane, HasAScaleWhenThereIsARange) {
  const auto catalogue = SearchCatalogue();
  const LensPaneContent pane = BuildLensPane(*catalogue, 1, BuildLensRows(*catalogue, 1, {}), 10);
  EXPECT_EQ(pane.range_text, "0.700 \u2013 1.800");
  EXPECT_EQ(pane.scale_max, 1.8);
  EXPECT_TRUE(pane.rows[1].is_selected);
  EXPECT_FALSE(pane.rows[0].is_selected);
  const LensPaneContent empty = BuildLensPane(*catalogue, 3, {}, 0);
  EXPECT_EQ(empty.range_text, "-");
  // Without a ratio the scale ends at 1, not at 0.
  EXPECT_EQ(empty.scale_max, 1);
}

TEST(AccessoryConflicts, NameWhatTheLensDoes) {
  const auto catalogue = SearchCatalogue();
  using Entry = AccessoryConflictEntry;
  // The same accessory can appear twice, once with an effect and once with none. With lens 0 there
  // can still be entries; with projector 0 there are none.
  EXPECT_THAT(AccessoryConflictList(*catalogue, 1, 10),
              ElementsAre(Entry{50, "Collides"}, Entry{50, ""}, Entry{51, ""}));
  EXPECT_THAT(AccessoryConflictList(*catalogue, 1, 11), ElementsAre(Entry{50, "Shadow"}));
  EXPECT_THAT(AccessoryConflictList(*catalogue, 1, 0), ElementsAre(Entry{50, ""}));
  EXPECT_THAT(AccessoryConflictList(*catalogue, 0, 10), IsEmpty());
}

TEST(AccessoryConflicts, RowsAreThinnedUnlessNothingIsLeft) {
  const auto catalogue = SearchCatalogue();
  const AccessoryConflictRow frame{"Rigging frame", "-", "Collides"};
  const AccessoryConflictRow free_frame{"Rigging frame", "-", ""};
  const AccessoryConflictRow hood{"Smoke hood", "-", ""};
  // No accessory name contains acme, yet hood still thins the list. Hood and rigging occur in no
  // single row together, and all three rows are shown.
  EXPECT_THAT(BuildConflictRows(*catalogue, 1, 10, Words{"hood", "acme"}), ElementsAre(hood));
  EXPECT_THAT(BuildConflictRows(*catalogue, 1, 10, Words{"hood", "rigging"}),
              ElementsAre(frame, free_frame, hood));
}

TEST(DefaultLens, ComesWithItsSmallestRatio) {
  const auto catalogue = SearchCatalogue();
  const auto expect = [&](quern::RowId projector, quern::RowId lens, double ratio) {
    EXPECT_EQ(DefaultLensForProjector(*catalogue, projector).lens_id, lens) << projector;
    EXPECT_EQ(DefaultLensForProjector(*catalogue, projector).throw_ratio, ratio) << projector;
  };
  // The ratio is the minimum of the default lens, not of the projector, whose other lens goes down
  // to 0.7. Projector 3 has no lens and gets zeros.
  expect(1, 10, 1.2);
  expect(2, 11, 2);
  expect(3, 0, 0);
}

}  // namespace
}  // namespace halvo
