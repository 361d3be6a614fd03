#pragma once

#include <cstdint>

namespace halvo {

inline constexpr std::int32_t kProjectorCatalog = 1068745;

// The command "Projector Catalog": adds a model with its default lens to the scene.
bool RegisterProjectorCatalog();

}  // namespace halvo
