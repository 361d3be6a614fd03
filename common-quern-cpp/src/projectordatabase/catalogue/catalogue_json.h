// A catalogue given as one JSON document, for calculations that bring their own.
#pragma once

#include <string>
#include <string_view>

#include "projectordatabase/catalogue/catalogue.h"

namespace quern {

// Replaces what the catalogue holds, its path included: an imported catalogue has no models or textures.
// False, with an empty catalogue of status 1, when the text isn't a JSON object.
bool ImportCatalogueJson(ProjectorDatabase& catalogue, std::string_view text, std::string* message = nullptr);

}  // namespace quern
