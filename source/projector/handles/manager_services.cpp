/*
 * Offers a few viewport actions to callers that hold just an object. Each function asks
 * AsProjector first and does nothing for other objects, then uses the same calls as a drag.
 */
#include "projector/handles/manager_services.h"

#include "projector/handles/drag_start.h"
#include "projector/state/projector_update.h"
#include "projector/view/handle_points.h"

namespace halvo {

void ResolveAimKeepTarget(host::Object& projector) {
  if (const auto taken = AsProjector(projector)) TakeAxis(*taken, placement_handle::kScreenPoint);
}

void ResolveAimMode6(host::Object& projector) {
  if (const auto taken = AsProjector(projector)) TakeAxis(*taken, placement_handle::kHalfway);
}

bool SetProjectorImageWidth(host::Object& object, double width) {
  const auto projector = AsProjector(object);
  // The width has to be accepted before the optics settle and the object is marked.
  if (!projector || !SetScreenWidthInScene(*projector, width)) return false;
  SettleOptics(*projector);
  object.MarkChanged(host::change::kData);
  return true;
}

std::optional<host::Vector> ProjectorScreenPoint(const host::Object& object) {
  const auto projector = AsProjector(object);
  if (!projector) return std::nullopt;
  // Handle positions are in the object's space; its matrix takes them to the world.
  return object.Global() * HandlePoints(*projector).Of(placement_handle::kScreenPoint).position;
}

}  // namespace halvo
