// Custom projectors to and from files that the user chooses. The user is told of every failure, which leaves
// the projector, or the file that was there before, as it was.
//
// The environment variable LV_PRESET_FILE names the file without a question.
#pragma once

#include "host/object.h"
#include "projector/state/projector_state.h"

namespace halvo {

void SaveCustomPreset(const host::Object& projector);
void LoadCustomPreset(ProjectorState& state, host::Object& projector);

}  // namespace halvo
