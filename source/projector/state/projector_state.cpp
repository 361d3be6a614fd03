/*
 * Finds the remembered state behind a scene object and pairs the two, and tells real movement from
 * rounding.
 */
#include "projector/state/projector_state.h"

#include "host/plugin.h"

namespace halvo {

ProjectorState* StateOf(const host::Object& object) {
  return object.PluginAs<ProjectorState>();
}

std::optional<Projector> AsProjector(host::Object& object) {
  ProjectorState* state = StateOf(object);
  return state ? std::optional<Projector>({*state, object}) : std::nullopt;
}

std::optional<ConstProjector> AsProjector(const host::Object& object) {
  ProjectorState* state = StateOf(object);
  return state ? std::optional<ConstProjector>({*state, object}) : std::nullopt;
}

bool HasMoved(const host::Matrix& before, const host::Matrix& now) {
  // The lengths are squared: a place counts as moved beyond 0.0001 units, an axis beyond 0.00001.
  return (now.off - before.off).SquaredLength() > 1e-8 || (now.v1 - before.v1).SquaredLength() > 1e-10 ||
         (now.v3 - before.v3).SquaredLength() > 1e-10;
}

}  // namespace halvo
