/*
 * A small catalogue is built with known facts and deliberate gaps, then turned into an info sheet
 * for a chosen projector, lens and frame. The cells are compared as finished text, so units,
 * decimals and the marks for unknown values are fixed here. Other cases follow the light loss
 * along the throw ratio and check what is shown when there is no model, or one without names.
 */
#include "rules/windows/info_sheet.h"

#include <gtest/gtest.h>

#include <map>

namespace halvo {
namespace {

constexpr quern::RowId kProjector = 1;
constexpr quern::RowId kBareProjector = 2;
constexpr quern::RowId kLens = 3;
constexpr quern::RowId kFrame = 4;

// The two losses are those at the wide and the tele end; -1 stands for unknown.
quern::ProjectorDatabase Catalogue(double loss_wide = 10, double loss_tele = 20) {
  quern::ProjectorDatabase catalogue("sample");
  catalogue.Brands = {{1, 0, "Lumora"}};
  catalogue.Series = {{1, 1, "Arc"}};
  catalogue.ChipTechnology = {{7, 0, "3-chip"}};

  // Both rows are made before a reference to the first is taken, since growing the table later
  // could leave it dangling.
  catalogue.Projectors.resize(2);
  quern::ProjectorRow& projector = catalogue.Projectors[0];
  projector.IdProjector = kProjector;
  projector.IdBrand = projector.IdSerie = 1;
  projector.Label = "Arc 30";
  projector.MatrixH = 1920;
  projector.MatrixV = 1200;
  projector.IdChipTechnology = "7";
  projector.HasQuadPixelDrive = true;
  projector.ChipSizeD = 0.96;
  projector.LumensNormalANSI = 30000;
  // Only the width is set, so the sheet shows the other two dimensions as 0.000.
  projector.Width = 0.8;
  projector.PowerNormal220 = 2100;
  projector.VInclination = 360;
  projector.HInclination = 15;
  catalogue.Projectors[1].IdProjector = kBareProjector;

  catalogue.Lenses.resize(1);
  catalogue.Lenses[0].IdLens = kLens;
  catalogue.Lenses[0].Model3DName = "zoom";
  catalogue.Lenses[0].MinFValue = 2;
  catalogue.Lenses[0].MaxFValue = 2.5;
  catalogue.Relations.resize(1);
  quern::LensRelation& relation = catalogue.Relations[0];
  relation.IdProjector = kProjector;
  relation.IdLens = kLens;
  relation.CommercialRatioMin = 2;  // the columns may be the wrong way round
  relation.CommercialRatioMax = 1;
  relation.LuminosityLossW = loss_wide;
  relation.LuminosityLossT = loss_tele;

  catalogue.Accessories = {{kFrame, "Cage", "FR-4", 0, 0, "", 0, 9}};
  // The 3 and the -1 come out as table and ceiling, the latter as N.C.
  catalogue.AccessoryFrame = {{kFrame, 1, 3, -1, 0.6}};
  catalogue.ProjectorAccessories = {{kProjector, kFrame}};
  // Found in quern through the type of its argument, so it needs no prefix. It runs after the
  // tables are filled.
  IndexCatalogueRows(catalogue);
  return catalogue;
}

// Flattens the sections so that a test can ask by caption. If a caption came twice, the later cell
// would win.
std::map<std::string, std::string> Cells(const InfoSheet& sheet) {
  std::map<std::string, std::string> cells;
  for (const InfoSheetSection& section : sheet.sections) {
    for (const InfoSheetCell& cell : section.cells) cells[cell.caption] = cell.text;
  }
  return cells;
}

TEST(FillInfoSheet, ShowsWhatTheCatalogueKnows) {
  const quern::ProjectorDatabase catalogue = Catalogue();
  const InfoSheet sheet =
      FillInfoSheet({.projector_id = kProjector, .lens_id = kLens, .frame_reference = kFrame}, &catalogue);
  EXPECT_EQ(sheet.title, "Arc 30");
  EXPECT_EQ(sheet.subtitle, "Lumora - Arc");
  EXPECT_EQ(sheet.frame_caption, "Frame");
  EXPECT_EQ(sheet.frame_name, "FR-4");

  auto cells = Cells(sheet);
  // A cell with several values writes N.C for an unknown one, but is empty when none is known. The
  // throw ratio is put in ascending order although the relation holds it reversed.
  const std::pair<const char*, const char*> expected[] = {
      {"CHIP TECHNOLOGY", "3-chip"},
      {"NATIVE RESOLUTION", "1920 x 1200"},
      {"IMAGE RATIO", "16/10"},
      {"CHIP SIZE", "0.96 in"},
      {"REFRESH RATE", ""},
      {"QUAD PIXEL DRIVE", "Yes"},
      {"CENTER LUMENS", ""},
      {"NORMAL (ISO / ANSI)", "N.C / 30000"},
      {"ECO (ISO / ANSI)", ""},
      {"DIMENSIONS (W x H x D)", "0.800 x 0.000 x 0.000 m"},
      {"POWER (STRIKE / NORMAL / ECO)", "N.C / 2100 / N.C W"},
      {"MAX TILT (V / H)", "360 deg / 15 deg"},
      {"WITH FRAME (TABLE / CEILING)", "3 / N.C"},
      {"MODEL", "zoom"},
      {"F-VALUE", "2.0 / 2.5"},
      {"THROW RATIO", "1.000 - 2.000"},
  };
  for (const auto& [caption, text] : expected) {
    // Asked first because indexing the map creates an empty text, which would pass for a cell that
    // is expected to be empty.
    EXPECT_TRUE(cells.contains(caption)) << caption;
    EXPECT_EQ(cells[caption], text) << caption;
  }
  EXPECT_FALSE(cells.contains("AT CURRENT THROW"));

  const InfoSheet enhanced = FillInfoSheet({.projector_id = kProjector, .quad_pixel = true}, &catalogue);
  // Quad pixel doubles both sides, 1920 x 1200 to 3840 x 2400.
  EXPECT_EQ(Cells(enhanced)["ENHANCED RESOLUTION"], "3840 x 2400");
  EXPECT_EQ(enhanced.sections[3].cells.size(), 2u);  // no lens
}

TEST(FillInfoSheet, TheLossOfLightFollowsTheThrowRatio) {
  struct Case {
    double wide, tele, ratio;
    bool several;
    const char* both;
    const char* current;
  };
  // The lens covers ratios 1 to 2, so 1.5 lies halfway: 10 + 0.5 x (20 - 10) = 15. Beyond the ends
  // the nearest loss holds. If one end is unknown the other is used as it is, and a ratio of 0
  // gives no current loss.
  const Case cases[] = {
      {10, 20, 1.5, false, "10.0 % / 20.0 %", "15.0 %"},
      {10, 20, 0.8, false, "10.0 % / 20.0 %", "10.0 %"},
      {10, 20, 3, false, "10.0 % / 20.0 %", "20.0 %"},
      {10, 20, 1.5, true, "10.0 % / 20.0 %", "Multiple"},
      {12.5, 12.5, 0, false, "12.5 %", ""},
      {-1, 8, 1.5, false, "N.C / 8.0 %", "8.0 %"},
      {-1, -1, 1.5, false, "", ""},
  };
  for (const Case& c : cases) {
    // The difference of the addresses is the row's index, which names the case in a failure.
    SCOPED_TRACE(&c - cases);
    const quern::ProjectorDatabase catalogue = Catalogue(c.wide, c.tele);
    auto cells = Cells(FillInfoSheet({.projector_id = kProjector,
                                      .lens_id = kLens,
                                      .loss_shown = true,
                                      .live_throw_ratio = c.ratio,
                                      .live_several = c.several},
                                     &catalogue));
    EXPECT_EQ(cells["LIGHT LOSS (WIDE / TELE)"], c.both);
    // A missing cell reads as an empty text here, so the last case doesn't tell one from the
    // other.
    EXPECT_EQ(cells["AT CURRENT THROW"], c.current);
  }
}

TEST(FillInfoSheet, SaysWhyItIsEmpty) {
  const quern::ProjectorDatabase catalogue = Catalogue();
  // A missing id and a missing catalogue give the same reason, unlike an id that the catalogue
  // doesn't know.
  EXPECT_EQ(FillInfoSheet({}, &catalogue).empty_reason, "No model selected.");
  EXPECT_EQ(FillInfoSheet({.projector_id = kProjector}, nullptr).empty_reason, "No model selected.");
  const InfoSheet unknown = FillInfoSheet({.projector_id = 123}, &catalogue);
  EXPECT_EQ(unknown.empty_reason, "Model 123 is not in this database.");
  EXPECT_TRUE(unknown.sections.empty());
}

TEST(FillInfoSheet, AModelWithoutNamesIsCalledByItsId) {
  const quern::ProjectorDatabase catalogue = Catalogue();
  // This row has only its id, so the title is made from that. The custom reference gives a fixed
  // frame name instead of an accessory's.
  const InfoSheet sheet =
      FillInfoSheet({.projector_id = kBareProjector, .frame_reference = kCustomFrameReference}, &catalogue);
  EXPECT_EQ(sheet.title, "Reference 2");
  EXPECT_EQ(sheet.subtitle, "");
  EXPECT_EQ(sheet.frame_name, "Custom Frame");
}

}  // namespace
}  // namespace halvo
