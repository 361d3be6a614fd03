// Keeping a rig's beam on its axis when another lens or frame changes its build.
#pragma once

#include <cstdint>
#include <optional>

#include "engine/beam/beam_frame.h"

namespace halvo {

// What of a build decides where the beam leaves: compare two to see whether they differ.
struct AxisHoldBuildKey {
  Vector3D base_pivot;  // in the body's axes
  Vector3D proj_dir;

  friend bool operator==(const AxisHoldBuildKey&, const AxisHoldBuildKey&) = default;
};

AxisHoldBuildKey MakeAxisHoldBuildKey(const Vector3D& base_pivot, const std::optional<Vector3D>& mesh_shift,
                                      const std::optional<Vector3D>& direction);

// The thresholds are squares.
bool BuildKeyChanged(const AxisHoldBuildKey& before, const AxisHoldBuildKey& after, double pivot_threshold,
                     double direction_threshold);

struct AxisHoldGuards {
  bool automatic_switch = false;
  bool build_changed = false;
  bool previous_build = false;
  bool previous_base_placed = false;
  bool proj_base_mode = false;
  bool from_database = false;
  bool target_handle_armed = false;
  bool free_from_target = false;
  bool base_pivot_valid = false;
};

enum class AxisHold : std::int32_t {
  kNoHold,
  kMoveBody,         // with SolveRigPose
  kSlideLensAnchor,  // with SolveProjectorPose
};

AxisHold ChooseAxisHold(const AxisHoldGuards& guards);

struct RigBuildChange {
  BeamFrame aim;
  Vector3D old_direction;  // of the projection in the body, like the new one
  Vector3D old_base_body;  // where the rig stands, in the body's axes
  Vector3D old_base_world;
  Vector3D new_direction;
  Vector3D new_base_body;
  double bank = 0;
  std::optional<Vector3D> target;  // without one the aim stays
};

struct RigPoseResult {
  Vector3D lens_world;
  Vector3D base_world;
  Matrix4x4 body_rotation;
  Vector3D axis_dir;
  bool aimed = false;
};

// The lens stays on the old axis, where the base comes nearest to its old place.
RigPoseResult SolveRigPose(const RigBuildChange& change, const AimUpState& state, int iterations);

struct AnchorSlideResult {
  Vector3D lens_world;
  Vector3D axis_dir;
  double along = 0;
  double across_left_to_body = 0;  // what a slide along the axis can't make up for
  bool slid = false;
};

// The lens slides along the new beam, so that the body's base stays where it was, as far as that goes.
AnchorSlideResult SolveProjectorPose(const BeamFrame& aim, const AxisHoldBuildKey& after,
                                     const AxisHoldBuildKey& before, const Vector3D& lens_anchor);

}  // namespace halvo
