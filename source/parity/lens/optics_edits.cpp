/*
 * Replays edits to screen width, throw distance and lens position, plus two light calculations,
 * from JSON cases. Most adapters parse a context, convert metres to centimetres, call one engine
 * or rules function and convert back. Functions that edit parameters in place are observed through
 * the kUntouched marker: fields are set to it before the call and compared with it afterwards.
 * Distance moves share MoveToDistance, and the light calculations build a one-projector context
 * with ProjectorWithAspect and run it through CalcBlockPass. GeneratorLotL2 is the entry point and
 * works from kOperations.
 */
#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "engine/beam/placement.h"
#include "engine/beam/scene_axes.h"
#include "engine/lens/optics_edits.h"
#include "parity/replay/lots.h"
#include "parity/toolkit/optics_context.h"
#include "parity/toolkit/throw_windows.h"
#include "rules/projector/projector_edits.h"

namespace halvo::parity {
namespace {

json ClampWidthToThrow(const json& input) {
  const OpticsContext context = ParseOpticsCase(input);
  const auto [width, distance] = InOrder(Number, input, "requested_sw_m", "throw_dist_m");
  // Both lengths go in as centimetres and the snapped width comes back to metres: a requested 4 m
  // is passed as 400.
  return SnapScreenWidthToLens(context.params, context.Sources(), width * 100, distance * 100) / 100;
}

json SnapWidthOutOfLensGap(const json& input) {
  const OpticsContext context = ParseOpticsCase(input);
  const auto [width, distance] = InOrder(Number, input, "sw_m", "throw_dist_m");
  return SnapScreenWidthOutOfLensGap(context.params, context.Sources(), width * 100, distance * 100) / 100;
}

json ApplyScreenWidthInput(const json& input) {
  OpticsContext context = ParseOpticsCase(input);
  ProjectorParameters& p = context.params;
  // The current width and ratio must be in place before SetScreenWidthFields runs, because it
  // works on these parameters and the results are read from the same fields.
  p.screen_width = Number(input, "current_sw_m") * 100;
  p.throw_ratio = Number(input, "current_tr");
  const auto [wanted, distance] = InOrder(Number, input, "requested_sw_m", "scene_dist_m");
  const bool applied = SetScreenWidthFields(p, context.Sources(), wanted * 100, distance * 100);
  // When the edit is refused, the three numbers are reported as 0 so that the old values are not
  // mistaken for results.
  return {{"applied", applied},
          {"sw_request_m", applied ? p.asked_width / 100 : 0.0},
          {"sw_m", applied ? p.screen_width / 100 : 0.0},
          {"throw_ratio", applied ? p.throw_ratio : 0.0}};
}

// A value that no update writes: what still has it afterwards was left alone.
constexpr double kUntouched = -7;

json ResyncOpticsToTarget(const json& input) {
  OpticsContext context = ParseOpticsCase(input);
  ProjectorParameters& p = context.params;
  // All three outputs are marked at once; the marker is negative, which keeps it apart from
  // ordinary ratios, pixel sizes and light levels.
  p.throw_ratio = p.pixel_size = p.lux = kUntouched;
  ClampScreenWidthToThrow(p, context.Sources(), Number(input, "dist_m") * 100);
  // The throw ratio serves as the sign that the clamp did anything. If it still holds the marker,
  // the whole result is null.
  if (p.throw_ratio == kUntouched) return nullptr;
  // Pixel size and lux are tested separately, because an update may write the ratio and leave
  // either of them alone. The flag tells a reported 0 that means "not written" from a real value.
  const bool sets_pixel = p.pixel_size != kUntouched;
  const bool sets_lux = p.lux != kUntouched;
  return {{"sw_m", p.screen_width / 100},
          {"throw_ratio", p.throw_ratio},
          {"l_m", p.distance / 100},
          {"sets_pixel", sets_pixel},
          {"pixel_mm", sets_pixel ? p.pixel_size : 0.0},
          {"sets_lux", sets_lux},
          {"lux", sets_lux ? p.lux : 0.0}};
}

json OpticsRange(const json& input) {
  const OpticsContext context = ParseOpticsCase(input);
  const ThrowRatioRange range =
      ResolveOpticsRange(context.params, context.Sources(), Number(input, "sw_m") * 100);
  // The ratios have no unit to convert; only the width passed in is scaled.
  return {{"tr_min", range.minimum}, {"tr_max", range.maximum}, {"trusted", range.valid}};
}

json OpticsFromTargetDistance(const json& input) {
  ProjectorParameters p;
  p.optics_mode = ParseOpticsMode(input.at("mode")) + 1;
  p.screen_width = Number(input, "sw_m") * 100;
  p.throw_ratio = Number(input, "throw_ratio");
  // Two fields are marked, since they answer different questions: measured_distance shows whether
  // the edit ran, and distance shows which side it changed.
  p.distance = p.measured_distance = kUntouched;
  ApplyDistanceToOptics(p, Number(input, "dist_m") * 100);
  if (p.measured_distance == kUntouched) return nullptr;
  // A written distance is taken to mean the width was set; otherwise the throw ratio was. One of
  // the two flags is therefore true in each result that is not null.
  const bool sets_width = p.distance != kUntouched;
  return {{"sw_m", p.screen_width / 100},
          {"throw_ratio", p.throw_ratio},
          {"l_m", sets_width ? p.distance / 100 : 0.0},
          {"sets_sw", sets_width},
          {"sets_throw_ratio", !sets_width}};
}

json PixelScale(const json& input) {
  const auto [from_database, enabled, has_drive] =
      InOrder(Flag, input, "from_database", "quad_pixel_enabled", "has_quad_pixel_drive");
  // The call takes has_drive before enabled, the reverse of the order in which they are read. All
  // three are booleans, so swapping them would still compile.
  return OpticsPixelFactor(from_database, has_drive, enabled);
}

// Outcome of moving the lens along its line to the target. The defaults stand for "no move", so a
// caller that skips the changed flag still reads a fraction of 0.
struct MoveAlongAxis {
  bool changed = false;
  Vector3D displacement;
  double distance = 0;  // to the target afterwards
  double axis_fraction = 0;
};

// In centimetres.
MoveAlongAxis MoveToDistance(const Vector3D& lens, const Vector3D& target, double distance) {
  PlacementState state;
  state.screen_point = target;
  const Vector3D axis = target - lens;
  const std::optional<Vector3D> moved = MoveToScreenDistance(state, {.off = lens}, distance);
  // Without a new position the default result is returned, with changed false.
  if (!moved) return {};
  const Vector3D displacement = *moved - lens;
  // The fraction is the displacement projected on the lens-to-target vector, as a share of its
  // length. With the lens at 0 and the target at 1000, a move to 600 gives 600 * 1000 / 1000² =
  // 0.6 and leaves 400 to the target. A move away from the target gives a negative fraction.
  return {true, displacement, (target - *moved).Length(), Dot(displacement, axis) / Dot(axis, axis)};
}

json EditThrowDistance(const json& input) {
  const bool measured = Flag(input, "measured");
  const double current = Number(input, "current_dist_m") * 100;
  const double requested = Number(input, "requested_m") * 100;
  MoveAlongAxis edit;
  if (measured) {
    // Only the distance matters here, so the lens sits at the origin and the target on the z axis
    // at the current distance.
    edit = MoveToDistance({}, {0, 0, current}, requested);
  } else {
    // This branch works with plain distances and moves nothing, so axis_fraction stays 0 even when
    // the distance changes.
    const DistanceStep step = TargetDistanceStep(false, requested, current, 100);
    edit.changed = step.changed;
    edit.distance = step.distance;
  }
  // Without a change, the requested distance is echoed but not below 1 cm: a request of 0 is
  // reported as 0.01 m.
  return {{"changes", edit.changed},
          {"wanted_m", (edit.changed ? edit.distance : std::max(requested, 1.0)) / 100},
          {"axis_fraction", edit.axis_fraction}};
}

json AxisMoveForDistance(const json& input) {
  const auto [current, wanted] = InOrder(Number, input, "current_dist_m", "wanted_dist_m");
  // A refused move yields 0 here, the same as no movement, because the changed flag is not passed
  // on.
  return MoveToDistance({}, {0, 0, current * 100}, wanted * 100).axis_fraction;
}

json LensMoveForDistance(const json& input) {
  const auto [lens, target] = InOrder(Vector, input, "lens_pos", "target_pos");
  // Both points are converted to the scene's axes before the move, so the displacement is in scene
  // axes as well.
  const MoveAlongAxis move =
      MoveToDistance(PointToScene(lens), PointToScene(target), Number(input, "requested_m") * 100);
  if (!move.changed) return nullptr;
  // Undoes the conversion for a displacement: centimetres become metres and the Y and Z axes are
  // swapped.
  return VectorToJson(SwapYAndZ(move.displacement.Divide(100)));
}

// A catalogue projector with a single lens, whose image has the aspect.
json ProjectorWithAspect(double aspect) {
  constexpr std::int32_t kMatrixH = 1920;
  // The aspect is height over width, so 0.5625 gives 1080 rows and passes. 0.3333 gives 639.936,
  // rounds to 640 and misses by about 0.00003, so it throws. The negated comparison also rejects
  // NaN.
  const double rows = std::round(aspect * kMatrixH);
  if (!(std::abs(rows / kMatrixH - aspect) <= 1e-12)) {
    throw std::runtime_error("aspect not representable on a 1920 matrix");
  }
  // Lens 1 is built, selected and locked, so the relations a caller adds must use projector 1 and
  // lens 1 to belong to it.
  return {{"id_projector", 1},          {"db_mode", true},       {"has_db_data", true},
          {"built_lens_id", 1},         {"selected_lens_id", 1}, {"lens_locked", true},
          {"use_formula_range", false}, {"custom_tr_min", 0.0},  {"custom_tr_max", 0.0},
          {"matrix_h", kMatrixH},       {"matrix_v", rows}};
}

json ScreenWidthForLux(const json& input) {
  json context = ProjectorWithAspect(Number(input, "aspect_vh"));
  const double lumens = Number(input, "lumens");
  // Returns before the remaining fields are read, so they may be absent when there is no light.
  // The aspect has been checked by then and can still throw.
  if (lumens <= 0) return 0.0;
  const auto [lux, ratio, distance] = InOrder(Number, input, "want_lux", "throw_ratio", "scene_dist_m");
  const auto [ratio_min, ratio_max] = InOrder(Number, input, "commercial_min", "commercial_max");
  const auto [loss_wide, loss_tele] = InOrder(Number, input, "loss_w", "loss_t");
  context["lumens"] = lumens;
  context["lens_loss_preference"] = Flag(input, "apply_loss");
  // The outer braces make this an array with a single relation, whose ratio limits and losses come
  // from the case.
  context["relations"] = {{{"IdProjector", 1},
                           {"IdLens", 1},
                           {"CommercialRatioMin", ratio_min},
                           {"CommercialRatioMax", ratio_max},
                           {"LuminosityLossW", loss_wide},
                           {"LuminosityLossT", loss_tele}}};
  // Mode "Lux" asks for the width that yields the wanted light level. The fixed width, distance
  // and pixel size only fill the inputs the pass expects.
  const json inputs = {{"mode", "Lux"},   {"sw_m", 5.0}, {"sw_request_m", 0.0},  {"l_m", 9.0},
                       {"pixel_mm", 1.0}, {"lux", lux},  {"throw_ratio", ratio}, {"scene_dist_m", distance}};
  return CalcBlockPass({{"context", context}, {"inputs", inputs}}).wanted_width_m;
}

json IlluminanceOnImage(const json& input) {
  json context = ProjectorWithAspect(Number(input, "aspect_vh"));
  context["lumens"] = Number(input, "lumens_out");
  context["lens_loss_preference"] = false;
  // Both ratio limits are 1.0 and no loss values are given, in line with the loss preference being
  // switched off above.
  context["relations"] = {
      {{"IdProjector", 1}, {"IdLens", 1}, {"CommercialRatioMin", 1.0}, {"CommercialRatioMax", 1.0}}};
  // The width drives this pass, so the lux of 100 is a starting input and the answer is the lux
  // the pass returns.
  const json inputs = {{"mode", "SW"},        {"sw_m", Number(input, "sw_m")},
                       {"sw_request_m", 0.0}, {"l_m", 9.0},
                       {"pixel_mm", 1.0},     {"lux", 100.0},
                       {"throw_ratio", 1.5},  {"scene_dist_m", 0.0}};
  return CalcBlockPass({{"context", context}, {"inputs", inputs}}).lux;
}

// The unnamed namespace keeps this table apart from the tables of the same name in other lots.
// RecalculateOptics comes from a shared header and is registered here without an adapter.
constexpr Operation kOperations[] = {
    {"RecalculateOptics", RecalculateOptics},
    {"ClampScreenWidthToThrow", ClampWidthToThrow},
    {"SnapScreenWidthOutOfLensGap", SnapWidthOutOfLensGap},
    {"ApplyScreenWidthInput", ApplyScreenWidthInput},
    {"ResyncOpticsToTarget", ResyncOpticsToTarget},
    {"ResolveOpticsRange", OpticsRange},
    {"OpticsFromTargetDistance", OpticsFromTargetDistance},
    {"ProjectorPixelScale", PixelScale},
    {"EditThrowDistance", EditThrowDistance},
    {"AxisMoveForDistance", AxisMoveForDistance},
    {"LensMoveForDistance", LensMoveForDistance},
    {"ScreenWidthForLux", ScreenWidthForLux},
    {"IlluminanceOnImage", IlluminanceOnImage},
};

}  // namespace

json GeneratorLotL2(const std::string& operation, const json& input) {
  return RunOperation(kOperations, operation, input, "unknown or Blender-only function: ");
}

}  // namespace halvo::parity
