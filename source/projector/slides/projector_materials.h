// The materials that a projector needs in its document beside its slide. The build of the rig finds them
// there: it may run where none can be made.
//
// Everything here is for the main thread, and does nothing on others.
#pragma once

#include "host/document.h"
#include "projector/state/projector_state.h"

namespace halvo {

// Makes what is missing. True when that added a material: the rig has to be built again.
bool RefreshProjectorMaterials(Projector projector, host::Document& document);

// Slide and materials. Nothing for an object that is no projector.
void UpdateProjectorNode(host::Object& projector);

// A custom casing gets its drawn material when the user has paused in editing it.
void ScheduleViewUpdate(Projector projector);

// Removes the module's materials that nothing needs any more: neither a projector nor a texture tag. Slides
// are not among them. False when a tag still holds one of them, so that it's worth another try.
bool PurgeUnusedModuleMaterials(host::Document* document);

}  // namespace halvo
