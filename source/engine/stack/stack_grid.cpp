/*
 * Places the machines of a stack around its centre and tests whether their lenses can serve one
 * picture. StackCellCentre gives the positions from which both the corner offsets and the
 * placements follow; dividing by the picture width turns these lengths into shifts, with y
 * negated. The corner offsets feed StackFitsImageCircle, which LargestFittingCrossPitch calls
 * again and again with other pitches. Counts below one are read as one throughout.
 */
#include "engine/stack/stack_grid.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/geometry/bisection.h"
#include "engine/lens/shift_fit.h"

namespace halvo {
namespace {

std::int32_t AtLeastOne(std::int32_t count) {
  return std::max(count, 1);
}

// How many steps a cell lies from the middle of its row or column.
double StepsFromMiddle(std::int64_t index, std::int32_t count) {
  // Dividing by 2.0 keeps the half steps: of four cells the first lies at -1.5 and the last at
  // 1.5.
  return index - (AtLeastOne(count) - 1) / 2.0;
}

}  // namespace

std::int64_t StackCellCount(const StackGrid& grid) {
  // Widened before multiplying, since the product of two 32-bit counts may not fit in 32 bits.
  return std::int64_t{AtLeastOne(grid.units)} * AtLeastOne(grid.units_cross);
}

bool IsMultiMachineStack(const StackGrid& grid) {
  return grid.enabled && StackCellCount(grid) >= 2;
}

std::int32_t StackMachineCount(const StackGrid& grid) {
  constexpr std::int64_t kMost = std::numeric_limits<std::int32_t>::max();
  return grid.enabled ? static_cast<std::int32_t>(std::min(StackCellCount(grid), kMost)) : 1;
}

Point2 StackCellCentre(const StackGrid& grid, std::int64_t row, std::int64_t column) {
  return {StepsFromMiddle(column, grid.units_cross) * grid.cross_pitch,
          StepsFromMiddle(row, grid.units) * grid.pitch};
}

std::vector<Point2> StackCellOffsets(const StackGrid& grid, double picture_width) {
  std::vector<Point2> offsets;
  if (!IsMultiMachineStack(grid) || !(picture_width > 1e-6)) return offsets;
  const std::int64_t rows = AtLeastOne(grid.units);
  const std::int64_t columns = AtLeastOne(grid.units_cross);
  // The first and the last of each, which may be the same.
  for (std::int64_t row = 0; row < rows; row += std::max<std::int64_t>(rows - 1, 1)) {
    for (std::int64_t column = 0; column < columns; column += std::max<std::int64_t>(columns - 1, 1)) {
      const Point2 centre = StackCellCentre(grid, row, column);
      offsets.push_back({centre.x / picture_width, -centre.y / picture_width});
    }
  }
  return offsets;
}

std::vector<StackCellPlacement> StackCellPlacements(const StackGrid& grid, const ImageCircle& circle,
                                                    bool skip_fit, double picture_width,
                                                    const Point2& common_shift) {
  if (!IsMultiMachineStack(grid)) return {{0, 0, {}, common_shift, {}}};

  // Built without offsets, because each cell is tested with its own full shift.
  const PictureFit fit(circle);
  const bool check = !skip_fit && ImageCircleIsUsable(circle);
  std::vector<StackCellPlacement> placements;
  for (std::int32_t row = 0; row < AtLeastOne(grid.units); ++row) {
    for (std::int32_t column = 0; column < AtLeastOne(grid.units_cross); ++column) {
      StackCellPlacement cell{row, column, StackCellCentre(grid, row, column), common_shift, {}};
      if (picture_width > 1e-6) {
        cell.shift.x += cell.offset.x / picture_width;
        cell.shift.y -= cell.offset.y / picture_width;
      }
      if (check && !RectsFitInPolygon(fit, cell.shift)) {
        if (const auto reachable = NearestFit(fit, cell.shift)) {
          // The residual must be taken before the shift is overwritten; the two then still add up
          // to the shift that was wanted.
          cell.residual = cell.shift - *reachable;
          cell.shift = *reachable;
        }
      }
      placements.push_back(cell);
    }
  }
  return placements;
}

bool CellShiftClamped(const StackCellPlacement& placement) {
  return std::abs(placement.residual.x) > 1e-9 || std::abs(placement.residual.y) > 1e-9;
}

bool StackFitsImageCircle(const StackGrid& grid, const ImageCircle& circle, double picture_width) {
  if (!ImageCircleIsUsable(circle)) return true;
  const std::vector<Point2> offsets = StackCellOffsets(grid, picture_width);
  return offsets.empty() || FindFittingCentre(PictureFit(circle, offsets)).has_value();
}

double LargestFittingCrossPitch(const StackGrid& grid, const ImageCircle& circle, double smallest,
                                double picture_width) {
  StackGrid tried = grid;
  const auto fits = [&](double cross_pitch) {
    tried.cross_pitch = cross_pitch;
    return StackFitsImageCircle(tried, circle, picture_width);
  };
  const bool adjustable = ImageCircleIsUsable(circle) && IsMultiMachineStack(grid) && grid.units_cross >= 2;
  // The bisection needs a lower end that fits and an upper end that doesn't. Where either is
  // missing, the grid keeps its pitch.
  if (!adjustable || !(smallest < grid.cross_pitch) || fits(grid.cross_pitch) || !fits(smallest)) {
    return grid.cross_pitch;
  }
  return Bisect(smallest, grid.cross_pitch, 32, fits);
}

}  // namespace halvo
