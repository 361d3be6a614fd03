/*
 * Carries the screen point and the held machine along when a projector's axis has moved. The move
 * is the difference from placement.last_axis, which is renewed at once so that no move is applied
 * twice. The handle decides what follows, and then the distance and the lens are brought in line.
 */
#include "projector/state/axis_move.h"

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
  // The first call has no earlier position and so finds no move.
  const Vector3D way = position - placement.last_axis.value_or(position);
  const bool moved = SquaredLength(way) > kMoved;
  // Stored before the return below, so that moves made while free aren't caught up later.
  placement.last_axis = position;
  const bool free = projector->Data().GetBool(param::kFreeFromTarget);
  if (!moved || free || !placement.screen_point) return;

  auto& held = placement.held_rig_origin;
  switch (placement.handle) {
    case placement_handle::kScreenPoint: {
      if (!held) return;
      placement.screen_point = *placement.screen_point + way;
      // The machine stays where it is held while the screen moves, so the projector has to turn
      // towards it.
      const Vector3D back = *held - *placement.screen_point;
      if (SquaredLength(back) > kApart) TurnTowards(projector, ToHost(back), {0, 1, 0});
      break;
    }
    case placement_handle::kProjector:
    case placement_handle::kBodyBack:
      if (projector.state.rig.screen_follows) placement.screen_point = *placement.screen_point + way;
      break;
    case placement_handle::kHalfway:
      if (!held) return;
      placement.screen_point = *placement.screen_point + way;
      held = *held + way;
      // Both ends have moved by the same way, so the distance and the optics still hold.
      return;
    default:
      break;
  }
  // The distance goes first, as the lens is chosen for it.
  SyncOpticsDistanceToAnchor(placement, *projector);
  SyncLensSelection(projector, holds_machine);
}

}  // namespace halvo
