// How a projector and its configuration panel work together. The panel lies above the projector, and says
// here how it is opened.
#pragma once

#include "host/object.h"
#include "projector/state/projector_state.h"

namespace halvo {

// Sent by the panel once it has written a projector's parameters. The container has param::kProjectorId and
// param::kFrameChoice from before.
inline constexpr std::int32_t kConfigurationApplied = 1069549;

// None: the active projector.
using PanelOpener = bool (*)(host::Object* projector);
void SetConfigurationPanel(PanelOpener open);
// False without a panel.
bool OpenConfigurationPanel(host::Object* projector);

void OnConfigurationApplied(Projector projector, const host::Container* before);

// The user double-clicked the projector.
void OnEditAsked(Projector projector);

}  // namespace halvo
