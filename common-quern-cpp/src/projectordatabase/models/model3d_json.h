// The JSON text of a 3-D model, as the database keeps it.
#pragma once

#include <memory>
#include <string_view>

#include "projectordatabase/models/model3d.h"

namespace quern {

// Null when nothing in the text is usable. Faulty parts of a mesh are left out, they don't spoil the rest.
std::unique_ptr<ParsedModel3D> ParseModel3DText(std::string_view text);

}  // namespace quern
