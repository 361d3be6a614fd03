/*
 * Brings a projector's stored values back within what its record or its own custom description
 * allows. Enforcing the limits first converts a shift of the old form, then takes one of two ways:
 * a custom projector has its throw range, lens mount and shift held by its own numbers, a
 * catalogue projector by its record. The frame functions share frame_fitted_to, the custom body
 * size that the frame was last matched to, and scale the frame by how the body has changed since.
 */
#include "rules/model/projector_limits.h"

#include <algorithm>

#include "engine/geometry/clamped.h"
#include "engine/lens/optics_edits.h"
#include "rules/meshes/lens_placement.h"
#include "rules/model/custom_parameters.h"
#include "rules/model/parameter_ranges.h"
#include "rules/projector/projector_edits.h"

namespace halvo {
namespace {

void SetFrameSize(ProjectorParameters& p, const Vector3D& size) {
  p.frame_width = size.x;
  p.frame_height = size.y;
  p.frame_depth = size.z;
}

// Metres and back would change the last digits of a value that was fine.
void TakeOver(double& centimetres, double before, double after) {
  // The exact comparison is meant: a value that the clamp left alone keeps its stored digits.
  if (after != before) centimetres = after * 100;
}

// Works on copies in metres and takes back what ClampLensMount changed, found by comparing with
// copies made before the call.
void FitLensToBody(ProjectorParameters& p) {
  // Divided: a lens held to a body of 12.4 cm by 0.01 * 100 would be a little larger than it.
  BodyShape body{.width = p.body_width / 100,
                 .height = p.body_height / 100,
                 .lens_offset_x = p.lens_offset_x / 100,
                 .lens_offset_y = p.lens_offset_y / 100};
  LensShape lens{
      .type = p.lens_type, .diameter = p.lens_diameter / 100, .l1 = p.lens_l1 / 100, .l2 = p.lens_l2 / 100};
  const BodyShape body_before = body;
  const LensShape lens_before = lens;
  ClampLensMount(body, lens);
  TakeOver(p.lens_diameter, lens_before.diameter, lens.diameter);
  TakeOver(p.lens_offset_x, body_before.lens_offset_x, body.lens_offset_x);
  TakeOver(p.lens_offset_y, body_before.lens_offset_y, body.lens_offset_y);
  // Of the two lengths, just the one that belongs to the bend is taken back: l1 for 90 degrees, l2
  // for 180.
  if (lens.type == lens_type::kBent90) TakeOver(p.lens_l1, lens_before.l1, lens.l1);
  if (lens.type == lens_type::kBent180) TakeOver(p.lens_l2, lens_before.l2, lens.l2);
}

void HoldLockedRatio(ProjectorParameters& p, const ProjectorSources& sources) {
  const double width = p.screen_width > 0 ? p.screen_width : 5;
  const ThrowRatioRange range = ResolveOpticsRange(p, sources, width);
  p.throw_ratio = range.valid ? ClampIntoRange(p.throw_ratio, range.minimum, range.maximum)
                              : ClampIntoRange(p.throw_ratio, 0.01, 100);
}

}  // namespace

// A stored shown shift marks the old form. Both marks are cleared at the end, so a second call
// does nothing; otherwise the travel would double again.
void MigrateLegacyShift(ProjectorParameters& p) {
  if (!p.shown_shift_h && !p.shown_shift_v) return;
  for (double* travel : {&p.shift_up, &p.shift_down, &p.shift_left, &p.shift_right}) {
    // Above 2 it is a percentage: 60 becomes 0.6 and a travel of 1.2, as a stored 0.6 does.
    // Negative travel becomes 0.
    const double fraction = *travel > 2 ? *travel / 100 : std::max(0.0, *travel);
    *travel = 2 * fraction;
  }
  if (IsCustom(p)) p.shift_v *= CustomShiftTravelRaw(p).aspect;
  p.shown_shift_h.reset();
  p.shown_shift_v.reset();
}

void LimitStackCounts(ProjectorParameters& p) {
  // Dereferenced unchecked, so kStackUnits must keep its range in the table. Both counts use its
  // upper end; the lower end isn't applied here.
  const auto most = static_cast<std::int32_t>(RangeOfParameter(param::kStackUnits)->highest);
  p.stack_units = std::min(p.stack_units, most);
  p.stack_units_cross = std::min(p.stack_units_cross, most);
}

void EnforceProjectorLimits(ProjectorParameters& p, const ProjectorSources& sources) {
  // Has to come first, since the clamps below read the shift values that it rewrites.
  MigrateLegacyShift(p);
  if (IsCustom(p)) {
    ClampCustomThrowRangeEdit(p);
    FitLensToBody(p);
    const Point2 shift = HoldCustomShiftInZone(CustomShiftTravelRaw(p), {p.shift_h, p.shift_v});
    p.shift_h = shift.x;
    p.shift_v = shift.y;
    return;
  }
  const ProjectorSpec* spec = FoundSpec(p, sources.spec);
  if (!spec || !spec->relation_found) return;
  if (p.lens_lock) HoldLockedRatio(p, sources);
  p.shift_h = Clamped(p.shift_h, spec->shift_h_min, spec->shift_h_max);
  p.shift_v = Clamped(p.shift_v, spec->shift_v_min, spec->shift_v_max);
}

void FitCustomFrameToBody(ProjectorParameters& p, const ProjectorSpec* spec) {
  const ProjectorSpec* found = FoundSpec(p, spec);
  // Remembers the custom body even when the frame is sized from a record, so that later edits are
  // measured from it.
  p.frame_fitted_to = CustomBodySize(p);
  SetFrameSize(p, (found ? found->body_size : p.frame_fitted_to) * kFrameRoom);
}

bool ApplyCustomBodyParams(ProjectorParameters& p) {
  if (!IsCustom(p) || FrameChoiceOf(p) != kCustomFrameChoice) return false;
  const Vector3D body = CustomBodySize(p);
  const Vector3D fitted = p.frame_fitted_to;
  const bool was_fitted = fitted.x > 0 && fitted.y > 0 && fitted.z > 0;
  // Negated so that a difference that is no number counts as unchanged too.
  if (was_fitted && !((body - fitted).Length() >= 1e-6)) return false;
  p.frame_fitted_to = body;
  // With no earlier body there is nothing to scale from: the body is remembered and the frame
  // keeps its size.
  if (!was_fitted) return false;
  SetFrameSize(p, ScaleSizesWithBody(fitted, body, {p.frame_width, p.frame_height, p.frame_depth}, 1));
  return true;
}

Vector3D ScaleSizesWithBody(const Vector3D& old_body, const Vector3D& new_body, const Vector3D& sizes,
                            double smallest) {
  const auto scaled = [smallest](double old_length, double new_length, double size) {
    if (!(old_length > 0)) return size;
    // A body that grows from 40 to 50 takes a size of 60 to 75. The smallest size is applied after
    // scaling.
    return std::max(smallest, (size > 0 ? size : kFrameRoom * old_length) / old_length * new_length);
  };
  return {scaled(old_body.x, new_body.x, sizes.x), scaled(old_body.y, new_body.y, sizes.y),
          scaled(old_body.z, new_body.z, sizes.z)};
}

}  // namespace halvo
