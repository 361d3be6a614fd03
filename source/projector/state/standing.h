// Where a projector stands, with all that follows from it.
#pragma once

#include <cstdint>
#include <optional>

#include "engine/beam/axis_hold.h"
#include "host/container.h"
#include "host/math.h"
#include "rules/projector/projector_parameters.h"

namespace halvo {

// How the rig that it built last stands in the projector's axes.
struct RigFrame {
  host::Matrix turn;                                         // of the rig's root
  host::Matrix beam{{}, {-1, 0, 0}, {0, 1, 0}, {0, 0, -1}};  // it leaves along -Z; with the picture's banking

  // Where the beam leaves the machine, in the rig's own axes with y and z exchanged, and the way in the world
  // from the projector point to where the machine stands: another lens or frame changes them.
  std::optional<AxisHoldBuildKey> key;
  std::optional<host::Vector> way_to_base;  // a custom projector has none
};

// Where a projector stands, and what follows from that.
struct Standing {
  host::Matrix group;  // in the world
  host::Matrix local;
  std::optional<Vector3D> screen_point;
  std::optional<Vector3D> held_rig_origin;
  ProjectorParameters parameters;
  AimUpState up;
  RigFrame rig;

  host::Matrix Place() const { return group * local; }
};

// What was followed last: while nothing but its place differs from then, a projector has only been moved. As
// long as that goes on, every step starts from how the user had left it, so a slow hand and a fast one end
// alike, and a group that is put back finds its projectors as they were.
struct FollowedPlace {
  host::Matrix group;
  host::Matrix local;
  std::uint64_t rest = 0;  // a key of everything else
  RigFrame rig;
  std::optional<Standing> left;
};

// Saved with the scene, where older versions don't look for it. The parameters are those of the projector:
// they complete what isn't stored twice. Nothing when there is none, or what is stored makes no sense.
void StoreFollowedPlace(host::Container& projector, const FollowedPlace& place);
std::optional<FollowedPlace> ReadFollowedPlace(const host::Container& projector);

}  // namespace halvo
