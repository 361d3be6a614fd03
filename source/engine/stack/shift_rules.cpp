/*
 * Keeps a lens shift, and the stack of machines that shares it, inside the image circle while the
 * shift, the gap or the machine count is edited. Most functions build a PictureFit from the circle
 * and the outermost cells' offsets, then ask whether a shift fits, which one does instead, or how
 * much room is left. An unusable circle is ruled out before such a fit is used. Nothing is kept
 * between calls, so they can be made in any order.
 */
#include "engine/stack/shift_rules.h"

#include <algorithm>
#include <cmath>

#include "engine/geometry/bisection.h"
#include "engine/lens/shift_units.h"

namespace halvo {
namespace {

// A stack may stick out of the circle by this many picture widths.
constexpr double kFitMargin = 1e-6;

// Allows for rounding when a shift is compared with its own nearest fit in StackFitReport.
bool Same(const Point2& a, const Point2& b) {
  return std::abs(a.x - b.x) <= 1e-9 && std::abs(a.y - b.y) <= 1e-9;
}

}  // namespace

// Gives way in stages: the target with the other axis untouched, the target with the other axis
// pulled towards 0, part of the way to the target with the other axis at 0, and last
// FitWithAxisPriority.
Point2 FitShiftByBisection(Axis edited, const ImageCircle& circle, std::span<const Point2> offsets, bool snap,
                           const Point2& current, double target) {
  const bool horizontal = edited == Axis::kHorizontal;
  const auto shift_of = [&](double edited_axis, double other_axis) {
    return horizontal ? Point2{edited_axis, other_axis} : Point2{other_axis, edited_axis};
  };
  const double start = horizontal ? current.x : current.y;
  const double other = horizontal ? current.y : current.x;
  if (!ImageCircleIsUsable(circle)) return shift_of(target, other);

  const PictureFit fit(circle, offsets);
  const auto fits = [&](double edited_axis, double other_axis) {
    return RectsFitInPolygon(fit, shift_of(edited_axis, other_axis));
  };
  const auto held = [&] {
    if (fits(target, other)) return shift_of(target, other);
    // With a convex circle the fitting shifts along a straight line form a single stretch, so one
    // bisection can find its end. Other outlines may have gaps there and skip these two stages.
    if (IsConvexPolygon(circle)) {
      if (fits(target, 0)) {
        // Here u = 0 is known to fit and u = 1 is known not to, so the limit lies between. If 0.5
        // is found, another axis at 0.4 ends at 0.2.
        const double kept = Bisect(0, 1, 22, [&](double u) { return fits(target, other * u); });
        return shift_of(target, other * kept);
      }
      // The bisection along the edited axis needs a starting point that fits. From 0.1 towards
      // 0.5, a fraction of 0.25 stops at 0.2.
      if (fits(start, 0)) {
        const double way = target - start;
        return shift_of(start + way * Bisect(0, 1, 22, [&](double u) { return fits(start + way * u, 0); }),
                        0);
      }
    }
    // When no shift is found at all, the current one stays, not the target.
    return FitWithAxisPriority(fit, edited, shift_of(target, other)).value_or(current);
  }();
  return snap ? SnapShiftPairToDisplayPrecision(held, circle.aspect) : held;
}

Point2 FitShiftTowardTarget(const ImageCircle& circle, std::span<const Point2> offsets, bool snap,
                            const Point2& wanted, const Point2& fallback) {
  if (!ImageCircleIsUsable(circle)) return wanted;
  const PictureFit fit(circle, offsets);
  // A wanted shift that fits is taken as it is, without a search that could alter its last digits.
  const Point2 held = RectsFitInPolygon(fit, wanted) ? wanted : NearestFit(fit, wanted).value_or(fallback);
  return snap ? SnapShiftPairToDisplayPrecision(held, circle.aspect) : held;
}

// Moves a shift that doesn't fit to one that does and reports whether it moved. The fits flag
// turns false only for a stack without any fitting centre; for a single machine it stays true.
StackFit StackFitReport(const StackGrid& grid, const ImageCircle& circle, bool skip_single_machine,
                        const Point2& shift, double picture_width) {
  StackFit report{shift};
  if (!ImageCircleIsUsable(circle)) return report;
  const bool stacked = IsMultiMachineStack(grid);
  const std::vector<Point2> offsets = StackCellOffsets(grid, picture_width);
  // A stack has no offsets when the picture width is too small to divide by, so there is nothing
  // to test. For a single machine empty offsets are normal, and the caller decides.
  if (stacked ? offsets.empty() : skip_single_machine) return report;

  const PictureFit fit(circle, offsets);
  if (RectsFitInPolygon(fit, shift)) return report;

  const bool convex = IsConvexPolygon(circle);
  std::optional<Point2> centre;
  if (stacked || convex) centre = FindFittingCentre(fit);
  if (stacked) report.fits = centre.has_value();
  std::optional<Point2> held;
  if (!convex) {
    held = NearestFit(fit, shift);
  } else if (centre) {
    // Going from a centre that fits towards the wanted shift keeps the direction of the shift as
    // seen from that centre.
    held = FitScaleInPolygon(fit, *centre, shift);
  }
  if (!held) return report;

  const Point2 snapped = SnapShiftPairToDisplayPrecision(*held, circle.aspect);
  // On an outline that isn't convex, a snapped shift may fail the direct test and still be its own
  // nearest fit; it then counts as fitting.
  const auto stays = [&] {
    const std::optional<Point2> nearest = NearestFit(fit, snapped);
    return nearest && Same(*nearest, snapped);
  };
  // If rounding to the display's digits pushes the shift out of the circle, the unrounded one is
  // kept.
  if (RectsFitInPolygon(fit, snapped) || (!convex && stays())) held = snapped;

  const auto take = [&](double& value, double result) {
    // Written as a negation so that a NaN result also leaves the value and the changed flag alone.
    if (!(std::abs(result - value) > 1e-9)) return;
    value = result;
    report.changed = true;
  };
  take(report.shift.x, held->x);
  take(report.shift.y, held->y);
  return report;
}

StackGap MaxStackGapThatFits(const StackGrid& grid, bool test_limit, const ImageCircle& circle,
                             double smallest_cross_pitch, double stored_gap, double picture_width) {
  constexpr double kSame = 1e-8;
  const bool adjustable = IsMultiMachineStack(grid) && grid.units_cross >= 2 && ImageCircleIsUsable(circle) &&
                          grid.cross_pitch > smallest_cross_pitch + kSame;
  if (!adjustable) return {false, false, stored_gap};

  const double largest = LargestFittingCrossPitch(grid, circle, smallest_cross_pitch, picture_width);
  if (largest < grid.cross_pitch - kSame) {
    // Rounded down, as rounding up could pass the limit: a largest pitch of 1.2347 over a smallest
    // of 1 leaves 0.2347, cut to 0.234.
    const double gap = std::max(0.0, std::floor((largest - smallest_cross_pitch) * 1000) / 1000);
    const bool changed = std::abs(gap - stored_gap) > 1e-11;
    return {true, changed, changed ? gap : stored_gap};
  }
  if (!test_limit) return {false, false, stored_gap};
  StackGrid wider = grid;
  // The present pitch fits, so a grid 2 mm wider shows whether the limit has just been reached.
  // Only the limited flag depends on it; the stored gap stays.
  wider.cross_pitch += 0.002;
  return {!StackFitsImageCircle(wider, circle, picture_width), false, stored_gap};
}

double ShiftReachForDrag(const ImageCircle& circle, std::span<const Point2> offsets, double pixels_per_unit,
                         double drag_length, double smallest_gain) {
  const double scale = std::abs(pixels_per_unit);
  if (!ImageCircleIsUsable(circle) || !(scale >= 1e-9) || !(drag_length > 0)) return 1;
  const Point2 room = FeasibleCentreBoxSize(PictureFit(circle, offsets)) * scale;
  double reach = INFINITY;
  for (const double pixels : {room.x, room.y}) {
    // An axis with practically no room is left out, or it would slow down movement along the other
    // one too. If both are left out, reach stays infinite and the factor is 1.
    if (pixels > 0.001) reach = std::min(reach, pixels);
  }
  const double r = reach / drag_length;
  // Squaring slows the drag more strongly near the limit and still meets 1 without a jump: half
  // the drag length as room gives 0.25.
  return r >= 1 ? 1 : std::max(smallest_gain, r * r);
}

double ShiftDragGain(const ShiftDragContext& context, double pixels_per_raw_unit) {
  constexpr double kReferencePixels = 10;
  constexpr double kSmallestGain = 0.02;
  return ShiftReachForDrag(context.circle, context.rig_probes, pixels_per_raw_unit, kReferencePixels,
                           kSmallestGain);
}

// Only the height counts: four units at a pitch of 50 give 1.5 * 50 = 75, and x stays 0.
Point2 StackHalfSpan(const StackGrid& grid) {
  if (!IsMultiMachineStack(grid)) return {};
  return {0, (std::max(grid.units, 1) - 1) * 0.5 * grid.pitch};
}

// Height is counted from the lowest row but the sideways part from the stack's middle; StackFitsAt
// expects its anchor in this mixed form.
Point2 StackRowOffset(const StackGrid& grid, std::int32_t anchor) {
  if (!IsMultiMachineStack(grid)) return {};
  const std::int32_t rows = std::max(grid.units, 1);
  const std::int32_t columns = std::max(grid.units_cross, 1);
  std::int32_t row = 0;
  if (anchor == 1) row = rows / 2;
  if (anchor == 2) row = rows - 1;
  // Of an even number of columns none is in the middle: the machine right of it is taken.
  const std::int32_t column = columns / 2;
  return {(column - (columns - 1) / 2.0) * grid.cross_pitch, row * grid.pitch};
}

// Image shift runs against the rig's y axis, hence the minus: a move of (50, 20) at a width of 200
// adds 0.25 to x and takes 0.1 from y.
Point2 ShiftAfterRigMove(const Point2& shift, const Point2& move, double picture_width) {
  if (!(picture_width > 0)) return shift;
  return {shift.x + move.x / picture_width, shift.y - move.y / picture_width};
}

bool StackFitsAt(const StackGrid& grid, const ImageCircle& circle, double picture_width, const Point2& shift,
                 const Point2& anchor) {
  if (!IsMultiMachineStack(grid) || !ImageCircleIsUsable(circle)) return true;
  // The given shift belongs to the machine at the anchor, while the offsets count from the stack's
  // middle. For two rows at a pitch of 50, the lowest machine and a width of 100, y drops by 25 /
  // 100 = 0.25.
  Point2 tested = shift;
  if (picture_width > 0) {
    tested.x -= anchor.x / picture_width;
    tested.y -= (StackHalfSpan(grid).y - anchor.y) / picture_width;
  }
  return RectsFitInPolygon(PictureFit(circle, StackCellOffsets(grid, picture_width), kFitMargin), tested);
}

std::int32_t ShrinkStackUntilFits(const StackGrid& grid, StackCount which, const ImageCircle& circle,
                                  double picture_width, const Point2& shift, const Point2& anchor) {
  StackGrid shrunk = grid;
  // A reference into the copy, so that each change of the count is seen by the next call of fits.
  std::int32_t& count = which == StackCount::kUnits ? shrunk.units : shrunk.units_cross;
  const auto fits = [&] { return StackFitsAt(shrunk, circle, picture_width, shift, anchor); };
  if (fits()) return count;

  // No shift serves machines that stand further apart than the circle has room. A number with some digits too
  // many would otherwise take minutes to count down.
  const Point2 room = FeasibleCentreBoxSize(PictureFit(circle, {}, kFitMargin)) * picture_width;
  const double gaps = std::abs(which == StackCount::kUnits ? room.y / grid.pitch : room.x / grid.cross_pitch);
  // Room for 3.4 gaps holds at most four machines; starting from five leaves one to spare for
  // rounding.
  if (gaps + 2 < count) count = static_cast<std::int32_t>(gaps + 2);
  while (count >= 2 && !fits()) --count;
  return count;
}

std::vector<Polygon2> RigShiftLimitOutlines(const ImageCircle& circle, std::span<const Point2> deltas) {
  if (!ImageCircleIsUsable(circle) || deltas.empty()) return {};
  if (Polygon2 common = CommonShiftRegion(circle, deltas); !common.empty()) return {std::move(common)};
  if (IsConvexPolygon(circle)) return {};

  std::vector<Polygon2> outlines(deltas.size(), circle.polygon);
  for (std::size_t i = 0; i < deltas.size(); ++i) {
    // Moved back by its delta, each outline holds the common shifts that keep that one unit inside
    // the circle.
    for (Point2& p : outlines[i]) p = p - deltas[i];
  }
  return outlines;
}

UnitMiss StackUnitMissDistance(const StackCellPlacement& placement, double screen_width) {
  const auto& [x, y] = placement.residual;
  const double length = std::sqrt(x * x + y * y);
  return {std::max(0.0, screen_width) * length, length};
}

}  // namespace halvo
