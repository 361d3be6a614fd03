// "Projector Builder": shapes the casing and the lens of a custom projector, and saves them as presets.
#pragma once

#include <optional>
#include <string>

#include "host/object.h"

namespace halvo {

bool RegisterProjectorBuilder();

// The name of the material that its casing wears; nothing for any other object.
std::optional<std::string> SpecFromProjectorBuilder(const host::Object& object);

}  // namespace halvo
