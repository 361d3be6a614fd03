#pragma once

namespace halvo {

// "Set Up Viewport And Render": shadows, lights and anti-aliasing such that every projector's beam shows as
// it is.
bool RegisterViewportSetupCommand();

}  // namespace halvo
