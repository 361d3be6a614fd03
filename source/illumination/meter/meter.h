// Light measured by hand: a probe that stays in the scene, and a tool that shows the light under the mouse.
#pragma once

namespace halvo {

// False when the host refuses it.
bool RegisterSonde();
bool RegisterLuxMeter();

}  // namespace halvo
