// What engine/axis_hold.h solves, for a rig in the scene: centimetres, Y up.
#pragma once

#include <optional>

#include "engine/axis_hold.h"
#include "engine/pose.h"

namespace halvo {

struct SceneRigChange {
  Pose aim;                // the rig's frame, whose beam leaves along -Z
  Vector3D old_direction;  // of the projection in the body, like the new one
  Vector3D old_base_body;  // where the rig stands, in the body's axes
  Vector3D old_base_world;
  Vector3D new_direction;
  Vector3D new_base_body;
  double bank = 0;
  std::optional<Vector3D> target;  // without one the aim stays
};

struct SceneRigPose {
  Vector3D lens_world;
  Vector3D base_world;
  Vector3D axis_dir;
  Pose body_rotation;
};

SceneRigPose SolveRigPoseInSceneUnits(const SceneRigChange& change, const AimUpState& state);

// The keys, the anchor and the result are in the scene's axes; lengths keep their unit.
AnchorSlideResult PlaceProjectorInHostSpace(const Pose& rig_rotation, const AxisHoldBuildKey& before,
                                            const AxisHoldBuildKey& after, const Vector3D& lens_anchor);

}  // namespace halvo
