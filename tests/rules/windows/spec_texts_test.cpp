/*
 * Checks the texts that a projector's catalogue rows turn into, first as a list of id and text,
 * then as the labelled cells of a sheet. The catalogue tests start from a fresh sample, change
 * single fields of it and compare strings, so an expected text rests on the sample's values plus
 * that one change. The two forms treat gaps differently: the list shows a dash, while the sheet's
 * pair writes N.C for a missing half.
 */
#include "rules/windows/spec_texts.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <functional>
#include <map>

#include "rules/projector/sample.h"

namespace halvo {
namespace {

using testing::Each;
using testing::ElementsAre;
using testing::Field;
using testing::IsEmpty;
using testing::SizeIs;

std::map<param::Id, std::string> Texts(const ProjectorParameters& p,
                                       const quern::ProjectorDatabase* catalogue) {
  // Lookup by id makes the tests independent of the list's order; if an id came twice, the later
  // text would win.
  std::map<param::Id, std::string> texts;
  for (const ParameterText& text : FormatSpecValues(p, catalogue)) texts[text.id] = text.text;
  return texts;
}

std::string Cell(const quern::ProjectorDatabase& catalogue, const std::string& label) {
  for (const SpecCell& cell : FormatSpecSheet(&catalogue, kModel, 0).cells) {
    if (cell.label == label) return cell.value;
  }
  // This text matches no expected value, so a label that isn't found fails the comparison instead
  // of passing for an empty cell.
  return "no such cell";
}

TEST(FormatSpecValues, AProjectorWithoutAKnownModelHasNone) {
  const quern::ProjectorDatabase catalogue = SampleCatalogue();
  ProjectorParameters custom = SampleParameters();
  custom.source = 1;
  ProjectorParameters unknown = SampleParameters();
  unknown.projector_id = 99;
  // The list keeps its full length of 24 even when nothing is known, so a reader can rely on the
  // entries being there.
  const auto none = testing::AllOf(SizeIs(24), Each(Field(&ParameterText::text, "-")));
  EXPECT_THAT(FormatSpecValues(custom, &catalogue), none);
  EXPECT_THAT(FormatSpecValues(unknown, &catalogue), none);
  EXPECT_THAT(FormatSpecValues(SampleParameters(), nullptr), none);
}

struct ValueCase {
  param::Id id;
  const char* text;
  // Changes the first projector row of a catalogue made for this case alone, so no case sees
  // another's change.
  std::function<void(quern::ProjectorRow&)> set;
};

TEST(FormatSpecValues, ShowsWhatTheCatalogueHasAndADashForTheRest) {
  using Row = quern::ProjectorRow;
  // Zero contrast or zero lumens count as missing, but a zero inclination is a real angle. A pair
  // with one known half keeps a dash for the other, as in "15° / -", and a pair with none shrinks
  // to a single dash.
  const ValueCase cases[] = {
      {6010, "Acme", [](Row&) {}},
      {6011, "X1", [](Row&) {}},
      {6020, "3-chip", [](Row&) {}},
      {6021, "-", [](Row&) {}},
      {6022, "1920 x 1200", [](Row&) {}},
      {6022, "1920 x 1080 -> 3840 x 2160 (XPR)",
       [](Row& row) {
         // The sample's 1200 rows become 1080, and the pixel drive doubles both sides: 1920 x 1080
         // gives 3840 x 2160.
         row.MatrixV = 1080;
         row.HasQuadPixelDrive = true;
       }},
      {6023, "16:10", [](Row&) {}},
      {6024, "No", [](Row&) {}},
      {6025, "0.96\" diag / -", [](Row& row) { row.ChipSizeD = 0.96; }},
      {6027, "-", [](Row& row) { row.ContrastRatio = 0; }},
      {6030, "5000 / - lm", [](Row&) {}},
      {6030, "-", [](Row& row) { row.LumensNormalISO = 0; }},
      {6031, "-", [](Row&) {}},
      {6040, "0.520 x 0.210 x 0.600 m",
       [](Row& row) {
         row.Width = 0.52;
         row.Height = 0.21;
         row.Depth = 0.6;
       }},
      {6041, "20.0 kg", [](Row&) {}},
      {6044, "- / 350 / - W", [](Row& row) { row.PowerEco220 = 350; }},
      {6045, "-", [](Row&) {}},
      {6045, "0° / 360°", [](Row& row) { row.VInclination = 0, row.HInclination = 360; }},
      {6045, "15° / -", [](Row& row) { row.VInclination = 15; }},
      {6050, "W-10", [](Row&) {}},
      {6051, "Wide", [](Row&) {}},
      {6053, "F0.0 - F2.5", [](Row&) {}},
  };
  for (const ValueCase& c : cases) {
    quern::ProjectorDatabase catalogue = SampleCatalogue();
    c.set(catalogue.Projectors[0]);
    EXPECT_EQ(Texts(SampleParameters(), &catalogue).at(c.id), c.text) << c.id;
  }
}

TEST(FormatSpecValues, AnUnknownLensLeavesTheProjectorsTexts) {
  const quern::ProjectorDatabase catalogue = SampleCatalogue();
  ProjectorParameters p = SampleParameters();
  p.lens_id = 99;
  EXPECT_EQ(Texts(p, &catalogue).at(6010), "Acme");
  for (const param::Id id : {6050, 6051, 6052, 6053}) EXPECT_EQ(Texts(p, &catalogue).at(id), "-") << id;
}

TEST(FormatSpecSheet, NamesTheMissingHalfOfAPair) {
  struct {
    double iso, ansi;
    // Both 0 and -1 count as missing here. The unit appears only when both halves are known, and
    // with neither the cell still exists but is empty.
    const char* text;
  } const cases[] = {
      {5000, 4800, "5000 / 4800 lm"}, {0, -1, "0 / N.C"}, {-1, 4800, "N.C / 4800"}, {-1, -1, ""}};
  for (const auto& c : cases) {
    quern::ProjectorDatabase catalogue = SampleCatalogue();
    catalogue.Projectors[0].LumensNormalISO = c.iso;
    catalogue.Projectors[0].LumensNormalANSI = c.ansi;
    EXPECT_EQ(Cell(catalogue, "LUMENS (ISO / ANSI)"), c.text);
  }
}

TEST(FormatSpecSheet, EndsWithTheFrameThatWasChosen) {
  const quern::ProjectorDatabase catalogue = SampleCatalogue();
  const auto frame_cells = [&](std::int32_t choice) {
    std::vector<SpecCell> cells = FormatSpecSheet(&catalogue, kModel, choice).cells;
    // The first 12 cells don't depend on the frame. With fewer than 12, this range would run past
    // the end.
    cells.erase(cells.begin(), cells.begin() + 12);
    return cells;
  };
  // A choice of 0 is no frame, 1 is a custom one, and 1000 plus a row id is a frame of the
  // catalogue. So 1099 means row 99, which doesn't exist and adds no cells.
  EXPECT_THAT(frame_cells(0), IsEmpty());
  EXPECT_THAT(frame_cells(1), ElementsAre(SpecCell{"FRAME", "Custom Frame"}));
  EXPECT_THAT(
      frame_cells(1000 + kFrame),
      ElementsAre(SpecCell{"FRAME", "FR-5"}, SpecCell{"STACK WITH FRAME (TABLE / CEILING)", "4 / N.C"}));
  EXPECT_THAT(frame_cells(1099), IsEmpty());
}

TEST(FormatSpecSheet, AnUnknownProjectorHasNoCells) {
  const quern::ProjectorDatabase catalogue = SampleCatalogue();
  for (const quern::RowId id : {0, 99}) {
    EXPECT_FALSE(FormatSpecSheet(&catalogue, id, 0).found);
    EXPECT_THAT(FormatSpecSheet(&catalogue, id, 0).cells, IsEmpty());
  }
  EXPECT_FALSE(FormatSpecSheet(nullptr, kModel, 0).found);
}

TEST(FormatSpecSheet, CutsALongTextBetweenCharacters) {
  quern::ProjectorDatabase catalogue = SampleCatalogue();
  // In UTF-8 the last letter takes two bytes, so the label has 94 + 2 = 96. Keeping only the first
  // of the two would leave broken text, so the whole letter has to go.
  catalogue.ChipTechnology[0].Label = std::string(94, 'x') + "é";
  EXPECT_EQ(Cell(catalogue, "CHIP"), std::string(94, 'x'));
}

TEST(InfoSheetOf, NamesTheFrame) {
  ProjectorParameters p = SampleParameters();
  EXPECT_EQ(InfoSheetOf(p), (InfoSheetData{kModel, kWide, 0}));
  p.custom_frame = true;
  EXPECT_EQ(InfoSheetOf(p).frame_ref, -1);
  // The custom flag is still set, yet the catalogue frame wins and comes back as its plain row id,
  // without the 1000.
  p.frame_choice = 1000 + kFrame;
  EXPECT_EQ(InfoSheetOf(p).frame_ref, kFrame);
}

}  // namespace
}  // namespace halvo
