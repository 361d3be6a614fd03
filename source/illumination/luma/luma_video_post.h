#pragma once

namespace halvo {

// "Luma Map": recolours a finished render by the light that falls on what is seen. False when the host
// refuses it.
bool RegisterLumaMapVideoPost();

}  // namespace halvo
