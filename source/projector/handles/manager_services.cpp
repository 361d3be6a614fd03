#include "projector/handles/manager_services.h"

#include "projector/handles/drag_start.h"
#include "projector/state/projector_update.h"
#include "projector/view/handle_points.h"

namespace halvo {

void ResolveAimKeepTarget(host::Object& projector) {
  if (ProjectorState* state = StateOf(projector)) TakeAxis(*state, projector, placement_handle::kScreenPoint);
}

void ResolveAimMode6(host::Object& projector) {
  if (ProjectorState* state = StateOf(projector)) TakeAxis(*state, projector, placement_handle::kTarget);
}

bool SetProjectorImageWidth(host::Object& projector, double width) {
  ProjectorState* state = StateOf(projector);
  if (!state || !SetScreenWidthInScene(*state, projector, width)) return false;
  SettleOptics(*state, projector);
  projector.MarkChanged(host::change::kData);
  return true;
}

std::optional<host::Vector> ProjectorScreenPoint(const host::Object& projector) {
  ProjectorState* state = StateOf(projector);
  if (!state) return std::nullopt;
  return projector.Global() * HandlePoints(*state, projector).Of(placement_handle::kScreenPoint).position;
}

}  // namespace halvo
