#pragma once

#include <functional>

#include "host/main_loop.h"

namespace halvo {

// Does the job once the mouse button is up, at the earliest after the pause between two looks. The timer
// tells that it still waits: until then, other jobs for the same timer are dropped.
void OnMouseRelease(host::Timer& waiting, double pause_s, std::function<void()> job);

}  // namespace halvo
