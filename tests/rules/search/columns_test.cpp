/*
 * Tests how catalogue rows become text for the search table, the detail list and the comparison of
 * projectors. Cell formats one value and adds its unit, and the column tests read their results
 * through it. The cases concentrate on what is missing: whether a zero is a real value, and
 * whether an unknown one leaves an empty cell or a text with N.C. Several tests pass rows that
 * belong to no catalogue table or alter the sample catalogue first.
 */
#include "rules/search/columns.h"

#include <gmock/gmock.h>

#include "rules/search/compare_rows.h"
#include "rules/search/search_catalogue.h"
#include "rules/search/spec_detail.h"

namespace halvo {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::Field;

// The row is passed apart from the catalogue, which serves for looking up what the row refers to,
// so a test can format a row of its own.
std::string Cell(const quern::ProjectorRow& projector, std::int32_t column) {
  return WithUnit(FormatSearchCell(*SearchCatalogue(), projector, column), SearchColumnById(column));
}

// Each id equals the position of its column in the table, so a column inserted in the middle has
// to shift the ids after it. Ids 27 and -1 yield the Model column instead of failing.
TEST(SearchColumns, StandAtTheirIds) {
  std::int32_t id = 0;
  for (const SearchColumn& column : SearchColumnTable()) EXPECT_EQ(column.id, id++) << column.label;
  EXPECT_STREQ(SearchColumnById(27).label, "Model");
  EXPECT_STREQ(SearchColumnById(-1).label, "Model");
}

TEST(SearchColumns, CellsShowWhatTheCatalogueKnows) {
  const auto catalogue = SearchCatalogue();
  struct Case {
    quern::RowId projector;
    std::int32_t column;
    const char* text;
  };
  // An empty text means that the value is not known. The inclination column leaves the cell empty
  // when neither direction is known, but writes N.C for one that is missing beside a known one;
  // the band columns write N.C rather than nothing.
  const Case cases[] = {
      {1, search_column::kModel, "Alpha"},
      {3, search_column::kModel, "G-3"},
      {1, search_column::kSeries, "Acme - Stadium"},
      {2, search_column::kSeries, ""},
      {1, search_column::kLumens, "12 500 ISO"},
      {3, search_column::kLumens, ""},
      {1, search_column::kResolution, "1920 \u00D7 1200"},
      {1, search_column::kChipSize, "0.96\""},
      {1, search_column::kSource, "Laser"},
      {1, search_column::kWeight, "24.0 kg"},
      {2, search_column::kWeight, ""},
      {4, search_column::kQuadPixelDrive, "Yes"},
      {2, search_column::kDimensions, "50 \u00D7 20 \u00D7 60 cm"},
      {1, search_column::kMaxInclination, "V 10\u00B0 / H N.C"},
      {2, search_column::kMaxInclination, ""},
      {1, search_column::kLenses, "2"},
      {3, search_column::kLenses, ""},
      {1, search_column::kThrowRange, "0.700 - 1.800"},
      {3, search_column::kThrowRange, ""},
      {4, search_column::kThrowRange, ""},
      {1, search_column::kBrightnessBand, "10000 - 20000 lm"},
      {3, search_column::kPowerBand, "Power N.C"},
  };
  for (const Case& c : cases) {
    // Relies on the sample projectors having the ids 1, 2, 3 and so on in table order.
    const quern::ProjectorRow& projector = catalogue->Projectors[static_cast<std::size_t>(c.projector - 1)];
    EXPECT_EQ(Cell(projector, c.column), c.text) << c.projector << " " << SearchColumnById(c.column).label;
  }
}

TEST(SearchColumns, ZeroIsAValueOnlyWhereItCanBe) {
  quern::ProjectorRow nothing;
  EXPECT_EQ(Cell(nothing, search_column::kModel), "Projector");
  // A weight or contrast of zero is shown as a value, while zero lumens or watts count as unknown.
  nothing.Weight = nothing.ContrastRatio = 0;
  nothing.LumensNormalISO = nothing.PowerNormal220 = 0;
  // The key starts with a digit but is not a number, so it must not be read as 1.
  nothing.IdLampType = "1a";
  EXPECT_EQ(Cell(nothing, search_column::kWeight), "0.0 kg");
  EXPECT_EQ(Cell(nothing, search_column::kContrast), "0:1");
  EXPECT_EQ(Cell(nothing, search_column::kLumens), "");
  EXPECT_EQ(Cell(nothing, search_column::kPower), "");
  EXPECT_EQ(Cell(nothing, search_column::kSource), "");
}

// The lower bound belongs to a band and the upper one does not: 4999.9 is under 5000, and 5000
// opens the next band. Zero is treated as unknown before the bands are tried, so it does not land
// in the lowest one.
TEST(SearchColumns, ABoundBelongsToTheBandAboveIt) {
  quern::ProjectorRow row;
  const auto brightness = [&](double lumens) {
    row.LumensNormalISO = lumens;
    return Cell(row, search_column::kBrightnessBand);
  };
  EXPECT_EQ(brightness(0), "Brightness N.C");
  EXPECT_EQ(brightness(4999.9), "Under 5000 lm");
  EXPECT_EQ(brightness(5000), "5000 - 10000 lm");
  EXPECT_EQ(brightness(20000), "20000 lm and up");
  row.PowerNormal220 = 300;
  EXPECT_EQ(Cell(row, search_column::kPowerBand), "300 - 600 W");
  row.PowerNormal220 = 1200;
  EXPECT_EQ(Cell(row, search_column::kPowerBand), "1200 W and up");
}

TEST(SearchColumns, ASingleFixedRatioMakesARange) {
  const auto catalogue = SearchCatalogue();
  // A minimum of 0 and one equal to the maximum both describe a fixed ratio. The range is then
  // widened upwards by a tenth, 1.2 x 1.1 = 1.32, so that it has an extent.
  for (const double minimum : {0.0, 1.2}) {
    catalogue->Relations[0].CommercialRatioMin = minimum;
    catalogue->Relations[0].CommercialRatioMax = 1.2;
    // A maximum of 0 takes this lens out of the range, which leaves the fixed one alone.
    catalogue->Relations[1].CommercialRatioMax = 0;
    const ThrowRange range = ThrowRangeOfProjector(*catalogue, 1);
    EXPECT_DOUBLE_EQ(range.min, 1.2);
    EXPECT_DOUBLE_EQ(range.max, 1.32);
  }
}

TEST(SpecDetail, ListsTenFactsAndThenWhatIsKnown) {
  const auto catalogue = SearchCatalogue();
  // The second entry has neither a kind nor an effect; its label falls back to Accessory and no
  // dot follows the name.
  const std::vector<AccessoryConflictRow> hood{{"Smoke hood", "Hood", "Shadow"}, {"Frame", "", ""}};
  // The first ten rows, up to Max stack, are present even when their value is empty, and keep
  // their unit then. Inclination, series and accessory conflicts follow them.
  EXPECT_THAT(
      BuildSpecDetail(*catalogue, catalogue->Projectors[0], hood),
      ElementsAre(
          SpecDetailRow{"Model", "Acme - Alpha", ""}, SpecDetailRow{"Lumens", "12 500", "ISO"},
          SpecDetailRow{"Resolution", "1920 \u00D7 1200", ""}, SpecDetailRow{"Chip", "0.96\"", ""},
          SpecDetailRow{"Source", "Laser", ""}, SpecDetailRow{"Contrast", "", ""},
          SpecDetailRow{"Weight", "24.0", "kg"}, SpecDetailRow{"Power", "", "W"},
          SpecDetailRow{"Refresh", "", "Hz"}, SpecDetailRow{"Max stack", "", ""},
          SpecDetailRow{"Max inclination", "V 10\u00B0 / H N.C", ""}, SpecDetailRow{"Series", "Stadium", ""},
          SpecDetailRow{"Hood", "Smoke hood \u00B7 Shadow", ""}, SpecDetailRow{"Accessory", "Frame", ""}));

  quern::ProjectorRow dark;
  // Here zero lumens read as 0, unlike in the search column, where the cell stays empty.
  dark.LumensNormalISO = 0;
  EXPECT_THAT(BuildSpecDetail(*catalogue, dark, {}), Contains(SpecDetailRow{"Lumens", "0", "ISO"}));
}

TEST(CompareRows, MarkTheBestValuesWhenTheyDiffer) {
  // Negative inputs stand for missing values and get an empty text. The lambda also checks that
  // such cells are flagged and carry no unit, then returns which cells are marked best.
  const auto best = [](std::int32_t column, std::vector<double> values) {
    std::vector<std::string> texts;
    for (const double value : values) texts.push_back(value < 0 ? "" : std::to_string(value));
    std::vector<bool> marks;
    for (const CompareCell& cell : MakeNumericCompareRow(SearchColumnById(column), values, texts).cells) {
      marks.push_back(cell.best);
      EXPECT_EQ(cell.not_communicated, cell.value.empty());
      EXPECT_EQ(cell.unit.empty(), cell.value.empty());
    }
    return marks;
  };
  // The smallest weight wins but the largest light output, and equal winners are all marked.
  // Nothing is marked when the known values are the same or when just one is known, as there is
  // nothing to beat.
  EXPECT_THAT(best(search_column::kWeight, {12, 9.5, 9.5, -1}), ElementsAre(false, true, true, false));
  EXPECT_THAT(best(search_column::kLumens, {12, 9.5}), ElementsAre(true, false));
  EXPECT_THAT(best(search_column::kWeight, {9.5, 9.5}), ElementsAre(false, false));
  EXPECT_THAT(best(search_column::kWeight, {0, -1}), ElementsAre(false, false));
}

}  // namespace
}  // namespace halvo
