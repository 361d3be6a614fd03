/*
 * Replays the lens shift and stacking operations. The JSON mostly speaks in metres and the
 * projector code in centimetres, so lengths are multiplied by 100 on the way in and divided by 100
 * on the way out, while shifts pass unscaled. The simpler operations convert, call one function
 * and convert back. The stack operations first fill ProjectorParameters and a ProjectorSpec by
 * hand, let the rule change the parameters in place, and then read the answer out of them.
 */
#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "engine/lens/custom_shift.h"
#include "engine/lens/shift_units.h"
#include "engine/stack/shift_rules.h"
#include "parity/replay/lots.h"
#include "parity/toolkit/polygon.h"
#include "parity/toolkit/stack.h"
#include "rules/model/projector_limits.h"
#include "rules/projector/stack_rules.h"

namespace halvo::parity {
namespace {

json PairToJson(const Point2& shift) {
  return {{"h", shift.x}, {"v", shift.y}};
}

// The key names are parameters because one input can hold several pairs, such as cur_h and cur_v,
// or seed and desired.
Point2 PairOf(const json& input, const char* h = "h", const char* v = "v") {
  return {Number(input, h), Number(input, v)};
}

// A width to divide by, in centimetres.
double WidthOf(const json& input) {
  // A zero or negative width becomes 0.001 cm, which keeps the quotient finite and its sign right;
  // 2.5 m gives 250.
  return std::max(Number(input, "screen_width") * 100, 0.001);
}

Vector3D CmVectorFromJson(const json& metres) {
  const auto cm = [&](std::size_t i) { return metres.at(i).get<double>() * 100; };
  return {cm(0), cm(1), cm(2)};
}

// The travel of a custom projector's lens.

json TravelFromSettings(const json& input) {
  const auto [matrix_h, matrix_v] = InOrder(Integer, input, "matrix_h", "matrix_v");
  const auto [up, down, left, right] =
      InOrder(Number, input, "up_frac", "down_frac", "left_frac", "right_frac");
  const CustomShiftTravel travel = MakeCustomShiftTravel(matrix_h, matrix_v, up, down, left, right);
  return {{"up", travel.up},
          {"down", travel.down},
          {"left", travel.left},
          {"right", travel.right},
          {"aspect", travel.aspect}};
}

CustomShiftTravel TravelOf(const json& input) {
  const json& travel = input.at("travel");
  // Filled by position, so this order must match the fields of CustomShiftTravel; all five are
  // numbers, and a swap would still compile.
  return {Number(travel, "up"), Number(travel, "down"), Number(travel, "left"), Number(travel, "right"),
          Number(travel, "aspect")};
}

json HoldInZone(const json& input) {
  const Point2 shift = PairOf(input);
  return PairToJson(HoldCustomShiftInZone(TravelOf(input), shift));
}

json SnapToDisplay(const json& input) {
  const Point2 shift = PairOf(input);
  return PairToJson(SnapShiftPairToDisplayPrecision(shift, Number(input, "aspect")));
}

// Shifts inside the image circle.

ShiftDragContext ShiftDragContextOf(const json& input) {
  // The polygon and the rig probes are required; matrix width and aspect default to 1.
  const json& circle = input.at("image_circle");
  return {
      {PolygonFromJson(circle.at("polygon")), circle.value("matrix_width", 1.0), circle.value("aspect", 1.0)},
      PolygonFromJson(input.at("rig_probes"))};
}

// Refuses a case that turns snapping off, as its expected numbers could not be met here. An input
// without the flag passes. Callers run it before they read anything else.
void RequireSnapping(const json& input) {
  if (!input.value("snap_to_display", true)) {
    throw std::runtime_error("C4D always snaps to the display precision");
  }
}

json ClampShiftAxisFollow(const json& input) {
  RequireSnapping(input);
  const ShiftDragContext context = ShiftDragContextOf(input);
  // The current shift is a full pair, but the target is a single number, meant for the edited
  // axis.
  const Axis edited = Flag(input, "edit_is_h") ? Axis::kHorizontal : Axis::kVertical;
  const Point2 current = PairOf(input, "cur_h", "cur_v");
  return PairToJson(FitShiftByBisection(edited, context.circle, context.rig_probes, true, current,
                                        Number(input, "target")));
}

json HoldShiftNearest(const json& input) {
  RequireSnapping(input);
  const ShiftDragContext context = ShiftDragContextOf(input);
  const Point2 seed = PairOf(input, "seed_h", "seed_v");
  const Point2 desired = PairOf(input, "desired_h", "desired_v");
  // The desired shift goes before the seed, opposite to the order in which they are read. Both are
  // points, so the compiler would not notice a swap.
  return PairToJson(FitShiftTowardTarget(context.circle, context.rig_probes, true, desired, seed));
}

json DragGain(const json& input) {
  const ShiftDragContext context = ShiftDragContextOf(input);
  return {{"gain", ShiftDragGain(context, Number(input, "pixels_per_raw_unit"))}};
}

json ShiftLimitOutlines(const json& input) {
  const json& given = input.at("image_circle");
  ImageCircle circle{PolygonFromJson(given.at("polygon")), 1, given.value("aspect", 1.0)};
  // Written as a negated comparison so that NaN is replaced too, along with zero, negative and
  // tiny values.
  if (!(circle.aspect > 1e-6)) circle.aspect = 1;
  json outlines = json::array();
  for (const Polygon2& outline : RigShiftLimitOutlines(circle, PolygonFromJson(input.at("deltas")))) {
    outlines.push_back(PolygonToJson(outline));
  }
  return {{"outlines", outlines}};
}

// The shift that a rig keeps when it moves, and the one that a unit misses.

json ShiftOfMovedRig(const json& input) {
  const json& move = input.at("move");
  // Both the move and the width are in centimetres: a move of 0.5 m across a 2 m screen goes in as
  // 50 and 200.
  const Point2 cm{move.at(0).get<double>() * 100, move.at(1).get<double>() * 100};
  const Point2 shift = PairOf(input);
  return PairToJson(ShiftAfterRigMove(shift, cm, WidthOf(input)));
}

json MissDistance(const json& input) {
  StackCellPlacement unit;
  // The residual is the one field set; the rest of the placement keeps its defaults.
  unit.residual = PairOf(input, "resid_h", "resid_v");
  return {{"distance", StackUnitMissDistance(unit, WidthOf(input)).distance / 100}};
}

// Stacks.

void ReadImageCircle(const json& input, ProjectorSpec& spec) {
  // Marks the projector as found, because the circle comes from the case and not from a lookup.
  // The stack operations that build their own spec share this.
  const json& circle = input.at("image_circle");
  spec.projector_found = true;
  spec.image_circle = PolygonFromJson(circle.at("polygon"));
  spec.aspect_vh = circle.value("aspect", 1.0);
}

json ResolveStack(const json& input) {
  // An arbitrary accessory id. What matters is that the encoded choice and the spec carry the same
  // one, so that the chosen frame is the one the spec describes.
  constexpr std::int32_t kSomeFrame = 7;
  StackCase stack = StackCaseFromJson(input);
  stack.settings.custom_projector = input.value("is_custom", false);
  stack.settings.custom_frame_width = input.value("custom_frame_w_m", 0.0) * 100;
  stack.settings.custom_frame_height = input.value("custom_frame_h_m", 0.0) * 100;
  // The custom body takes the size of the case's body, so that a custom projector and one from the
  // database stack with the same dimensions.
  stack.settings.custom_body_width = stack.spec.body_size.x;
  stack.settings.custom_body_height = stack.spec.body_size.y;
  const std::string frame = input.value("frame", "NONE");
  // CUSTOM and DB change the settings; with other text, NONE included, they stay as
  // StackCaseFromJson left them.
  if (frame == "CUSTOM") stack.settings.frame_choice = kCustomFrameChoice;
  if (frame == "DB") {
    stack.settings.frame_choice = EncodeAccessoryChoice(kSomeFrame);
    stack.spec.has_db_frame = true;
    stack.spec.db_frame_accessory_id = kSomeFrame;
  }
  return StackLayoutToJson(stack.Resolve());
}

json ClampStoredShift(const json& input) {
  const bool custom = input.value("is_custom", false);
  const StackLayout stack = StackLayoutFromJson(input.at("frame"));
  // Refused before anything is computed, since the circle given in the case would not be the one
  // in use.
  if (custom && stack.enabled) {
    throw std::runtime_error("a stacked custom projector draws its circle from the container");
  }
  const Point2 given = PairOf(input);
  ProjectorSpec spec;
  ReadImageCircle(input, spec);
  ProjectorParameters p;
  p.source = custom ? 1 : 0;
  p.shift_h = given.x;
  p.shift_v = given.y;
  // Works on p in place, so the shifts must be set before this call and the answer read after it.
  // The comparison with the given pair is exact: even a change in the last digit counts as
  // changed. A one_shift_serves_all that was left unset is reported as false.
  StoreStackOrigin(p, &spec, stack, Number(input, "screen_width_m") * 100);
  return {{"h", p.shift_h},
          {"v", p.shift_v},
          {"changed", p.shift_h != given.x || p.shift_v != given.y},
          {"rig_fits", p.one_shift_serves_all.value_or(false)}};
}

json ClampStackGap(const json& input) {
  ProjectorSpec spec;
  ReadImageCircle(input, spec);
  StackLayout stack = StackLayoutFromJson(input.at("frame"));
  // Set after the layout is read, so the case's minimum replaces the one that came with the frame.
  stack.cross_pitch_min = Number(input, "cross_pitch_min_m") * 100;
  ProjectorParameters p;
  p.stack_gap = Number(input, "stored_gap_m") * 100;
  p.gap_held = Flag(input, "was_held");
  // May change both the gap and the held flag in p, which is why both are reported along with the
  // result.
  const bool changed = ClampExtraCrossGap(p, &spec, stack, Number(input, "screen_width_m") * 100);
  return {{"gap_m", p.stack_gap / 100}, {"held", p.gap_held}, {"changed", changed}};
}

json OriginFromAnchor(const json& input) {
  const Point2 origin = StackHalfSpan(StackLayoutFromJson(input.at("frame")));
  return {{"x", origin.x / 100}, {"y", origin.y / 100}};
}

json LegacyAppliedOrigin(const json& input) {
  const auto position = input.at("position").get<std::string>();
  ProjectorParameters p;
  // The old anchor was a number: TOP is 2, MIDDLE is 1, and other text reads as 0.
  p.old_stack_anchor = position == "TOP" ? 2 : position == "MIDDLE" ? 1 : 0;
  const Vector3D origin = StackAppliedOrigin(p, StackLayoutFromJson(input.at("frame")));
  return {{"x", origin.x / 100}, {"y", origin.y / 100}};
}

// Parameters and spec travel together because the stack rules take both, the spec by pointer;
// callers keep the whole Rig in a local variable for the length of the call.
struct Rig {
  ProjectorParameters params;
  ProjectorSpec spec;
};

Rig RigOf(const json& input) {
  const json& stack = input.at("frame_at_min_gap");
  Rig rig;
  ProjectorParameters& p = rig.params;
  p.stacking = stack.value("enabled", false);
  // A case that names no counts is a single unit, 1 by 1.
  p.stack_units = IntegerOr(stack, "units", 1);
  p.stack_units_cross = IntegerOr(stack, "units_cross", 1);
  rig.spec.datasheet_pitch = stack.value("pitch", 0.0);
  rig.spec.body_size.x = stack.value("cross_pitch", 0.0) * 100;
  p.screen_width = Number(input, "screen_width") * 100;
  p.shift_h = Number(input, "h");
  p.shift_v = Number(input, "v");
  const json& origin = input.at("applied_origin");
  p.applied_stack_origin = {origin.at(0).get<double>() * 100, origin.at(1).get<double>() * 100, 0};
  ReadImageCircle(input, rig.spec);
  return rig;
}

json HoldsThePicture(const json& input) {
  const Rig rig = RigOf(input);
  return {{"holds", StackHoldsPicture(rig.params, &rig.spec)}};
}

json RefusedStackCount(const json& input) {
  const Rig rig = RigOf(input);
  // Selects the count to be fitted; the other one stays as the case gives it.
  const StackCount which = Flag(input, "along_cross") ? StackCount::kUnitsCross : StackCount::kUnits;
  return {{"count", FittingStackCount(rig.params, &rig.spec, which)}};
}

json RefitCustomFrame(const json& input) {
  constexpr double kSmallest = 0.01;
  const Vector3D fitted_body = CmVectorFromJson(input.at("fitted_body"));
  const Vector3D body = CmVectorFromJson(input.at("body"));
  const Vector3D frame = CmVectorFromJson(input.at("frame"));
  // The floor is built into the rule and cannot be passed in, so a case with another one is
  // refused. 0.01 m is 1 cm; the tolerance absorbs rounding in the JSON number.
  if (std::abs(Number(input, "min_size") - kSmallest) > 1e-12) {
    throw std::runtime_error("C4D's custom frame floor is 1 cm");
  }
  ProjectorParameters p;
  p.source = 1;
  p.frame_choice = kCustomFrameChoice;
  p.body_width = body.x;
  p.body_height = body.y;
  p.body_depth = body.z;
  p.frame_width = frame.x;
  p.frame_height = frame.y;
  p.frame_depth = frame.z;
  // The body that the frame was last fitted to, kept apart from the present body set above.
  // ApplyCustomBodyParams gets both sizes and leaves the resulting frame in p, so all of these
  // fields must be filled before the call.
  p.frame_fitted_to = fitted_body;
  ApplyCustomBodyParams(p);
  return {{"frame", {p.frame_width / 100, p.frame_height / 100, p.frame_depth / 100}}};
}

constexpr Operation kOperations[] = {
    {"CustomShiftTravelRaw", TravelFromSettings},
    {"CustomShiftZone",
     [](const json& input) -> json {
       return {{"zone", PolygonToJson(CustomShiftZone(TravelOf(input)))}};
     }},
    {"HoldCustomShiftInZone", HoldInZone},
    {"SnapShiftPairToDisplayPrecision", SnapToDisplay},
    {"ClampShiftAxisFollow", ClampShiftAxisFollow},
    {"HoldShiftNearest", HoldShiftNearest},
    {"ShiftDragGain", DragGain},
    {"ShiftAfterRigMove", ShiftOfMovedRig},
    {"RigShiftLimitOutlines", ShiftLimitOutlines},
    {"StackUnitMissDistance", MissDistance},
    {"ResolveStack", ResolveStack},
    {"ClampStoredShift", ClampStoredShift},
    {"ClampStackGap", ClampStackGap},
    {"StackOriginFromAnchor", OriginFromAnchor},
    {"StackLegacyAppliedOrigin", LegacyAppliedOrigin},
    {"RigHoldsThePicture", HoldsThePicture},
    {"RefusedStackCount", RefusedStackCount},
    {"RefitCustomFrame", RefitCustomFrame},
};

}  // namespace

json GeneratorLotL5(const std::string& operation, const json& input) {
  return RunOperation(kOperations, operation, input, "unknown or Blender-only function: ");
}

}  // namespace halvo::parity
