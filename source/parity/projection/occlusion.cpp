/*
 * Runs named operations on JSON input: keeping a projector in place when its build changes,
 * testing a light segment for blockers and reading back a gate box. GeneratorLotL18 passes the
 * name and the input to RunOperation together with the kOperations table. The geometric handlers
 * bring lengths to centimetres, call the engine or rules function and bring the results back with
 * a factor of 0.01. The handlers here keep no variables between calls.
 */
#include <cmath>
#include <stdexcept>

#include "engine/beam/axis_hold.h"
#include "engine/beam/scene_axes.h"
#include "parity/projection/scene_reports.h"
#include "parity/replay/lots.h"
#include "projector/rig/projection_group.h"
#include "rules/light/scene_beam.h"
#include "rules/projector/small_object_parameters.h"
#include "scene/scene_objects.h"

namespace halvo::parity {
namespace {

// Builds are compared in centimetres.
AxisHoldBuildKey BuildKeyFromJson(const json& key) {
  // Only the pivot is a length, so only it is scaled: 0.5 becomes 50, while the direction keeps
  // its numbers. The axes are not swapped here, unlike in MakeBuildKey.
  return {Vector(key, "base_pivot") * 100, Vector(key, "proj_dir")};
}

json MakeBuildKey(const json& input) {
  const Vector3D pivot = PointToScene(Vector(input, "base_pivot"));
  std::optional<Vector3D> shift;
  std::optional<Vector3D> direction;
  // A missing key and an explicit null both leave the optional empty, so MakeAxisHoldBuildKey can
  // tell "not given" from a zero vector.
  if (const auto given = input.find("mesh_shift"); given != input.end() && !given->is_null()) {
    shift = PointToScene(JsonToVector(*given));
  }
  if (const auto given = input.find("proj_dir"); given != input.end() && !given->is_null()) {
    // A direction has no place or unit, so it only swaps axes, whereas the points above go through
    // PointToScene.
    direction = SwapYAndZ(JsonToVector(*given));
  }
  const AxisHoldBuildKey key = MakeAxisHoldBuildKey(pivot, shift, direction);
  return {{"base_pivot", VectorToJson(PointToEngine(key.base_pivot))},
          {"proj_dir", VectorToJson(SwapYAndZ(key.proj_dir))}};
}

json KeyChanged(const json& input) {
  // Both keys have been scaled by BuildKeyFromJson, so this threshold is meant for centimetre
  // values and the next one for unscaled direction components.
  constexpr double kPivotThreshold = 1e-6;
  constexpr double kDirectionThreshold = 1e-10;
  const AxisHoldBuildKey before = BuildKeyFromJson(input.at("before"));
  const AxisHoldBuildKey after = BuildKeyFromJson(input.at("after"));
  return {{"changed", BuildKeyChanged(before, after, kPivotThreshold, kDirectionThreshold)}};
}

json ChooseHold(const json& input) {
  const json& given = input.at("guards");
  // The key "guards" must exist, but it may be something other than an object, such as null; then
  // the fallbacks apply throughout.
  const auto flag = [&](const char* key, bool fallback) {
    return given.is_object() ? given.value(key, fallback) : fallback;
  };
  AxisHoldGuards guards;
  guards.previous_build = flag("previous_build", false);
  guards.target_handle_armed = flag("target_handle_armed", false);
  guards.automatic_switch = flag("automatic_switch", false);
  // A change needs an earlier build to compare with. With previous_build false the result is false
  // even if the input says build_changed is true.
  guards.build_changed = guards.previous_build && flag("build_changed", false);
  guards.previous_base_placed = flag("previous_base_placed", false);
  guards.proj_base_mode = flag("proj_base_mode", true);
  guards.from_database = flag("from_database", true);
  guards.free_from_target = flag("free_from_target", false);
  guards.base_pivot_valid = flag("base_pivot_valid", true);
  switch (ChooseAxisHold(guards)) {
    case AxisHold::kMoveBody:
      return {{"path", "MoveBody"}};
    case AxisHold::kSlideLensAnchor:
      return {{"path", "SlideLensAnchor"}};
    // Leaves the switch for the shared return below, which also answers for a value that matches
    // no case.
    case AxisHold::kNoHold:
      break;
  }
  return {{"path", "NoHold"}};
}

json SlideLensAnchor(const json& input) {
  const auto [forward, right, up] = InOrder(Vector, input.at("aim_world"), "forward", "right", "up");
  const AxisHoldBuildKey before = BuildKeyFromJson(input.at("before"));
  const AxisHoldBuildKey after = BuildKeyFromJson(input.at("after"));
  // The new build goes in ahead of the old one. Both have the same type, so swapping them would
  // compile and reverse the slide.
  const AnchorSlideResult slide =
      SolveProjectorPose({forward, right, up}, after, before, Vector(input, "lens_anchor_world") * 100);
  return {{"lens_world", VectorToJson(slide.lens_world * 0.01)},
          {"axis_dir", VectorToJson(slide.axis_dir)},
          {"along", slide.along * 0.01},
          {"across_left_to_body", slide.across_left_to_body * 0.01},
          {"slid", slide.slid}};
}

json Occlusion(const json& input) {
  const auto [from, to] = InOrder(Vector, input, "from_point", "to_point");
  const OcclusionSegment segment = HostOcclusionSegment(PointToScene(from), PointToScene(to));
  json blocks = json::array();
  for (const json& distance : input.value("hit_distances", json::array())) {
    // Distances go to centimetres to match the segment: 2.5 is tested as 250. The answers keep the
    // order of the input, and without hit_distances the list is empty.
    blocks.push_back(SegmentBlocksAt(segment, distance.get<double>() * 100));
  }
  return {{"test", segment.valid},
          {"origin", VectorToJson(PointToEngine(segment.origin))},
          {"direction", VectorToJson(SwapYAndZ(segment.direction))},
          {"length", segment.length * 0.01},
          {"max_hit_distance", segment.max_hit_distance * 0.01},
          {"blocks", blocks}};
}

json OccluderShadows(const json& input) {
  const auto [of_emitter, is_gate, on_slide] = InOrder(Flag, input, "of_emitter", "is_gate", "on_slide_face");
  return {{"shadows", OccluderShadowsBeam(of_emitter, is_gate, on_slide)}};
}

// Read back from a real box. The cases that name the clearance expect centimetres.
json ProjectionGateBox(const json& input) {
  double unit = 0.01;
  if (input.contains("lamp_clearance")) {
    constexpr double kClearanceCm = 5;
    // The clearance is only checked and never passed to the box. A case with another value must
    // throw, since the box would not reflect it.
    if (std::abs(Number(input, "lamp_clearance") - kClearanceCm) > 1e-12) {
      throw std::runtime_error("ProjectionGateBox: the C4D gate clearance is 5 cm");
    }
    unit = 1;
  }
  const auto box = host::NewObject(kOpenBoxType);
  if (!box) throw std::runtime_error("ProjectionGateBox: no OpenBox");
  BuildSlideObject(*box, false,
                   {Number(input, "throw_ratio"), Number(input, "aspect"), Number(input, "offset_h"),
                    Number(input, "offset_v")});
  // Reads the stored parameter and applies the unit chosen above: a stored 200 is reported as 2 by
  // default, or as 200 when the case names the clearance.
  const auto read = [&](std::int32_t id) { return box->Data().GetReal(id) * unit; };
  // The scale and the width are the same parameter, reported under two names.
  return {{"scale", read(box_param::kWidth)},          {"width", read(box_param::kWidth)},
          {"height", read(box_param::kHeight)},        {"depth", read(box_param::kDepth)},
          {"offset_right", read(box_param::kOffsetH)}, {"offset_up", read(box_param::kOffsetV)}};
}

// The names on the left are what a case asks for and may differ from the handler's own name.
// OcclusionSceneReport is the one handler that opens a scene file.
constexpr Operation kOperations[] = {
    {"MakeAxisHoldBuildKey", MakeBuildKey},   {"BuildKeyChanged", KeyChanged},
    {"ChooseAxisHold", ChooseHold},           {"SlideLensAnchorOnBuildChange", SlideLensAnchor},
    {"OcclusionSegment", Occlusion},          {"OccluderShadowsBeam", OccluderShadows},
    {"ProjectionGateBox", ProjectionGateBox}, {"OcclusionScene", OcclusionSceneReport},
};

}  // namespace

json GeneratorLotL18(const std::string& operation, const json& input) {
  return RunOperation(kOperations, operation, input, "unknown function: ");
}

}  // namespace halvo::parity
