// The module's commands in the host's menus.
#pragma once

#include <cstdint>

namespace halvo {

inline constexpr std::int32_t kProjectorCatalog = 1068745;
inline constexpr std::int32_t kProjectorSearch = 1069548;
inline constexpr std::int32_t kProjectorManager = 1069967;

// "Projector Catalog": adds a model with its default lens to the scene.
bool RegisterProjectorCatalog();

// "Projector Search". Its window keeps pins, grouping and columns while the module lives.
bool RegisterProjectorSearch();

// "Projector Configuration"; from then on projectors can open the panel too.
bool RegisterProjectorConfigCommand();

// "Projector Manager". It keeps one window.
bool RegisterProjectorManager();

// "Force Database Update": fetches the server's projector database in the background, then tells the user
// what came of it.
bool RegisterForceDatabaseUpdateCommand();

// "Set Up Viewport And Render": shadows, lights and anti-aliasing such that every projector's beam shows as
// it is.
bool RegisterViewportSetupCommand();

}  // namespace halvo
