/*
 * Carries out edits of a single optical value: each builds an engine state from the parameters,
 * lets the engine calculate, and copies the results back into the fields that belong together.
 * Where the engine reports no valid result, the fields are left as they were. Solves that yield
 * pixel size and illuminance, or start from them, count the light of the whole stack; the checks
 * against lens limits alone do without it.
 */
#include "rules/projector/projector_edits.h"

#include <algorithm>

#include "engine/geometry/units.h"
#include "engine/lens/optics_edits.h"

namespace halvo {

double SnapScreenWidthToLens(const ProjectorParameters& p, const ProjectorSources& sources,
                             double requested_width, double distance) {
  // The stored distance and the one asked about go in separately, as they may differ.
  return ClampWidthToLensWindow(BuildOpticsState(p, sources), EngineMode(p.optics_mode), p.distance,
                                requested_width, distance);
}

double SnapScreenWidthOutOfLensGap(const ProjectorParameters& p, const ProjectorSources& sources,
                                   double requested_width, double distance) {
  return ReselectLensForRatio(BuildOpticsState(p, sources), EngineMode(p.optics_mode), p.distance,
                              requested_width, distance);
}

bool SetScreenWidthFields(ProjectorParameters& p, const ProjectorSources& sources, double requested_width,
                          double measured_distance) {
  OpticsState state = BuildOpticsState(p, sources);
  if (LacksRecord(p, sources)) {
    // With no record there are no lens limits to respect, so the range is opened wide. At a width
    // of 400 cm, 0.01 to 100 spans distances from 4 cm to 400 m.
    state.custom_minimum = 0.01;
    state.custom_maximum = 100;
  }
  const ScreenWidthInput input =
      ScreenWidthInputCore(state, EngineMode(p.optics_mode), p.distance, requested_width, p.screen_width,
                           p.throw_ratio, measured_distance);
  if (!input.ok) return false;
  // The typed width is kept beside the one in use: if 500 cm is typed and the lens stops at 400,
  // asked_width is 500 and screen_width 400. BuildOpticsRequest hands the 500 back in width mode.
  p.asked_width = input.typed_width;
  p.screen_width = input.width;
  p.throw_ratio = input.ratio;
  return true;
}

void AskForStoredImage(ProjectorParameters& p, const ProjectorSources& sources) {
  const double machines = StackLayoutOf(p, sources.spec).lumens_factor;
  const OpticsSolution image = SolveOptics(BuildOpticsState(p, sources, machines), RequestStoredImage(p));
  // Just these two are taken over; the stored width and throw ratio stay.
  p.pixel_size = image.pixel_size;
  p.lux = image.illuminance;
}

void ClampScreenWidthToThrow(ProjectorParameters& p, const ProjectorSources& sources, double distance) {
  const double machines = StackLayoutOf(p, sources.spec).lumens_factor;
  const DistanceReadout readout =
      OpticsReadout(BuildOpticsState(p, sources, machines), BuildOpticsRequest(p), distance);
  if (!readout.valid) return;
  p.screen_width = readout.width;
  p.throw_ratio = readout.ratio;
  p.distance = readout.distance;
  // A value that the readout lacks keeps its old number.
  if (readout.has_pixel_size) p.pixel_size = readout.pixel_size;
  if (readout.has_illuminance) p.lux = readout.illuminance;
}

void UpdateBuiltLensText(ProjectorParameters& p, const ProjectorSources& sources) {
  const std::int32_t holds = LensWindowHoldsRatio(BuildOpticsState(p, sources), EngineMode(p.optics_mode),
                                                  p.screen_width, p.distance, p.throw_ratio);
  // -1 is no answer and leaves the last text standing, whereas 0 is written.
  if (holds != -1) p.built_lens = std::to_string(holds);
}

std::optional<double> ThrowRatioToReselectLens(const ProjectorParameters& p,
                                               const ProjectorSources& sources) {
  const OpticsState state = BuildOpticsState(p, sources, StackLayoutOf(p, sources.spec).lumens_factor);
  const OpticsRequest request = BuildOpticsRequest(p);
  // The width is solved first, then turned into a ratio at the measured distance, which is 0 for a
  // projector free from its target.
  const double wanted_width = SolveOptics(state, request).working_width;
  const RatioOfWidth result = ThrowRatioOfWidth(state, wanted_width, request.measured_distance);
  if (!result.ok) return std::nullopt;
  return result.ratio;
}

void PixelSizeAfterQuadPixelToggle(ProjectorParameters& p, const ProjectorSpec* spec) {
  const ProjectorSpec* found = FoundSpec(p, spec);
  p.pixel_size = QuadPixelToggleStep(p.quad_pixel_drive, found && found->has_quad_pixel_drive,
                                     EngineMode(p.optics_mode), p.pixel_size);
}

void ApplyCustomThrowRange(ProjectorParameters& p) {
  // The range has to be in order before the ratio is clamped into it.
  ClampThrowRangeInPlace(p.throw_ratio_min, p.throw_ratio_max);
  p.throw_ratio = ClampIntoRange(p.throw_ratio, p.throw_ratio_min, p.throw_ratio_max);
}

void ClampCustomThrowRangeEdit(ProjectorParameters& p) {
  // Missing ends are filled in before sorting: 2.0 and 0 become 2.0 and 1.5, then 1.5 to 2.0. Both
  // at 0 give 0.01 to 1.5.
  const double one_end = p.throw_ratio_min > 0 ? p.throw_ratio_min : 0.01;
  const double other_end = p.throw_ratio_max > 0 ? p.throw_ratio_max : 1.5;
  p.throw_ratio_min = std::min(one_end, other_end);
  p.throw_ratio_max = std::max(one_end, other_end);
  p.throw_ratio = ClampIntoRange(p.throw_ratio, p.throw_ratio_min, p.throw_ratio_max);
}

void ApplyDistanceToOptics(ProjectorParameters& p, double distance) {
  const ThrowGeometry geometry = ThrowGeometryFromDistance(EngineMode(p.optics_mode), distance,
                                                           p.screen_width, p.throw_ratio, kCentimetres);
  if (!geometry.valid) return;
  // Stored in either case below, while p.distance changes only where the ratio is given. With a
  // given width of 400 cm, a distance of 600 makes the ratio 1.5.
  p.measured_distance = distance;
  if (geometry.ratio_given) {
    p.distance = geometry.distance;
    p.screen_width = geometry.width;
  }
  if (geometry.width_given) p.throw_ratio = geometry.ratio;
}

}  // namespace halvo
