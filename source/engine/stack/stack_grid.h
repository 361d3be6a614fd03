// Machines that are stacked to throw one picture together. Lengths are in any one unit,
// which the picture width given beside a grid must share; shifts are in image widths.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/lens/image_circle.h"

namespace halvo {

struct StackGrid {
  bool enabled = false;
  std::int32_t units = 1;        // piled up
  std::int32_t units_cross = 1;  // side by side
  double pitch = 0;              // between the centres of piled machines
  double cross_pitch = 0;

  friend bool operator==(const StackGrid&, const StackGrid&) = default;
};

struct StackCellPlacement {
  std::int32_t row = 0;
  std::int32_t column = 0;
  Point2 offset;    // from the stack's centre, in the grid's unit
  Point2 shift;     // that this machine uses
  Point2 residual;  // what its lens can't reach
};

// Counts every cell, also while stacking is off.
std::int64_t StackCellCount(const StackGrid& grid);
bool IsMultiMachineStack(const StackGrid& grid);
// As StackCellCount, but 1 while stacking is off.
std::int32_t StackMachineCount(const StackGrid& grid);
Point2 StackCellCentre(const StackGrid& grid, std::int64_t row, std::int64_t column);

// How the shifts of the outermost cells differ from the common shift: when these fit, the others do.
std::vector<Point2> StackCellOffsets(const StackGrid& grid, double picture_width);

std::vector<StackCellPlacement> StackCellPlacements(const StackGrid& grid, const ImageCircle& circle,
                                                    bool skip_fit, double picture_width,
                                                    const Point2& common_shift);
bool CellShiftClamped(const StackCellPlacement& placement);

// Whether some common shift serves all machines; true when there is nothing to test.
bool StackFitsImageCircle(const StackGrid& grid, const ImageCircle& circle, double picture_width);

// The grid's own cross pitch when it fits, or when not even the smallest one does.
double LargestFittingCrossPitch(const StackGrid& grid, const ImageCircle& circle, double smallest,
                                double picture_width);

}  // namespace halvo
