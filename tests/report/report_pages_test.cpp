/*
 * Composes reports from sample scenes and examines the pages as lists of placed items, with no
 * window, render or file. A scene and a report go into ComposeReportPages, and the tests count or
 * measure the texts and pictures that come out. Others call the steps beneath it directly: the
 * tables, the frame labels and layout, and the numbers on a plan. Most scenes are the sample
 * scene, changed in the one respect a test is about, so the expected texts depend on its
 * projectors and their order.
 */
#include "rules/report/report_pages.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <numeric>
#include <set>

#include "rules/report/demo_report.h"
#include "rules/report/plan_labels.h"
#include "rules/report/render_frames.h"
#include "rules/report/report_tables.h"
#include "rules/report/report_text.h"
#include "selftest/sample_scene.h"

namespace halvo {
namespace {

// Counts items whose whole text matches. A text that was wrapped into two lines is therefore not
// found, which some tests rely on.
int CountTexts(const ReportPage& page, const std::string& text) {
  return static_cast<int>(std::count_if(page.items.begin(), page.items.end(),
                                        [&](const PageItem& item) { return item.text == text; }));
}

// A show with more projectors than a page has lines.
ReportScene MakeLargeScene() {
  ReportScene scene = MakeSampleScene();
  // Copies the first four projectors in turn and labels the copies P5 to P104. New labels keep the
  // rows apart in the pages, while the key and the rig of the original are kept.
  for (int i = 0; i < 100; ++i) {
    ReportProjectorRow row = scene.projectors[static_cast<std::size_t>(i % 4)];
    row.label = "P" + std::to_string(i + 5);
    row.name = "Stage left, upper truss, projector with a long name that has to wrap";
    scene.projectors.push_back(row);
  }
  return scene;
}

TEST(ReportPages, RepeatTheHeadOfATableThatGoesOn) {
  ReportDocument report;
  report.sections.push_back({.id = 1, .title = "Rigging"});
  report.sections[0].blocks.push_back(
      {.id = 2, .kind = BlockKind::kTable, .table_source = TableSource::kPlacement});
  const ReportPages pages = ComposeReportPages(report, MakeLargeScene());
  ASSERT_GT(pages.pages.size(), 2u);
  // "Heading" stands for the table's head: exactly one on each page, so it is neither missing on a
  // later page nor repeated within one.
  for (const ReportPage& page : pages.pages) EXPECT_EQ(CountTexts(page, "Heading"), 1);
}

// A crew hangs the machines of a stack from one sheet.
TEST(ReportPages, KeepTheMachinesOfARigTogether) {
  const ReportScene scene = MakeLargeScene();
  for (const TableSource source : {TableSource::kPlacement, TableSource::kRigs}) {
    ReportDocument report;
    report.sections.push_back({.id = 1});
    report.sections[0].blocks.push_back({.id = 2, .kind = BlockKind::kTable, .table_source = source});
    const ReportPages pages = ComposeReportPages(report, scene);
    ASSERT_GT(pages.pages.size(), 2u);
    for (const ReportPage& page : pages.pages) {
      for (const ReportProjectorRow& row : scene.projectors) {
        // The machines of a stack are listed as .a and .b. Equal counts mean that a page has both
        // or neither; a projector that isn't stacked has 0 of each and passes.
        EXPECT_EQ(CountTexts(page, row.label + ".a"), CountTexts(page, row.label + ".b")) << row.label;
      }
    }
  }
}

TEST(ReportPages, WrapTheLongTextsOfATableAlone) {
  ReportScene scene = MakeSampleScene();
  // 81 wide characters with a single place to break make the name column ask for far more than its
  // share. The group beside it must still come out in one piece.
  scene.projectors[0].name = std::string(40, 'W') + ' ' + std::string(40, 'W');
  scene.projectors[0].group = "The left half of the wall";
  ReportDocument report;
  report.sections.push_back({.id = 1});
  report.sections[0].blocks.push_back(
      {.id = 2, .kind = BlockKind::kTable, .table_source = TableSource::kSurfaces});
  const ReportPages pages = ComposeReportPages(report, scene);
  EXPECT_EQ(CountTexts(pages.pages.at(0), scene.projectors[0].group), 1);
}

// What a reader of the printed page would see as a fault.
TEST(ReportPages, KeepTextsApartAndWithinTheMargins) {
  // The area that a text covers on the page, kept with the text for the failure messages.
  struct Box {
    double left, top, right, bottom;
    std::string text;
  };
  const ReportScene scene = MakeLargeScene();
  ReportDocument report = MakeDemoReport(scene);
  // Without a space there is nowhere to break at a word, yet the title must stay within the
  // margins.
  report.title = std::string(300, 'W');
  for (int i = 0; i < 80; ++i) report.summary += "\nLine " + std::to_string(i);
  report.client = "A client with a name that is much longer than its column";
  const ReportPages pages = ComposeReportPages(report, scene);
  // Summed over all pages, the last line of the summary appears once: the long text was neither
  // cut off nor repeated where it runs on to another page.
  EXPECT_EQ(
      std::accumulate(pages.pages.begin(), pages.pages.end(), 0,
                      [](int sum, const ReportPage& page) { return sum + CountTexts(page, "Line 79"); }),
      1);
  for (const ReportPage& page : pages.pages) {
    std::vector<Box> boxes;
    for (const PageItem& item : page.items) {
      if (item.kind != PageItem::kText) continue;
      const double width = MeasureTextWidth(item.text, item.bold, item.size);
      // An item's y is the baseline, and the letters are taken to rise 0.72 of the size above it.
      // A text of size 10 at y = 100 covers 92.8 to 100.
      const Box box{item.x, item.y - item.size * 0.72, item.x + width, item.y, item.text};
      EXPECT_GE(box.left, kPageMargin - 0.1) << box.text;
      EXPECT_LE(box.right, kPageWidth - kPageMargin + 0.1) << box.text;
      // Compares with the earlier texts of the same page, which covers each pair once. The first
      // overlap ends the test.
      for (const Box& other : boxes) {
        const bool apart = box.right <= other.left || other.right <= box.left || box.bottom <= other.top ||
                           other.bottom <= box.top;
        ASSERT_TRUE(apart) << box.text << " over " << other.text;
      }
      boxes.push_back(box);
    }
  }
}

TEST(ReportPages, PlaceOnePictureForEachRenderedFrame) {
  const ReportScene scene = MakeSampleScene();
  ReportDocument report = MakeDemoReport(scene);
  report.sections[0].blocks.push_back(NewReportBlock(report, BlockKind::kAllProjectors));
  const ReportPages pages = ComposeReportPages(
      report, scene, [](std::int32_t, std::int32_t frame) { return frame == 1 ? kQueued : kRendered; });
  int pictures = 0;
  for (const ReportPage& page : pages.pages) {
    for (const PageItem& item : page.items) pictures += item.kind == PageItem::kPicture;
  }
  // Frame 1 of each block is still queued and gets no picture. The demo's block has three frames
  // and so gives 2; the added block has one for each of the four projectors and gives 3.
  EXPECT_EQ(pictures, 2 + 3);
}

TEST(ReportPages, ShowNothingTwice) {
  // With fewer projectors than frames, the demo has to fill up with other views instead of showing
  // one again. Even without a projector there must be two different ones.
  for (std::size_t count = 0; count < 4; ++count) {
    ReportScene scene = MakeSampleScene();
    scene.projectors.resize(count);
    const ReportDocument demo = MakeDemoReport(scene);
    const ReportBlock& hero = demo.sections[0].blocks[1];
    std::set<std::string> sources;
    for (std::int32_t frame = 0; frame < BlockFrameCount(hero, scene); ++frame) {
      EXPECT_TRUE(sources.insert(FrameSourceKey(hero, scene, frame)).second) << count;
    }
    EXPECT_GE(sources.size(), 2u);
  }
}

// Two areas are apart if one ends before or where the other begins, across or down. An area from
// 30 to 36 and one that starts at 36 touch but don't overlap.
bool AreApart(const PlanArea& a, const PlanArea& b) {
  return a.x >= b.x + b.width || b.x >= a.x + a.width || a.y >= b.y + b.height || b.y >= a.y + a.height;
}

TEST(ReportPages, NumberMachinesOnAPlanBesideAllOfThem) {
  // A fixed 7 per character makes the result independent of a font: "P1" is 14 wide.
  const auto width_of = [](const std::string& text) { return 7.0 * static_cast<double>(text.size()); };
  // Far apart, in a row, and in a row that leaves no room for a number beside each. Two hang above each
  // other.
  for (const double distance : {40.0, 16.0, 8.0}) {
    // The machines are 6 wide, which leaves gaps of 34, 10 and 2 between them. A number 14 wide
    // fits into the first alone, so the other rows need places above or below.
    SCOPED_TRACE(distance);
    std::vector<PlanMark> marks;
    for (int i = 0; i < 9; ++i)
      marks.push_back({{30 + i * distance, 90, 6, 12}, "P" + std::to_string(i + 1)});
    // Lies almost exactly on the first machine, at 31 instead of 30, so the two share a label. Ten
    // marks thus give nine labels.
    marks.push_back({{31, 90, 6, 12}, "P10"});
    const std::vector<PlanLabel> labels = ArrangePlanLabels(marks, 400, 200, 12, width_of);
    ASSERT_EQ(labels.size(), 9u);
    EXPECT_EQ(labels[0].mark.text, "P1, P10");
    for (std::size_t i = 0; i < labels.size(); ++i) {
      const PlanArea& at = labels[i].area;
      EXPECT_TRUE(at.x >= 0 && at.x + at.width <= 400 && at.y >= 0 && at.y + at.height <= 200);
      // A number must keep clear of all machines, not just of its own, or it could be read as
      // belonging to a neighbour.
      for (const PlanMark& mark : marks) EXPECT_TRUE(AreApart(at, mark.machine)) << i << " on " << mark.text;
      for (std::size_t k = 0; k < i; ++k) EXPECT_TRUE(AreApart(at, labels[k].area)) << i << " over " << k;
    }
  }
}

TEST(ReportPages, SayBelowAPictureWhatAProjectorShowsThere) {
  struct Case {
    bool active, lamp, emits, pattern, solo;
    const char* label;
  };
  // A projector that is inactive or has its lamp off is "(off)" whatever the frame asks for. If
  // just emits is false, the frame's own solo decides: without it the label is "(off)", with it
  // the picture is named as lit.
  const Case cases[] = {
      {true, true, true, true, false, "From P1, test pattern"},
      {true, true, true, false, true, "From P1, alone"},
      {true, false, false, true, false, "From P1 (off)"},
      {false, true, false, true, true, "From P1 (off)"},
      // Muted by another's solo, which a picture of its own overrules.
      {true, true, false, true, false, "From P1 (off)"},
      {true, true, false, true, true, "From P1, test pattern, alone"},
  };
  ReportScene scene = MakeSampleScene();
  ReportProjectorRow& row = scene.projectors[0];
  for (const Case& each : cases) {
    row.active = each.active;
    row.lamp = each.lamp;
    row.emits = each.emits;
    // The bits go with the source keys by position, so one source needs one of each.
    const ReportBlock block{.kind = BlockKind::kFrames,
                            .source_keys = {row.key},
                            .pattern_bits = {each.pattern},
                            .solo_bits = {each.solo}};
    EXPECT_EQ(FrameLabel(block, scene, 0), each.label);
  }
}

TEST(ReportPages, SayWhenAStackCannotSpanItsPicture) {
  const ReportBlock table{.kind = BlockKind::kTable, .table_source = TableSource::kRigs};
  const ReportTable rigs = MakeReportTable(table, MakeSampleScene());
  std::vector<std::string> notes;
  // The notes are rows of their own among the machines. The expected texts are in the order of the
  // rigs.
  for (const TableRow& row : rigs.rows) {
    if (row.kind == TableRow::kNote) notes.push_back(row.cells[0].text);
  }
  EXPECT_THAT(notes, testing::ElementsAre(
                         "2 machines (2 piled up) share one picture.",
                         "2 machines (2 side by side) can't share one picture: a lands 25,5 cm off it."));
}

TEST(ReportPages, SayHowAStackHangs) {
  struct Case {
    std::int32_t piled, beside;
    double pitch, bank;
    const char* size;
  };
  // A bank of 90 degrees turns the stack on its side and swaps the two counts: 3 piled and 2
  // beside become 2 piled up and 3 side by side. At 180 they stay. A pitch of -90 lays a pile
  // flat, so its machines are side by side. A count of 1 isn't mentioned.
  const Case cases[] = {
      {2, 1, 0, 180, "(2 piled up)"},
      {2, 1, 0, 90, "(2 side by side)"},
      {1, 2, 10, -90, "(2 piled up)"},
      {3, 2, 0, 0, "(3 piled up \u00d7 2 side by side)"},
      {3, 2, 0, 90, "(2 piled up \u00d7 3 side by side)"},
      {2, 1, -90, 0, "(2 side by side)"},
  };
  const ReportBlock table{.kind = BlockKind::kTable, .table_source = TableSource::kPlacement};
  for (const Case& each : cases) {
    ReportScene scene = MakeRigScene();
    ReportProjectorRow& row = scene.projectors[0];
    row.piled = each.piled;
    row.beside = each.beside;
    row.pitch = each.pitch;
    row.bank = each.bank;
    EXPECT_THAT(MakeReportTable(table, scene).rows.at(1).cells[0].text, testing::HasSubstr(each.size));
  }
}

TEST(ReportPages, NameTheUsersOfAModelInRanges) {
  ReportScene scene;
  for (int i = 1; i <= 8; ++i) {
    // The fifth projector is of another model and breaks the run, so the others are named in two
    // ranges.
    scene.projectors.push_back({.label = "P" + std::to_string(i), .model = i == 5 ? "Other" : "Same"});
  }
  const ReportTable inventory = MakeReportTable({.table_source = TableSource::kInventory}, scene);
  EXPECT_EQ(inventory.rows.at(0).cells.back().text, "P1 \u2013 P4, P6 \u2013 P8");
  EXPECT_EQ(inventory.rows.at(1).cells.back().text, "P5");
  scene.projectors.resize(2);
  // Two neighbours are listed one by one, since a range would be no shorter.
  EXPECT_EQ(MakeReportTable({}, scene).rows.at(0).cells.back().text, "P1, P2");
}

TEST(ReportPages, MakeRoomForAnUprightPicture) {
  ReportScene scene = MakeSampleScene();
  // Swapping width and height turns a 16:10 view upright, which makes its width 10 / 16 = 0.625 of
  // its height.
  for (ReportCameraChoice& camera : scene.cameras) std::swap(camera.resolution_x, camera.resolution_y);
  ReportBlock block{.kind = BlockKind::kFrames, .source_keys = {scene.projectors[3].key}};
  const std::vector<FrameRectangle> frames = LayoutRenderFrames(block, scene);
  ASSERT_EQ(frames.size(), 1u);
  EXPECT_NEAR(frames[0].width / frames[0].height, 0.625, 0.001);
  // Filling the full width of the page would make an upright picture too tall, so its height is
  // limited and the width follows from the ratio.
  EXPECT_LT(frames[0].height, kPageHeight * 0.8);
}

TEST(ReportPages, WorkForASceneWithoutProjectors) {
  const ReportScene empty;
  EXPECT_FALSE(ComposeReportPages(MakeDemoReport(empty), empty).pages.empty());
  ReportDocument nothing;
  // The cover is a page of its own. Without it and without sections there is nothing to compose,
  // and the result is no page rather than a blank one.
  nothing.cover = false;
  EXPECT_TRUE(ComposeReportPages(nothing, empty).pages.empty());
}

}  // namespace
}  // namespace halvo
