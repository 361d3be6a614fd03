/*
 * Checks which lenses of a projector a menu shows and in what order. The fixture fills a small
 * catalogue through Add, and the tests then ask for the sorted menu, for the lenses that suit a
 * throw ratio, or for copies of the relations.
 */
#include "engine/lens/lens_menu.h"

#include <gtest/gtest.h>

#include <string>

namespace halvo {
namespace {

class LensMenu : public testing::Test {
 protected:
  // Adds a lens together with its relation to projector 1, then rebuilds the index so that it
  // includes the new rows.
  void Add(std::int32_t id, const char* label, std::int32_t priority, double low, double high) {
    quern::LensRow lens;
    lens.IdLens = id;
    lens.Label = label;
    catalogue.Lenses.push_back(lens);
    quern::LensRelation relation;
    relation.IdProjector = 1;
    relation.IdLens = id;
    relation.PriorityLensesRange = priority;
    relation.CommercialRatioMin = low;
    relation.CommercialRatioMax = high;
    relation.FormulaRatioLWSW = "SW";
    relation.ImageCirclePolygon = "polygon";
    catalogue.Relations.push_back(relation);
    IndexCatalogueRows(catalogue);
  }

  std::vector<std::int32_t> Menu(bool catalogue_order) {
    std::vector<std::int32_t> ids;
    for (const auto* lens : LensMenuOfProjector(catalogue, 1, catalogue_order)) ids.push_back(lens->IdLens);
    return ids;
  }

  quern::ProjectorDatabase catalogue{""};
};

// Priority goes first in both orders. By range, equal ranges are sorted by label, so "Also near"
// precedes "Near". In catalogue order an empty range counts as ratio 0 and comes early, and ties
// keep the order of adding.
TEST_F(LensMenu, LensesWithoutARangeComeLastByName) {
  Add(1, "Zoom", 0, 0, 0);
  Add(2, "Far", 0, 2, 3);
  Add(3, "", 0, 0, 0);  // shown as "Lens"
  Add(4, "Near", 0, 1, 3);
  Add(5, "First", -1, 9, 9);
  Add(6, "Also near", 0, 1, 3);
  EXPECT_EQ(Menu(false), (std::vector<std::int32_t>{5, 6, 4, 2, 3, 1}));
  EXPECT_EQ(Menu(true), (std::vector<std::int32_t>{5, 1, 3, 4, 6, 2}));
}

TEST_F(LensMenu, OffersWhatMakesTheRatio) {
  const std::vector<std::int32_t> ids{4, 1, 2, 3};
  Add(1, "", 0, 1, 2);
  Add(2, "", 0, 3, 4);
  Add(3, "", 0, 0, 0);
  auto windows = CollectThrowWindowsOfDatabase(catalogue, 1, kWidthMode, 1, 1, 0, 0);
  ASSERT_EQ(windows.size(), 3u);
  using Ids = std::vector<std::int32_t>;
  // At 1.5 only lens 2 is dropped. Lens 4 has no window and lens 3 no ratios, so nothing speaks
  // against them.
  EXPECT_EQ(LensesOfferedInMenu(ids, windows, 9, false, 1.5), (Ids{4, 1, 3}));
  // Lens 2 stays when it is the one named, although its window does not cover 1.5.
  EXPECT_EQ(LensesOfferedInMenu(ids, windows, 2, false, 1.5), ids);
  // The flag, like a ratio of 0 below, turns the filter off.
  EXPECT_EQ(LensesOfferedInMenu(ids, windows, 9, true, 1.5), ids);
  EXPECT_EQ(LensesOfferedInMenu(ids, windows, 9, false, 0), ids);
}

TEST_F(LensMenu, RelationsAreCopiedWithoutImageCircles) {
  Add(1, "", 0, 1, 2);
  const auto relations = RelationsOfProjector(catalogue, 1);
  ASSERT_EQ(relations.size(), 1u);
  EXPECT_EQ(relations[0].FormulaRatioLWSW, "SW");
  // Add has stored a polygon here, so the empty text shows that the copy drops it.
  EXPECT_EQ(relations[0].ImageCirclePolygon, "");
  EXPECT_TRUE(RelationsOfProjector(catalogue, 2).empty());
}

}  // namespace
}  // namespace halvo
