/*
 * Checks two pieces of view arithmetic: icons that are pushed apart until none covers another, and
 * cards laid out in a grid that has to stay inside the frame. Both are called with plain numbers
 * and need no document. The icons are moved in place, while the grid is returned and then asked
 * for centres and hits.
 */
#include "projector/view/icon_spread.h"

#include <gtest/gtest.h>

#include <cmath>
#include <vector>

#include "projector/view/hud_cards.h"

namespace halvo {
namespace {

TEST(IconSpread, IconsThatWouldCoverEachOtherMoveApart) {
  constexpr double kSpacing = 42;
  std::vector<SpreadIcon> icons{{{100, 100}, {}},
                                {{100, 100}, {0, -1}},   // on the first one: goes where it prefers
                                {{110, 130}, {1, 0}},    // beside it: goes on the way that it is off already
                                {{300, 100}, {-1, 0}}};  // far away: stays
  SpreadHandleIcons(icons, kSpacing);
  EXPECT_EQ(icons[0].place, (Point2{100, 100}));
  EXPECT_EQ(icons[1].place, (Point2{100, 58}));
  // The offset (10, 30) is 31.6 long, less than 42, so the icon moves outwards along its own line
  // of slope 3.
  EXPECT_NEAR((icons[2].place.y - 100) / (icons[2].place.x - 100), 3, 1e-9);
  EXPECT_EQ(icons[3].place, (Point2{300, 100}));

  // All nine want the same place. Each pair is measured, with 0.002 allowed for rounding.
  std::vector<SpreadIcon> pile(9, {{0, 0}, {1, 0}});
  SpreadHandleIcons(pile, kSpacing);
  for (std::size_t i = 0; i < pile.size(); ++i) {
    for (std::size_t k = 0; k < i; ++k) {
      EXPECT_GE(std::sqrt(SquaredLength(pile[i].place - pile[k].place)), kSpacing - 0.002) << i << " " << k;
    }
  }
}

TEST(HudCards, GridGrowsFromItsCornerAndStaysInTheView) {
  const host::View::Frame frame{0, 0, 1279, 719};
  // The defaults: 12 pixels from the left edge, 42 above the lower one.
  const HudCardGrid one = LayoutHudCards(frame, 1, {});
  EXPECT_NEAR(one.Centre(0).x - one.half_width, 12, 1e-9);
  EXPECT_NEAR(one.Centre(0).y + one.half_width, 719 - 42, 1e-9);

  for (const HudPlacement& placement :
       {HudPlacement{0, 1, 1}, HudPlacement{1, 0, 1}, HudPlacement{0.4, 0.6, 2}}) {
    for (const int count : {2, 5, 13}) {
      const HudCardGrid grid = LayoutHudCards(frame, count, placement);
      for (int card = 0; card < count; ++card) {
        const Point2 centre = grid.Centre(card);
        EXPECT_GE(centre.x - grid.half_width, 11.999) << count;
        EXPECT_LE(centre.x + grid.half_width, 1279 - 11.999) << count;
        // The header sits above the card, so it counts only against the upper edge.
        EXPECT_GE(centre.y - grid.half_width - grid.header, 39.999) << count;
        EXPECT_LE(centre.y + grid.half_width, 719 - 41.999) << count;
        EXPECT_TRUE(grid.IsOnCard(centre.x, centre.y));
      }
    }
  }
  // Thirteen cards in four columns would need a fourth row; five columns hold them as 5 + 5 + 3.
  const HudCardGrid many = LayoutHudCards({0, 0, 300, 719}, 13, {});
  EXPECT_EQ(many.columns, 5) << "never more than three rows";
}

}  // namespace
}  // namespace halvo
