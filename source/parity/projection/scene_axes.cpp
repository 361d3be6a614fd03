/*
 * Runs named operations that carry points, directions, frames, angles and whole light cones
 * between the scene's axes, "c4d", and the engine's, "quern". CalcParityLotAdapter passes the name
 * to RunOperation, which finds the handler in kOperations. Points and frames have converters of
 * their own for the two ways, while directions use SwapYAndZ both ways. The round-trip operations
 * chain both ways in one call, and the angle operations measure on both sides so that the sign
 * rule can be compared.
 */
#include <cmath>

#include "engine/beam/scene_axes.h"
#include "parity/replay/lots.h"
#include "rules/light/scene_beam.h"

namespace halvo::parity {
namespace {

// In radians, from a to b about the axis n.
double SignedAngleAround(const Vector3D& a, const Vector3D& b, const Vector3D& n) {
  // The first argument grows with the sine and the second with the cosine, so the lengths of a and
  // b cancel out. The axis n must have unit length and stand square to both. With a = (1,0,0), b =
  // (0,1,0) and n = (0,0,1) this is atan2(1, 0), a quarter turn. A zero vector gives 0.
  return std::atan2(Dot(Cross(a, b), n), Dot(a, b));
}

// Expands the upper left 3 by 3 part along its first row, so the fourth row and column play no
// part. The sign shows handedness: an identity with two of its first three rows exchanged gives
// -1.
double Determinant(const Matrix4x4& frame) {
  const auto& m = frame.m;
  return (m[0][0] * (m[1][1] * m[2][2] - m[1][2] * m[2][1]) -
          m[0][1] * (m[1][0] * m[2][2] - m[1][2] * m[2][0])) +
         m[0][2] * (m[1][0] * m[2][1] - m[1][1] * m[2][0]);
}

json ToQuernFrame(const json& input) {
  const Matrix4x4 frame = SceneToEngineFrame(JsonToMatrix(input.at("c4d")));
  return {{"quern", Matrix4x4ToJson(frame)}, {"det", Determinant(frame)}};
}

json SignedAngle(const json& input) {
  const auto [a, b, n] = InOrder(Vector, input, "a", "b", "n");
  const double angle = SignedAngleAround(a, b, n);
  // Exchanging Y and Z mirrors space, so the same turn measured after the swap has the opposite
  // sign: a quarter turn of pi/2 becomes -pi/2. That is why the converted angle is negated, and
  // converting back restores it.
  return {{"c4d", angle},
          {"quern", SignedAngleAround(SwapYAndZ(a), SwapYAndZ(b), SwapYAndZ(n))},
          {"converted", -angle},
          {"back", angle}};
}

json AimSweep(const json& input) {
  const auto [a, b] = InOrder(Vector, input, "a", "b");
  // The turn seen from above: only x and z count, and going from +X towards +Z is positive. From
  // (1,0,0) to (0,0,1) it is atan2(1, 0), or pi/2.
  const double turn = std::atan2(a.x * b.z - a.z * b.x, a.x * b.x + a.z * b.z);
  return {{"c4d_turn", turn},
          {"quern_turn", SignedAngleAround(SwapYAndZ(a), SwapYAndZ(b), {0, 0, 1})},
          {"converted", turn},
          {"back", turn}};
}

json ProjectorLightSourceFromCone(const json& input) {
  // The lengths arrive in centimetres and are stored unscaled, because BeamModelFromSceneUnits
  // does the conversion itself. Scaling them here would convert them twice.
  const ProjectorCone cone{.frame = JsonToMatrix(input.at("cone_world_cm")),
                           .screen_width = Number(input, "sw_cm"),
                           .aspect = Number(input, "aspect"),
                           .throw_ratio = Number(input, "throw_ratio"),
                           .distance = Number(input, "d_scr_cm"),
                           .shift_x = Number(input, "h_shift"),
                           .shift_y = Number(input, "v_shift"),
                           .lumens = Number(input, "lumens"),
                           .aperture_width = Number(input, "aperture_width_cm")};
  const BeamModel beam = BeamModelFromSceneUnits(cone, "");
  return {{"cone_world", Matrix4x4ToJson(beam.cone_world)},
          {"screen_width", beam.screen_width},
          {"aspect", beam.aspect},
          {"nominal_distance", beam.nominal_distance},
          {"screen_distance", beam.screen_distance},
          {"lens_shift_h", beam.lens_shift_h},
          {"lens_shift_v", beam.lens_shift_v},
          {"matrix_width", beam.matrix_width},
          {"lumens", beam.lumens},
          {"aperture_width", beam.aperture_width},
          {"shift_base_is_height", beam.shift_base_is_height}};
}

constexpr Operation kOperations[] = {
    {"ToQuernPoint",
     [](const json& input) -> json {
       return {{"quern", VectorToJson(PointToEngine(Vector(input, "c4d")))}};
     }},
    {"ToQuernDir",
     [](const json& input) -> json {
       // Directions use the swap alone; going through PointToEngine would treat them as positions.
       return {{"quern", VectorToJson(SwapYAndZ(Vector(input, "c4d")))}};
     }},
    {"FromQuernPoint",
     [](const json& input) -> json {
       return {{"c4d", VectorToJson(PointToScene(Vector(input, "quern")))}};
     }},
    {"FromQuernDir",
     [](const json& input) -> json {
       return {{"c4d", VectorToJson(SwapYAndZ(Vector(input, "quern")))}};
     }},
    {"RoundTripPoint",
     [](const json& input) -> json {
       // The point goes out and back in one call, so the answer carries the rounding that both
       // conversions leave.
       return {{"c4d", VectorToJson(PointToScene(PointToEngine(Vector(input, "c4d"))))}};
     }},
    {"RoundTripDir",
     [](const json& input) -> json {
       return {{"c4d", VectorToJson(SwapYAndZ(SwapYAndZ(Vector(input, "c4d"))))}};
     }},
    {"ToQuernFrame", ToQuernFrame},
    {"FromQuernFrame",
     [](const json& input) -> json {
       return {{"c4d", MatrixToJson(EngineToSceneFrame(JsonToMatrix4x4(input.at("quern"))))}};
     }},
    {"FromQuernRot",
     [](const json& input) -> json {
       return {{"c4d", MatrixToJson(EngineToSceneRotation(JsonToMatrix4x4(input.at("quern"))))}};
     }},
    {"RoundTripFrame",
     [](const json& input) -> json {
       return {{"c4d", MatrixToJson(EngineToSceneFrame(SceneToEngineFrame(JsonToMatrix(input.at("c4d")))))}};
     }},
    {"ToQuernBasis",
     [](const json& input) -> json {
       // The vectors are swapped one by one. As the swap mirrors space, a right-handed set comes
       // out left-handed.
       return {{"right", VectorToJson(SwapYAndZ(Vector(input, "right")))},
               {"up", VectorToJson(SwapYAndZ(Vector(input, "up")))},
               {"forward", VectorToJson(SwapYAndZ(Vector(input, "forward")))}};
     }},
    {"SignedAngle", SignedAngle},
    {"AimSweep", AimSweep},
    {"ProjectorLightSourceFromCone", ProjectorLightSourceFromCone},
};

}  // namespace

json CalcParityLotAdapter(const std::string& operation, const json& input) {
  return RunOperation(kOperations, operation, input, "unknown function: ");
}

}  // namespace halvo::parity
