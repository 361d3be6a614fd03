// The buttons on a projector's page.
#pragma once

#include "projector/state/projector_state.h"

namespace halvo {

// False for a button that isn't known here.
bool PressProjectorButton(Projector projector, std::int32_t button);

}  // namespace halvo
