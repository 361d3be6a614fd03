#pragma once

#include <cstdint>

namespace halvo {

inline constexpr std::int32_t kProjectorManager = 1069967;

// The command "Projector Manager". It keeps one window.
bool RegisterProjectorManager();

}  // namespace halvo
