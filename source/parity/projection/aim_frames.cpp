/*
 * Replays the beam and body orientation operations: JSON vectors go in, an engine function
 * computes, and a vector, frame, angle or matrix comes back. Positions of a rig pass through
 * centimetres on both sides of the solver, while directions and angles go in as given. AimUp also
 * returns the state, so a case can feed one answer into the next step.
 */
#include "engine/beam/axis_hold.h"
#include "parity/replay/lots.h"
#include "parity/toolkit/beams.h"
#include "parity/toolkit/centimetres.h"

namespace halvo::parity {
namespace {

AimUpState AimUpStateFromJson(const json& state) {
  const Vector3D edge = Vector(state, "edge");
  // The state counts as valid when the edge is longer than 0.5: (0.6, 0, 0) gives 0.36 and passes,
  // a zero edge does not. The flag is derived here and not read from the JSON. Regrouping the sum
  // can change its last bit and so flip a case right at the threshold.
  const bool holds_an_axis = (edge.x * edge.x + edge.z * edge.z) + edge.y * edge.y > 0.25;
  return {edge, Flag(state, "inverted"), Number(state, "sweep"), holds_an_axis};
}

json AimUp(const json& input) {
  // Not const, and written out after the call, so the answer carries whatever ResolveAimUp changed
  // in it.
  AimUpState state = AimUpStateFromJson(input.at("state"));
  const Vector3D up = ResolveAimUp(Vector(input, "aim_dir"), state);
  return {{"up", VectorToJson(up)},
          {"state",
           {{"edge", VectorToJson(state.edge)},
            {"inverted", state.inverted},
            {"sweep", state.sweep},
            {"valid", state.valid}}}};
}

json FrameOfBeam(const json& input) {
  const auto [forward, up] = InOrder(Vector, input, "forward", "up_ref");
  return BeamFrameToJson(MakeBeamFrame(forward, up, Number(input, "bank_rad")));
}

json FrameOfBody(const json& input) {
  return BeamFrameToJson(BodyBeamFrame(Vector(input, "proj_dir_body")));
}

json UpReference(const json& input) {
  return {{"up", VectorToJson(BeamUpReference(Vector(input, "proj_dir_body")))}};
}

json BodyRotation(const json& input) {
  const auto [beam, up, direction] = InOrder(Vector, input, "beam_world", "up_world", "proj_dir_body");
  return {{"rotation", Matrix4x4ToJson(AimBodyRotation(beam, up, direction, Number(input, "bank_rad")))}};
}

json BankAngle(const json& input) {
  const BeamFrame actual = BeamFrameFromJson(input.at("actual"));
  return {{"bank_rad", BankAngleFromFrame(actual, Vector(input, "level_up"))}};
}

json HoldAxisOnBuildChange(const json& input) {
  constexpr int kIterations = 8;
  const auto point = [&](const char* key) { return ThroughCentimetres(Vector(input, key)); };
  RigBuildChange change;
  // The key must be present, but null leaves the target unset, which differs from a target at the
  // origin.
  if (!input.at("target_world").is_null()) change.target = point("target_world");
  change.aim = BeamFrameFromJson(input.at("aim_world"));
  change.old_direction = Vector(input, "proj_dir_old");
  change.old_base_body = point("base_body_old");
  change.old_base_world = point("base_world_old");
  change.new_direction = Vector(input, "proj_dir_new");
  // The new build has a base in body space but no world position, because that is what the solver
  // returns as base_world.
  change.new_base_body = point("base_body_new");
  const AimUpState state = AimUpStateFromJson(input.at("state"));
  change.bank = Number(input, "bank_rad");
  const RigPoseResult pose = SolveRigPose(change, state, kIterations);
  return {{"lens_world", VectorToJson(ThroughCentimetres(pose.lens_world))},
          {"base_world", VectorToJson(ThroughCentimetres(pose.base_world))},
          {"axis_dir", VectorToJson(pose.axis_dir)},
          {"body_rotation", Matrix4x4ToJson(pose.body_rotation)}};
}

constexpr Operation kOperations[] = {
    {"ResolveAimUp", AimUp},
    {"MakeBeamFrame", FrameOfBeam},
    {"BodyBeamFrame", FrameOfBody},
    {"BeamUpReference", UpReference},
    {"AimBodyRotation", BodyRotation},
    {"BankAngleFromFrame", BankAngle},
    {"HoldAxisOnBuildChange", HoldAxisOnBuildChange},
};

}  // namespace

json CalcParityLotL3(const std::string& operation, const json& input) {
  return RunOperation(kOperations, operation, input, "unknown or Blender-only function: ");
}

}  // namespace halvo::parity
