// What the result list and the compare table can say of a projector, one column for each fact. A fact that
// the catalogue doesn't have is an empty text, and a value of -1.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

#include "projectordatabase/catalogue/catalogue.h"

namespace halvo {

namespace search_column {
enum Id : std::int32_t {
  kModel,
  kBrand,
  kSeries,
  kLumens,
  kLumensAnsi,
  kLumensEco,
  kResolution,
  kChip,
  kChipSize,
  kSource,
  kContrast,
  kWeight,
  kPower,
  kPowerEco,
  kPowerStrike,
  kRefresh,
  kMaxStack,
  kLensMount,
  kChassis,
  kImageRatio,
  kQuadPixelDrive,
  kDimensions,
  kMaxInclination,
  kLenses,
  kThrowRange,
  kBrightnessBand,
  kPowerBand
};
}  // namespace search_column

struct SearchColumn {
  std::int32_t id;  // also the row's position in the table
  const char* label;
  bool numeric;
  bool listable;  // offered to the user, and a row of the compare table
  int better;     // 1: the largest value is the best one, -1: the smallest, 0: there is none
  const char* unit;
};

std::span<const SearchColumn> SearchColumnTable();

// "Model" for an id that there isn't.
const SearchColumn& SearchColumnById(std::int32_t id);

// Without the unit.
std::string FormatSearchCell(const quern::ProjectorDatabase& catalogue, const quern::ProjectorRow& projector,
                             std::int32_t column);
std::string WithUnit(std::string cell, const SearchColumn& column);

// The rank of a band; -1 for any other column that isn't numeric.
double SearchColumnSortValue(const quern::ProjectorDatabase& catalogue, const quern::ProjectorRow& projector,
                             std::int32_t column);

std::string FormatRatioRange(std::string_view separator, double a, double b);

struct ThrowRange {
  double min = 0;
  double max = 0;
};

// Over all lenses. A single fixed ratio is widened, so that it can be drawn; without any ratio both are 0.
ThrowRange ThrowRangeOfProjector(const quern::ProjectorDatabase& catalogue, quern::RowId projector);

// Empty when it isn't known.
std::string InchText(double inches);

}  // namespace halvo
