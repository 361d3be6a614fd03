// A projector's part in each evaluation of its document: what depends on the rest of the scene follows
// without an edit.
#pragma once

#include "host/document.h"
#include "host/plugin.h"
#include "projector/state/projector_state.h"

namespace halvo {

void AddProjectorToExecution(host::Object& projector, host::ExecutionList& list);
void ExecuteProjector(Projector projector, host::Document& document, int priority);

}  // namespace halvo
