// Holding lens shifts and stacks inside the image circle while a user edits them.
// A circle that isn't usable limits nothing. Offsets are those of StackCellOffsets, none for one machine.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/lens/shift_fit.h"
#include "engine/stack/stack_grid.h"

namespace halvo {

// One axis is edited: the other one keeps its value or gives way. Snaps to what the display shows.
Point2 FitShiftByBisection(Axis edited, const ImageCircle& circle, std::span<const Point2> offsets, bool snap,
                           const Point2& current, double target);

// The fitting shift nearest to the wanted one; the fallback when there is none.
Point2 FitShiftTowardTarget(const ImageCircle& circle, std::span<const Point2> offsets, bool snap,
                            const Point2& wanted, const Point2& fallback);

struct StackFit {
  Point2 shift;
  bool changed = false;
  bool fits = true;
};
StackFit StackFitReport(const StackGrid& grid, const ImageCircle& circle, bool skip_single_machine,
                        const Point2& shift, double picture_width);

struct StackGap {
  bool limited = false;  // by the lens shift
  bool changed = false;
  double gap = 0;
};
// The extra gap between machines side by side, in metres, cut to whole millimetres where it must shrink.
StackGap MaxStackGapThatFits(const StackGrid& grid, bool test_limit, const ImageCircle& circle,
                             double smallest_cross_pitch, double stored_gap, double picture_width);

// The factor in (0, 1] that slows a drag down when the shift has little room, as seen on screen.
double ShiftReachForDrag(const ImageCircle& circle, std::span<const Point2> offsets, double pixels_per_unit,
                         double drag_length, double smallest_gain);

// What a drag in the lens-shift diagram needs to know of the projector.
struct ShiftDragContext {
  ImageCircle circle;
  std::vector<Point2> rig_probes;  // as StackCellOffsets
};
double ShiftDragGain(const ShiftDragContext& context, double pixels_per_raw_unit);

// From the stack's middle to its outermost machine.
Point2 StackHalfSpan(const StackGrid& grid);

// Of the machine at the anchor: 0 the lowest row, 1 the middle one, 2 the top one.
Point2 StackRowOffset(const StackGrid& grid, std::int32_t anchor);

Point2 ShiftAfterRigMove(const Point2& shift, const Point2& move, double picture_width);

bool StackFitsAt(const StackGrid& grid, const ImageCircle& circle, double picture_width, const Point2& shift,
                 const Point2& anchor);

enum class StackCount : std::int32_t { kUnits, kUnitsCross };
// The largest count, up to the present one, with which the stack fits; at least 1.
std::int32_t ShrinkStackUntilFits(const StackGrid& grid, StackCount which, const ImageCircle& circle,
                                  double picture_width, const Point2& shift, const Point2& anchor);

// What limits the common shift: one outline for all units, or one for each.
std::vector<Polygon2> RigShiftLimitOutlines(const ImageCircle& circle, std::span<const Point2> deltas);

struct UnitMiss {
  double distance = 0;  // in the screen width's unit
  double residual = 0;  // in image widths
};
UnitMiss StackUnitMissDistance(const StackCellPlacement& placement, double screen_width);

}  // namespace halvo
