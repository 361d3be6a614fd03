/*
 * Turns a projector's catalogue data into the cells of a search table and into numbers to sort by.
 * FormatSearchCell gives a text without its unit, which WithUnit adds from the column's entry in
 * kColumns. SearchColumnSortValue takes the same column ids but works from the raw values, not
 * from the text. Both get bands and lens counts from the same helpers, so what is shown and what
 * is sorted agree. A new column needs an entry in kColumns, a case in FormatSearchCell and, to
 * sort by number, one in SearchColumnSortValue.
 */
#include "rules/search/columns.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "engine/geometry/units.h"
#include "engine/texts/number_texts.h"
#include "projectordatabase/catalogue/lookups.h"
#include "text/numbers.h"

namespace halvo {
namespace {

using namespace search_column;
using quern::FixedText;
using quern::ProjectorDatabase;
using quern::ProjectorRow;

constexpr const char* kTimes = " \u00D7 ";

// SearchColumnById uses the id as an index into this table, so the entries must stand in the order
// of their ids, without gaps.
constexpr std::array kColumns{
    SearchColumn{kModel, "Model", false, false, 0, ""},
    SearchColumn{kBrand, "Brand", false, true, 0, ""},
    SearchColumn{kSeries, "Series", false, true, 0, ""},
    SearchColumn{kLumens, "Lumens", true, true, 1, "ISO"},
    SearchColumn{kLumensAnsi, "Lumens ANSI", true, true, 1, "ANSI"},
    SearchColumn{kLumensEco, "Lumens eco", true, true, 1, "ISO"},
    SearchColumn{kResolution, "Resolution", true, true, 1, ""},
    SearchColumn{kChip, "Chip", false, true, 0, ""},
    SearchColumn{kChipSize, "Chip size", true, true, 1, ""},
    SearchColumn{kSource, "Source", false, true, 0, ""},
    SearchColumn{kContrast, "Contrast", true, true, 1, ""},
    SearchColumn{kWeight, "Weight", true, true, -1, "kg"},
    SearchColumn{kPower, "Power", true, true, -1, "W"},
    SearchColumn{kPowerEco, "Power eco", true, true, -1, "W"},
    SearchColumn{kPowerStrike, "Power on strike", true, true, -1, "W"},
    SearchColumn{kRefresh, "Refresh", true, true, 1, "Hz"},
    SearchColumn{kMaxStack, "Max stack", true, true, 1, ""},
    SearchColumn{kLensMount, "Lens mount", false, true, 0, ""},
    SearchColumn{kChassis, "Chassis", false, true, 0, ""},
    SearchColumn{kImageRatio, "Image ratio", false, true, 0, ""},
    SearchColumn{kQuadPixelDrive, "Quad Pixel Drive", false, true, 0, ""},
    SearchColumn{kDimensions, "Dimensions", false, true, 0, "cm"},
    SearchColumn{kMaxInclination, "Max inclination", false, true, 0, ""},
    SearchColumn{kLenses, "Lenses", true, true, 1, ""},
    SearchColumn{kThrowRange, "Throw range", false, true, 0, ""},
    SearchColumn{kBrightnessBand, "Brightness band", false, false, 0, ""},
    SearchColumn{kPowerBand, "Power band", false, false, 0, ""},
};

// `from` belongs to the band itself: 10000 lm falls into "10000 - 20000 lm". `rank` is what the
// band sorts by.
struct Band {
  double from;
  const char* label;
  double rank;
};

// Above the rank of every band, so in ascending order the projectors without a value come last.
constexpr double kLastRank = 99;

// From the highest limit down, because FindBand takes the first band that fits.
constexpr std::array kBrightnessBands{
    Band{20000, "20000 lm and up", 3},
    Band{10000, "10000 - 20000 lm", 2},
    Band{5000, "5000 - 10000 lm", 1},
    Band{0, "Under 5000 lm", 0},
};
constexpr Band kNoBrightness{0, "Brightness N.C", kLastRank};

constexpr std::array kPowerBands{
    Band{1200, "1200 W and up", 4},
    Band{600, "600 - 1200 W", 3},
    Band{300, "300 - 600 W", 2},
    Band{0, "Under 300 W", 1},
};
constexpr Band kNoPower{0, "Power N.C", kLastRank};

const Band& FindBand(std::span<const Band> bands, const Band& missing, double value) {
  // Put as a negation so that NaN counts as missing, like zero and negative values.
  if (!(value > 0)) return missing;
  // Dereferenced without a check for the end, so the last band must start at 0 to catch every
  // positive value. The bands are constants, so the reference stays valid.
  return *std::ranges::find_if(bands, [&](const Band& band) { return value >= band.from; });
}

const Band& BrightnessBand(const ProjectorRow& projector) {
  return FindBand(kBrightnessBands, kNoBrightness, projector.LumensNormalISO);
}

const Band& PowerBand(const ProjectorRow& projector) {
  return FindBand(kPowerBands, kNoPower, projector.PowerNormal220);
}

std::string GroupedIfPositive(double value) {
  return value > 0 ? FormatGroupedNumber(value) : "";
}

std::string CountText(std::int64_t count) {
  return count > 0 ? std::to_string(count) : "";
}

std::string ResolutionText(const ProjectorRow& projector) {
  if (projector.MatrixH < 1 || projector.MatrixV < 1) return "";
  return std::to_string(projector.MatrixH) + kTimes + std::to_string(projector.MatrixV);
}

std::string ImageRatioText(const ProjectorRow& projector) {
  if (!(projector.ImageRatioV > 0)) return "";
  return FixedText(projector.ImageRatioH, 0) + " : " + FixedText(projector.ImageRatioV, 0);
}

std::string DimensionsText(const ProjectorRow& projector) {
  // One side above zero is enough for all three to be shown.
  if (!(projector.Width > 0 || projector.Height > 0 || projector.Depth > 0)) return "";
  return FixedText(projector.Width * kCentimetres, 0) + kTimes +
         FixedText(projector.Height * kCentimetres, 0) + kTimes +
         FixedText(projector.Depth * kCentimetres, 0);
}

std::string InclinationText(const ProjectorRow& projector) {
  // A negative angle means that none is known, while 0 is a real one. With 30 and -1 the text is
  // "V 30° / H N.C".
  if (projector.VInclination < 0 && projector.HInclination < 0) return "";
  const auto degrees = [](double angle) { return angle < 0 ? "N.C" : FixedText(angle, 0) + "\u00B0"; };
  return "V " + degrees(projector.VInclination) + " / H " + degrees(projector.HInclination);
}

std::string ContrastText(std::int32_t contrast) {
  // Zero counts as a value here, as it does in SearchColumnSortValue.
  return contrast >= 0 ? FormatGroupedNumber(contrast) + ":1" : "";
}

std::int64_t LensCount(const ProjectorDatabase& catalogue, const ProjectorRow& projector) {
  return std::ssize(quern::LensesOfProjector(catalogue, projector.IdProjector));
}

std::string SeriesText(const ProjectorDatabase& catalogue, const ProjectorRow& projector) {
  const std::string series = quern::LabelOf(quern::FindSeries(catalogue, projector.IdSerie));
  const std::string brand = quern::LabelOf(quern::FindBrand(catalogue, projector.IdBrand));
  // A series whose brand isn't found stands alone. Without a series the cell stays empty, even if
  // the brand is known.
  return series.empty() || brand.empty() ? series : brand + " - " + series;
}

std::string ThrowRangeText(const ThrowRange& range) {
  // ThrowRangeOfProjector leaves min below max whenever it found a ratio, so anything else means
  // that there is none to show.
  return range.min < range.max ? FormatRatioRange(" - ", range.min, range.max) : "";
}

}  // namespace

std::span<const SearchColumn> SearchColumnTable() {
  return kColumns;
}

const SearchColumn& SearchColumnById(std::int32_t id) {
  // Zero, negative ids and those past the end give the model's column.
  return id > 0 && id < std::ssize(kColumns) ? kColumns[static_cast<std::size_t>(id)] : kColumns[kModel];
}

// A missing value gives an empty text, but the test differs: lumens, power and refresh rate must
// be above 0, while weight and contrast may be 0. An unknown column gives an empty text too.
std::string FormatSearchCell(const ProjectorDatabase& catalogue, const ProjectorRow& projector,
                             std::int32_t column) {
  switch (column) {
    case kModel:
      return std::string(quern::DisplayName(projector));
    case kBrand:
      return quern::LabelOf(quern::FindBrand(catalogue, projector.IdBrand));
    case kSeries:
      return SeriesText(catalogue, projector);
    case kLumens:
      return GroupedIfPositive(projector.LumensNormalISO);
    case kLumensAnsi:
      return GroupedIfPositive(projector.LumensNormalANSI);
    case kLumensEco:
      return GroupedIfPositive(projector.LumensEcoISO);
    case kResolution:
      return ResolutionText(projector);
    case kChip:
      // The ids of chip and lamp type need ParseId before the lookup, unlike those of brand or
      // series.
      return quern::LabelOf(quern::FindChipTechnology(catalogue, quern::ParseId(projector.IdChipTechnology)));
    case kChipSize:
      return InchText(projector.ChipSizeD);
    case kSource:
      return quern::LabelOf(quern::FindLampType(catalogue, quern::ParseId(projector.IdLampType)));
    case kContrast:
      return ContrastText(projector.ContrastRatio);
    case kWeight:
      return projector.Weight >= 0 ? FixedText(projector.Weight, 1) : "";
    case kPower:
      return GroupedIfPositive(projector.PowerNormal220);
    case kPowerEco:
      return GroupedIfPositive(projector.PowerEco220);
    case kPowerStrike:
      return GroupedIfPositive(projector.PowerStrike220);
    case kRefresh:
      return projector.RefreshRate > 0 ? FixedText(projector.RefreshRate, 0) : "";
    case kMaxStack:
      return CountText(projector.StackMaxWNF);
    case kLensMount:
      return quern::LabelOf(quern::FindLensMounting(catalogue, projector.IdLensMounting));
    case kChassis:
      return quern::LabelOf(quern::FindChassisColor(catalogue, projector.IdChassisColor));
    case kImageRatio:
      return ImageRatioText(projector);
    case kQuadPixelDrive:
      return projector.HasQuadPixelDrive ? "Yes" : "No";
    case kDimensions:
      return DimensionsText(projector);
    case kMaxInclination:
      return InclinationText(projector);
    case kLenses:
      return CountText(LensCount(catalogue, projector));
    case kThrowRange:
      return ThrowRangeText(ThrowRangeOfProjector(catalogue, projector.IdProjector));
    case kBrightnessBand:
      return BrightnessBand(projector).label;
    case kPowerBand:
      return PowerBand(projector).label;
    default:
      return "";
  }
}

// An empty cell stays empty, so that no unit stands alone; "12.5" in the weight column becomes
// "12.5 kg".
std::string WithUnit(std::string cell, const SearchColumn& column) {
  if (!cell.empty() && *column.unit) cell.append(1, ' ').append(column.unit);
  return cell;
}

// Columns without a case here, such as brand or chassis, give the same value for every projector,
// so it can't put them in order.
double SearchColumnSortValue(const ProjectorDatabase& catalogue, const ProjectorRow& projector,
                             std::int32_t column) {
  constexpr double kMissing = -1;
  switch (column) {
    case kLumens:
      return projector.LumensNormalISO;
    case kLumensAnsi:
      return projector.LumensNormalANSI;
    case kLumensEco:
      return projector.LumensEcoISO;
    case kResolution:
      if (projector.MatrixH <= 0 || projector.MatrixV <= 0) return kMissing;
      // Sorts by the number of pixels: 1920 × 1080 counts as 2073600. The cast comes first so that
      // the product is formed as a double and can't overflow an integer.
      return static_cast<double>(projector.MatrixH) * projector.MatrixV;
    case kChipSize:
      return projector.ChipSizeD;
    case kContrast:
      return projector.ContrastRatio >= 0 ? projector.ContrastRatio : kMissing;
    case kWeight:
      return projector.Weight;
    case kPower:
      return projector.PowerNormal220;
    case kPowerEco:
      return projector.PowerEco220;
    case kPowerStrike:
      return projector.PowerStrike220;
    case kRefresh:
      return projector.RefreshRate;
    case kMaxStack:
      return projector.StackMaxWNF > 0 ? projector.StackMaxWNF : kMissing;
    case kLenses: {
      const std::int64_t count = LensCount(catalogue, projector);
      return count > 0 ? static_cast<double>(count) : kMissing;
    }
    case kBrightnessBand:
      // A projector without a brightness gets 99 here, above all bands, whereas kMissing places it
      // below the real values of other columns.
      return BrightnessBand(projector).rank;
    case kPowerBand:
      return PowerBand(projector).rank;
    default:
      return kMissing;
  }
}

std::string FormatRatioRange(std::string_view separator, double a, double b) {
  const auto text = [](double ratio) {
    return FormatAdaptiveDecimals(number_style::kField, 0, false, ratio);
  };
  return text(a).append(separator) + text(b);
}

// One range over all lenses: 1.2 to 1.5 and 2 to 3 give 1.2 to 3, and the gap between them is
// lost. A lens without a relation or an upper ratio is passed over.
ThrowRange ThrowRangeOfProjector(const ProjectorDatabase& catalogue, quern::RowId projector) {
  ThrowRange range;
  bool found = false;
  for (const quern::LensRow* lens : quern::LensesOfProjector(catalogue, projector)) {
    const quern::LensRelation* relation = quern::FindRelation(catalogue, projector, lens->IdLens);
    if (!relation || relation->CommercialRatioMax <= 0) continue;
    const double high = relation->CommercialRatioMax;
    // A lens with only an upper ratio counts as fixed at that ratio.
    const double low = relation->CommercialRatioMin > 0 ? relation->CommercialRatioMin : high;
    // The first lens replaces the default range instead of widening it, so the defaults never
    // enter the minimum or maximum.
    range = found ? ThrowRange{std::min(range.min, low), std::max(range.max, high)} : ThrowRange{low, high};
    found = true;
  }
  // A single ratio of 1.5 becomes 1.5 to 1.65; 0.3 becomes 0.3 to 0.35, as a tenth of it would be
  // less than 0.05. Left equal, the two ends would give an empty cell in ThrowRangeText.
  if (found && range.min >= range.max) range.max = range.min + std::max(0.05, 0.1 * range.min);
  return range;
}

std::string InchText(double inches) {
  return inches > 0 ? FixedText(inches, 2) + '"' : "";
}

}  // namespace halvo
