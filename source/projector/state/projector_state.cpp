#include "projector/state/projector_state.h"

#include "host/plugin.h"

namespace halvo {

ProjectorState* StateOf(const host::Object& object) {
  return object.PluginAs<ProjectorState>();
}

}  // namespace halvo
