// Moves a projector's axis about its rig, and the projector towards its screen point.
//
// The rig, and the cameras that map it, stay where they are in the world when the axis moves. Wherever the
// place changes, it is stored in the projector's container too, so that it is saved with the scene.
#pragma once

#include <optional>

#include "engine/beam/placement.h"
#include "engine/stack/projector_spec.h"
#include "host/object.h"

namespace halvo {

// A projector has its own size, however the group is scaled that it hangs in: the turn and the place that
// count for its machine and its beam.
host::Matrix TurnOf(const host::Matrix& place);
Pose PoseOf(const host::Object& projector);

// The user takes a handle. The projector's record gives the body's depth and may be missing.
void SolvePlacement(PlacementState& state, host::Object& projector, const ProjectorSpec* spec,
                    std::int32_t handle);

// Puts the axis back on the rig where that is held. The cameras are the caller's concern.
void RestorePivotToRigOrigin(PlacementState& state, host::Object& projector);

// The user types a distance; `shown` is the one that the panel had, if any. The projector moves along the
// line to its screen point, or, when it has none or is free from it, only the distance changes. True when
// anything did. Projectors move on the main thread only.
bool ApplyTargetPlacement(PlacementState& state, host::Object& projector, const ProjectorSpec* spec,
                          double distance, std::optional<double> shown);

// Has the optics follow the distance to the screen point.
void SyncOpticsDistanceToAnchor(const PlacementState& state, host::Object& projector);

// Whether anything can be measured to a point: in a damaged file it may lie so far away that its
// distance is infinite, or be no point at all.
bool IsInReach(const host::Vector& point);

// What was stored; nothing when that is no place. A screen point or a held rig origin at zero counts as none.
struct StoredPlacement {
  Vector3D position;
  std::int32_t handle = 0;
  std::optional<Vector3D> screen_point;
  std::optional<Vector3D> held_rig_origin;
};
std::optional<StoredPlacement> ReadStoredPlacement(const host::Container& projector);
void StorePlacementState(const PlacementState& state, host::Object& projector);

// Moves the built rig and the cameras below the projector back to where they were in the world before the
// projector moved away from its former global matrix.
void KeepDependentsInPlace(host::Object& projector, const host::Matrix& before);

}  // namespace halvo
