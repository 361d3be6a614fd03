/*
 * Checks a scrolling list pane through a sample of fifty rows in a small dialog, then the colour
 * and drawing helpers for such lists. Painting makes the sample live: DrawPane tells the content's
 * height, applies a pending reveal and adds the click zones of the rows in sight. A press then
 * reaches the dialog as an action if it meets a zone, and ClickOutsideZones if it meets neither
 * zone nor scroll bar.
 */
#include "windows/panes/list_user_area.h"

#include <gmock/gmock.h>

#include "headless/gestures.h"
#include "headless/script.h"
#include "host/dialog.h"
#include "host/interface_colours.h"
#include "windows/panes/list_rows.h"

namespace halvo {
namespace {

constexpr int32_t kPane = 1001;

// Rows of 20 pixels below a header of 20. A narrow zone lies over the left end of each row.
class SamplePane : public ListUserArea {
 public:
  host::Size MinSize() override { return {200, 120}; }
  int rows = 50;
  std::vector<std::pair<int, bool>> outside;

 protected:
  // The order matters: the content's height bounds the scrolling, the pending reveal may move it,
  // and the rows in sight and their zones depend on the result. With 50 rows the content is 20 +
  // 1000 = 1020 pixels high.
  void DrawPane(host::Canvas&) override {
    SetContent({0, 20 + 20 * rows}, 20);
    RevealPendingRow(20);
    const auto [first, end] = RowsInSight(20, rows);
    for (int row = first; row < end; ++row) {
      const int y = 20 + row * 20 - ScrollY();
      AddZone({{0, y, 150, 20}, 1, row});
      AddZone({{0, y, 10, 20}, 2, row, 7});
    }
  }
  void ClickOutsideZones(int x, int, bool right) override { outside.emplace_back(x, right); }
};

class PaneDialog : public host::Dialog {
 public:
  SamplePane pane;
  std::vector<PaneAction> actions;

 protected:
  void CreateLayout() override { AddArea(kPane, pane); }
  bool Command(int32_t, const host::Container& action) override {
    actions.push_back(ReadPaneAction(action));
    return true;
  }
};

class ListUserAreaTest : public testing::Test {
 protected:
  // Not in the constructor, where ASSERT_TRUE cannot be used. The paint is needed because DrawPane
  // is what adds the zones.
  void SetUp() override {
    ASSERT_TRUE(dialog.Open(999100, {200, 120}));
    dialog.Paint();
  }

