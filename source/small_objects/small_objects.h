// The generators that a projector's rig is made of. A user can also place them by hand.
#pragma once

namespace halvo {

// False when the host refuses it.
bool RegisterOpenBox();
bool RegisterLensGenerator();
bool RegisterFrameObject();

}  // namespace halvo
