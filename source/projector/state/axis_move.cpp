#include "projector/state/axis_move.h"

#include <cmath>

#include "projector/state/projector_update.h"
#include "rules/projector/parameters.h"
#include "scene/convert.h"
#include "scene/placement.h"

namespace halvo {

void FollowAxis(Projector projector, bool holds_machine) {
  constexpr double kMoved = 1e-8;  // squares of lengths, like the next one
  constexpr double kApart = 1e-6;
  PlacementState& placement = projector.state.placement;
  const Vector3D position = FromHost(projector->Global().off);
  const Vector3D way = position - placement.last_axis.value_or(position);
  bool moved = SquaredLength(way) > kMoved;
  if (!placement.last_axis) {
    // Loaded, and perhaps moved while it was off: its distance was never measured from here.
    const auto distance = DistanceToScreenPoint(placement, FromHost(projector->Global()));
    moved = distance && std::abs(*distance - projector->Data().GetReal(param::kDistance, *distance)) > 1e-4;
  }
  projector.state.rig.moved_by_module = false;
  placement.last_axis = position;
  const bool free = projector->Data().GetBool(param::kFreeFromTarget);
  if (!moved || free || !placement.screen_point) return;

  auto& held = placement.held_rig_origin;
  switch (placement.handle) {
    case placement_handle::kScreenPoint: {
      if (!held) return;
      placement.screen_point = *placement.screen_point + way;
      const Vector3D back = *held - *placement.screen_point;
      if (SquaredLength(back) > kApart) TurnTowards(projector, ToHost(back), {0, 1, 0});
      break;
    }
    case placement_handle::kProjector:
    case placement_handle::kBodyBack:
      if (projector.state.rig.screen_follows) placement.screen_point = *placement.screen_point + way;
      break;
    case placement_handle::kTarget:
      if (!held) return;
      placement.screen_point = *placement.screen_point + way;
      held = *held + way;
      return;
    default:
      break;
  }
  SyncOpticsDistanceToAnchor(placement, *projector);
  SyncLensSelection(projector, holds_machine);
}

}  // namespace halvo