  host::Script user;
  PaneDialog dialog;
  SamplePane& pane = dialog.pane;
};

// At y = 45 lies row 1, as (45 - 20) / 20 rounds down to 1. x = 5 is in both zones, 50 in the wide
// one alone, and 160 past its end at 150.
TEST_F(ListUserAreaTest, TheZoneAddedLastTakesTheClick) {
  host::Press(dialog, kPane, {5, 45}, {.double_click = true});
  host::Press(dialog, kPane, {50, 45}, {.button = 2});
  host::Press(dialog, kPane, {160, 45}, {.button = 2});
  ASSERT_EQ(dialog.actions.size(), 2u);
  EXPECT_EQ(dialog.actions[0].action, 2);
  EXPECT_EQ(dialog.actions[0].value, 1);
  EXPECT_EQ(dialog.actions[0].second_value, 7);
  EXPECT_TRUE(dialog.actions[0].double_click);
  EXPECT_EQ(dialog.actions[1].action, 1);
  EXPECT_TRUE(dialog.actions[1].right_button);
  EXPECT_THAT(pane.outside, testing::ElementsAre(std::pair(160, true)));
}

TEST_F(ListUserAreaTest, TheWheelScrollsWithinTheContent) {
  const int line = host::FontHeight(host::FontId::kBody);
  // A notch scrolls two lines of text, so ten notches, cut to three, make 6 lines. One back leaves
  // 4, and three more would pass the top and stop at 0.
  EXPECT_TRUE(host::TurnWheel(dialog, kPane, {50, 50}, -10));
  EXPECT_EQ(pane.ScrollY(), 6 * line) << "three steps at most";
  host::TurnWheel(dialog, kPane, {50, 50}, 1);
  EXPECT_EQ(pane.ScrollY(), 4 * line);
  host::TurnWheel(dialog, kPane, {50, 50}, 3);
  EXPECT_EQ(pane.ScrollY(), 0);

  pane.rows = 3;
  pane.Redraw();
  EXPECT_FALSE(host::TurnWheel(dialog, kPane, {50, 50}, -1)) << "the window may want it";
}

TEST_F(ListUserAreaTest, TheScrollBarIsDraggedFromEndToEnd) {
  const int x = pane.Width() - 6, last = 20 + 50 * 20 - pane.Height();
  host::Press(dialog, kPane, {x, 25}, {.path = {{x, 500}}});
  EXPECT_EQ(pane.ScrollY(), last);
  host::Press(dialog, kPane, {x, pane.Height() - 5}, {.path = {{x, -500}}});
  EXPECT_EQ(pane.ScrollY(), 0);
  // Beside the thumb it jumps there.
  host::Press(dialog, kPane, {x, pane.Height() - 1});
  EXPECT_EQ(pane.ScrollY(), last);
  EXPECT_TRUE(dialog.actions.empty());

  // Without a scroll bar its place belongs to the rows.
  pane.rows = 2;
  pane.Redraw();
  host::Press(dialog, kPane, {x, 45});
  // The single entry also shows that the earlier presses on the bar did not get through to the
  // pane.
  EXPECT_EQ(pane.outside.size(), 1u);
}

TEST_F(ListUserAreaTest, RevealsARowWithAsLittleScrollingAsPossible) {
  const int room = pane.Height() - 20;
  const auto scroll_to = [&](int row) {
    // The row is brought into sight by RevealPendingRow in the next DrawPane, hence the paint
    // before the position is read.
    pane.Reveal(row);
    pane.Redraw();
    dialog.Paint();
    return pane.ScrollY();
  };
  EXPECT_EQ(scroll_to(0), 0);
  // With a pane 120 high, room is 100: row 30 ends at 620, so the scroll is 520. Row 29 is then in
  // sight and moves nothing; row 10 lies above and comes to the top at 200.
  EXPECT_EQ(scroll_to(30), 31 * 20 - room);
  EXPECT_EQ(scroll_to(29), 31 * 20 - room);
  EXPECT_EQ(scroll_to(10), 200);
  EXPECT_EQ(scroll_to(49), 50 * 20 - room);
}

TEST(ListColoursTest, FollowTheThemeAndDoWithoutOne) {
  host::Script user;
  user.SetInterfaceColour(host::interface_colour::kBackground, std::nullopt);
  user.SetInterfaceColour(host::interface_colour::kText, std::nullopt);
  const ListColours dark = LoadListColours();
  EXPECT_EQ(dark.base, (host::Rgb8{37, 37, 37}));
  EXPECT_EQ(dark.ink, (host::Rgb8{241, 241, 243}));

  user.SetInterfaceColour(host::interface_colour::kBackground, host::Rgb8{200, 200, 200});
  user.SetInterfaceColour(host::interface_colour::kText, host::Rgb8{40, 40, 40});
  const ListColours light = LoadListColours();
  EXPECT_EQ(light.band, (host::Rgb8{182, 182, 182}));
  EXPECT_EQ(light.ink, (host::Rgb8{20, 20, 20}));
}

TEST(PaneDrawingTest, ElidesWholeCharacters) {
  const host::Font font = host::FontId::kBody;
  const auto room_for = [&](std::string_view text) { return host::TextWidth(text, font); };
  EXPECT_EQ(ElideToWidth("abcdef", room_for("abcdef"), font), "abcdef");
  EXPECT_EQ(ElideToWidth("abcdef", room_for("abcdef") - 1, font), "abc...");
  EXPECT_EQ(ElideToWidth("abcdef", room_for("..."), font), "...");
  EXPECT_EQ(ElideToWidth("abcdef", 1, font), "...");
  EXPECT_EQ(ElideToWidth("abcdef", 0, font), "");
  // Each of the accented letters takes two bytes, and the cut has to fall between such pairs.
  EXPECT_EQ(ElideToWidth("ab\xC3\xA9\xC3\xA9\xC3\xA9\xC3\xA9", room_for("ab\xC3\xA9..."), font),
            "ab\xC3\xA9...");
}

TEST(PaneDrawingTest, NeverMakesAnotherNumberOfOne) {
  const host::Font font = host::FontId::kBody;
  // A number is kept whole or dropped: "115..." would make 115 of 1152. A decimal point and a
  // space between digits belong to the number, so "14 00..." loses all of it, while "1920 x 12..."
  // keeps the complete 1920.
  const struct {
    const char *text, *room, *shown;
  } cases[] = {
      {"1152 lux", "1152...", "1152..."},
      {"1152 lux", "115...", "..."},
      {"2.17 mm", "2.1...", "..."},
      {"14 000 ISO", "14 00...", "..."},
      {"1920 x 1200", "1920 x 12...", "1920 x ..."},
      {"Helio 1600", "Helio 1...", "Helio ..."},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(ElideToWidth(c.text, host::TextWidth(c.room, font), font), c.shown) << c.text << ' ' << c.room;
  }
}

std::string Picture(host::Canvas& canvas) {
  std::string rows;
  for (int y = 0; y < canvas.Height(); ++y) {
    for (int x = 0; x < canvas.Width(); ++x) rows += canvas.Pixel(x, y).r ? '#' : '.';
    rows += '\n';
  }
  return rows;
}

TEST(PaneDrawingTest, RoundedShapes) {
  constexpr host::Rgb8 kWhite{255, 255, 255};
  auto filled = host::Canvas::Create(8, 6);
  FillRoundedBox(*filled, {0, 0, 8, 6}, 9, kWhite);
  EXPECT_EQ(Picture(*filled),
            ".######.\n"
            "########\n"
            "########\n"
            "########\n"
            "########\n"
            ".######.\n");

  auto outline = host::Canvas::Create(8, 6);
  OutlineRoundedBox(*outline, {0, 0, 8, 6}, 2, kWhite);
  EXPECT_EQ(Picture(*outline),
            ".######.\n"
            "##....##\n"
            "#......#\n"
            "#......#\n"
            "#......#\n"
            ".######.\n");

  auto sides = host::Canvas::Create(6, 4);
  // The left side runs the full height, as its corners are not asked for. The right one bends
  // inwards at the top, so row 0 is lit at x = 4 and not at 5.
  StrokeRoundedBox(*sides, kLeftSide | kRightSide | kTopRightCorner, 2, kWhite);
  EXPECT_EQ(Picture(*sides),
            "#...#.\n"
            "#...##\n"
            "#....#\n"
            "#....#\n");
}

}  // namespace
}  // namespace halvo
