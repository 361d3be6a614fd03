// The generators that a projector's rig is made of. A user can also place them by hand.
#pragma once

namespace halvo {

// False when the host refuses it.
bool RegisterOpenBox();
bool RegisterLensGenerator();
bool RegisterFrameObject();

// "Projector Builder": shapes the casing and the lens of a custom projector, and saves them as presets.
bool RegisterProjectorBuilder();

}  // namespace halvo
