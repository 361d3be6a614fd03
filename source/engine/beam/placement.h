// Where a projector's axis sits on its rig, and the screen point that it aims at.
// Scene units: centimetres, Y up. The projector looks along its +Z axis.
//
// The rules decide where the axis goes. The caller moves the object there, without turning it, and keeps the
// rig and its cameras where they were.
#pragma once

#include <cstdint>
#include <optional>

#include "engine/geometry/pose.h"

namespace halvo {

// The handles by which a projector is taken; each also names a place for the axis.
namespace placement_handle {
constexpr std::int32_t kProjector = 0;
constexpr std::int32_t kBodyBack = 1;
constexpr std::int32_t kScreenPoint = 2;
constexpr std::int32_t kScreenWidth = 3;
constexpr std::int32_t kLensShift = 4;
constexpr std::int32_t kBanking = 5;
constexpr std::int32_t kHalfway = 6;  // between the machine and its screen point
constexpr std::int32_t kScale = 7;
constexpr std::int32_t kScaleMove = 8;
constexpr std::int32_t kScaleResize = 9;
}  // namespace placement_handle

struct PlacementState {
  std::int32_t handle = placement_handle::kProjector;  // taken last
  Vector3D axis_offset;  // of the axis from the rig's origin, in the object's axes

  // In the world.
  std::optional<Vector3D> screen_point;
  std::optional<Vector3D> held_rig_origin;  // while the axis sits at the screen point or halfway to it
  std::optional<Vector3D> last_axis;        // where these rules put it last

  // Values at the start of a drag.
  double start_width = 0;
  double start_throw_distance = 0;
};

// What the projector's parameters say.
struct PlacementInputs {
  double width = 0;
  double throw_ratio = 0;
  double body_depth = 110;
  bool free_from_target = false;
};

Vector3D RigOriginInWorld(const PlacementState& state, const Pose& object);
Vector3D PivotOffset(const PlacementState& state, const Pose& object);

struct Midpoint {
  Vector3D midpoint;
  Vector3D rig_origin;
};
// Nothing without a screen point, or when the rig stands on it.
std::optional<Midpoint> PivotMidpoint(const PlacementState& state, const Pose& object, bool free_from_target);

// Returns where the axis goes: onto the held rig origin, which is then no longer held.
std::optional<Vector3D> RestorePivotToRigOrigin(PlacementState& state);

struct PlacementMove {
  std::optional<Vector3D> axis;  // where to put it, if it moves
  bool store = false;            // the state into the projector's data
};
// Taking a handle.
PlacementMove SolvePlacement(PlacementState& state, const Pose& object, const PlacementInputs& inputs,
                             std::int32_t handle);

// How far the screen point is away; nothing when there is none, or no distance to speak of.
std::optional<double> DistanceToScreenPoint(const PlacementState& state, const Pose& object);

// Moves the projector along the line to its screen point until it stands at the distance. Put the axis back
// on the rig first. Returns where the axis goes, or nothing when the distance stays.
std::optional<Vector3D> MoveToScreenDistance(PlacementState& state, const Pose& object, double distance);

}  // namespace halvo
