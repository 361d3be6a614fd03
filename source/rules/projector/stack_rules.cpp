/*
 * Checks edits of a stack against what the lens shift can reach, and writes corrected counts, gap,
 * shift and origin back into the parameters. The stack is described by a layout resolved from
 * those same parameters, so a layout taken before a correction is out of date after it. The place
 * last applied to the projector, kept in applied_stack_origin, links the calls: the fit checks
 * measure from it, and CheckStackOrigin compares it with the present layout and then replaces it.
 */
#include "rules/projector/stack_rules.h"

#include <algorithm>

#include "rules/projector/optics_input.h"
#include "text/numbers.h"

namespace halvo {
namespace {

Vector3D Across(const Point2& offset) {
  return {offset.x, offset.y, 0};
}

Point2 ShiftOf(const ProjectorParameters& p) {
  return {p.shift_h, p.shift_v};
}

Point2 AppliedAnchor(const ProjectorParameters& p, const StackLayout& stack) {
  const Vector3D origin = StackAppliedOrigin(p, stack);
  return {origin.x, origin.y};
}

StackGrid InMetres(StackGrid grid) {
  grid.pitch *= 0.01;
  grid.cross_pitch *= 0.01;
  return grid;
}

}  // namespace

// A stored origin wins over the old anchor number, and with neither the result is zero. Anchors
// other than 1 and 2 count as 0.
Vector3D StackAppliedOrigin(const ProjectorParameters& p, const StackLayout& stack) {
  if (p.applied_stack_origin) return *p.applied_stack_origin;
  if (!p.old_stack_anchor) return {};
  const bool known = *p.old_stack_anchor == 1 || *p.old_stack_anchor == 2;
  return Across(StackRowOffset(stack, known ? *p.old_stack_anchor : 0));
}

bool StackHoldsPicture(const ProjectorParameters& p, const ProjectorSpec* spec) {
  const StackLayout stack = StackLayoutOf(p, spec);
  return StackFitsAt(stack, ImageCircleOfNode(p, spec), PositiveWidth(p), ShiftOf(p),
                     AppliedAnchor(p, stack));
}

std::int32_t FittingStackCount(const ProjectorParameters& p, const ProjectorSpec* spec, StackCount which) {
  const StackLayout stack = StackLayoutOf(p, spec);
  return ShrinkStackUntilFits(stack, which, ImageCircleOfNode(p, spec), PositiveWidth(p), ShiftOf(p),
                              AppliedAnchor(p, stack));
}

std::optional<std::string> StackProjector(ProjectorParameters& p, const ProjectorSpec* spec,
                                          param::Id edited) {
  if (!p.stacking || StackHoldsPicture(p, spec)) return std::nullopt;
  std::string message = "Cannot add a projector to the stack";
  if (edited == param::kStacking) {
    p.stacking = false;
    message = "This projector cannot be stacked as asked";
  } else {
    // Any edit other than the cross count lowers stack_units. The min keeps the count from rising:
    // 5 machines with room for 3 become 3.
    const bool cross = edited == param::kStackUnitsCross;
    std::int32_t& count = cross ? p.stack_units_cross : p.stack_units;
    count = std::min(count, FittingStackCount(p, spec, cross ? StackCount::kUnitsCross : StackCount::kUnits));
  }
  return message +
         ": its lens shift cannot reach the image from where it would stand.\n\n"
         "The projectors already in place and the image are left untouched. "
         "Use a wider image, a lens with more shift, or fewer machines.";
}

bool ClampExtraCrossGap(ProjectorParameters& p, const ProjectorSpec* spec, const StackLayout& stack,
                        double image_width) {
  // The search runs in metres while the parameters hold centimetres, hence the factors on the way
  // in and out. It reads gap_held as the previous call left it, so the new value is stored only
  // afterwards, even when the gap itself is unchanged.
  const StackGap gap =
      MaxStackGapThatFits(InMetres(stack), p.gap_held, ImageCircleOfNode(p, spec),
                          stack.cross_pitch_min * 0.01, p.stack_gap * 0.01, image_width * 0.01);
  if (gap.changed) p.stack_gap = gap.gap * 100;
  p.gap_held = gap.limited;
  return gap.changed;
}

void StoreStackOrigin(ProjectorParameters& p, const ProjectorSpec* spec, const StackLayout& stack,
                      double image_width) {
  const StackFit fit =
      StackFitReport(stack, ImageCircleOfNode(p, spec), IsCustom(p), ShiftOf(p), image_width);
  p.shift_h = fit.shift.x;
  p.shift_v = fit.shift.y;
  p.one_shift_serves_all = fit.fits;
}

void TakeStackAsItStands(ProjectorParameters& p, const ProjectorSpec* spec) {
  if (!IsCustom(p) && !FoundSpec(p, spec)) return;
  p.applied_stack_origin = Across(StackHalfSpan(StackLayoutOf(p, spec)));
}

std::optional<Vector3D> CheckStackOrigin(ProjectorParameters& p, const ProjectorSpec* spec) {
  if (!IsCustom(p) && !FoundSpec(p, spec)) return std::nullopt;
  // Equals a distance of 0.00001 cm. Smaller moves leave a stored origin as it was, so tiny steps
  // add up against it instead of being lost.
  constexpr double kSame = 1e-10;  // squared
  const StackLayout stack = StackLayoutOf(p, spec);
  const Vector3D origin = Across(StackHalfSpan(stack));
  const Vector3D move = origin - StackAppliedOrigin(p, stack);
  if (SquaredLength(move) < kSame) {
    if (!p.applied_stack_origin) p.applied_stack_origin = origin;
    return std::nullopt;
  }
  // The move was measured from the old origin, so that had to be read before it is overwritten
  // below. Once it is stored, a second call finds no difference and returns nothing.
  const Point2 shift = ShiftAfterRigMove(ShiftOf(p), {move.x, move.y}, PositiveWidth(p));
  p.shift_h = shift.x;
  p.shift_v = shift.y;
  p.applied_stack_origin = origin;
  return move;
}

std::string GapLimitedMessage(double gap) {
  return "Horizontal gap limited to " + quern::FixedText(gap / 100, 3) +
         " m: with a wider gap the lens shift cannot bring the outer projectors onto the image.\n\n"
         "The projectors stay parallel, so lens shift is all that converges them. "
         "Use a wider image or a lens with more shift.";
}

std::vector<StackCellPlacement> StackGridCells(const ProjectorParameters& p, const ProjectorSpec* spec,
                                               const StackLayout& layout) {
  if (!IsMultiMachineStack(layout)) return {};
  return StackCellPlacements(layout, ImageCircleOfNode(p, spec), p.one_shift_serves_all.value_or(true),
                             PositiveWidth(p), {p.shift_h, p.shift_v});
}

}  // namespace halvo
