#pragma once

namespace halvo {

// The command "Projector Configuration"; from then on projectors can open the panel too.
bool RegisterProjectorConfigCommand();

}  // namespace halvo
