#pragma once

#include <cstdint>

namespace halvo {

inline constexpr std::int32_t kProjectorSearch = 1069548;

// The command "Projector Search". Its window keeps pins, grouping and columns while the module lives.
bool RegisterProjectorSearch();

}  // namespace halvo
