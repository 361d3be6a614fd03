/*
 * Checks the text of the lux panel and its place beside the pointer. The three switches choose
 * lux, distance and pixel size, and each reading gives one line of whatever is left to show.
 */
#include "rules/light/lux_panel.h"

#include <gmock/gmock.h>

namespace halvo {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

TEST(LuxPanel, SaysWhoLightsThePoint) {
  const LuxReading near{"A", 512.34, 532, 1.041};
  const LuxReading far{"B", 312, 1200, 0};
  const double total = near.lux + far.lux;
  EXPECT_THAT(LuxPanelLines({near}, near.lux, {true, true, true}),
              ElementsAre("512.3 lux | 5.32 m | 1.04 mm/px"));
  // The total comes only with several readings and the lux switched on. A pixel size of 0 is
  // unknown and left out, so the last reading alone may yield no line.
  EXPECT_THAT(LuxPanelLines({near, far}, total, {true, false, true}),
              ElementsAre("Total: 824.3 lux (2 projectors)", "512.3 lux | 1.04 mm/px", "312.0 lux"));
  EXPECT_THAT(LuxPanelLines({near, far}, total, {false, true, false}), ElementsAre("5.32 m", "12.00 m"));
  EXPECT_THAT(LuxPanelLines({far}, far.lux, {false, false, true}), IsEmpty());
  EXPECT_THAT(LuxPanelLines({}, 0, {false, false, false}), ElementsAre("No projector lights this point"));
}

TEST(LuxPanel, StaysInTheFrame) {
  const PixelRect frame{10, 20, 799, 599};
  const struct {
    Point2 anchor;
    double width, left, top;
  } cases[] = {
      {{400, 300}, 138, 232, 330}, {{60, 300}, 138, 10, 330},   {{400, 590}, 138, 232, 553},
      {{900, 0}, 138, 661, 30},    {{400, 300}, 2000, 10, 330},
  };
  // The panel goes 30 to the left of the anchor and 30 below it: 400 - 30 - 138 = 232. It is then
  // pushed into the frame, as in 599 - 46 = 553, and a panel that is too wide keeps to the left
  // edge.
  for (const auto& c : cases) {
    const PixelRect panel = PlaceLuxPanel(frame, c.anchor, c.width, 46);
    EXPECT_EQ(panel.left, c.left) << c.anchor.x;
    EXPECT_EQ(panel.top, c.top) << c.anchor.y;
    EXPECT_EQ(panel.right - panel.left, c.width);
  }
}

}  // namespace
}  // namespace halvo
