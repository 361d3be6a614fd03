/*
 * Converts the lens shift between the stored value, in image widths, and the one that users see,
 * and holds edits to what the optics allow. ShownShift multiplies by the factor that
 * EditShownShift divides by, so both must take it from ShownShiftFactor.
 */
#include "rules/model/lens_shift.h"

#include "engine/geometry/clamped.h"
#include "engine/lens/shift_units.h"
#include "engine/stack/shift_rules.h"
#include "rules/model/projector_limits.h"

namespace halvo {
namespace {

// From a shift in image widths to the one that is shown.
double ShownShiftFactor(const ProjectorParameters& p, bool horizontal) {
  return IsCustom(p) ? ShiftPercentFactor(horizontal, p.matrix_h, p.matrix_v)
                     : ShiftPercentFactor(horizontal, p.used_matrix_h, p.used_matrix_v);
}

}  // namespace

ShiftEnvelope ShiftEnvelopeOf(const ProjectorParameters& p, const ProjectorSpec* spec) {
  ImageCircle circle = ImageCircleOfNode(p, spec);
  ShiftEnvelope envelope;
  // Fewer than three points enclose no area, so the envelope stays empty with a scale of 0.
  if (circle.polygon.size() < 3) return envelope;
  envelope.outline = std::move(circle.polygon);
  envelope.scale = 1;
  envelope.aspect = circle.aspect;
  const auto count = static_cast<std::int32_t>(envelope.outline.size());
  // The remainder closes the outline: four points give 0-1, 1-2, 2-3 and 3-0.
  for (std::int32_t i = 0; i < count; ++i) envelope.edges.emplace_back(i, (i + 1) % count);
  return envelope;
}

double ShownShift(const ProjectorParameters& p, bool horizontal) {
  return SnapTowardZero((horizontal ? p.shift_h : p.shift_v) * ShownShiftFactor(p, horizontal), 0.0001);
}

void EditShownShift(ProjectorParameters& p, const ProjectorSpec* spec, bool horizontal, double shown) {
  MigrateLegacyShift(p);
  // From much farther away, the search for the nearest reachable shift would end at none.
  constexpr double kFarthest = 10;
  shown = Clamped(shown, -kFarthest, kFarthest);
  const double factor = ShownShiftFactor(p, horizontal);
  // A factor of practically zero can't be divided by; the value is then taken as it is.
  double wanted = factor > 1e-9 ? shown / factor : shown;
  if (IsCustom(p)) wanted = ClampShiftAxis(CustomShiftTravelRaw(p), horizontal, wanted);

  const auto machines = StackCellOffsets(StackLayoutOf(p, spec), PositiveWidth(p));
  // The current shift goes in with both axes, and both results are stored below.
  const Point2 shift =
      FitShiftByBisection(horizontal ? Axis::kHorizontal : Axis::kVertical, ImageCircleOfNode(p, spec),
                          machines, true, {p.shift_h, p.shift_v}, wanted);
  p.shift_h = shift.x;
  p.shift_v = shift.y;
}

}  // namespace halvo
