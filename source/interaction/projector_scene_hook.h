// "Projector Interaction": every document has one. It keeps a document's projectors consistent with each
// other and with the preferences, draws over the view and takes what the mouse does there.
#pragma once

#include "scene/projector_registry.h"

namespace halvo {

bool RegisterProjectorSceneHook();

class ProjectorSceneHook final : public ProjectorRegistryHook {
 public:
  void AddToExecution(host::Node& hook, host::ExecutionList& list) override;
  void Execute(host::Node& hook, host::Document& document, const host::StopTest* stop, int priority,
               int flags) override;
};

}  // namespace halvo
