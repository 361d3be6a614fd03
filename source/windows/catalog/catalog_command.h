#pragma once

namespace halvo {

// The command "Projector Catalog": adds a model with its default lens to the scene.
bool RegisterProjectorCatalog();

}  // namespace halvo
