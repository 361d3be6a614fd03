// What a "Projector Builder" in the scene describes.
#pragma once

#include <optional>
#include <string>

#include "engine/stack/projector_spec.h"
#include "host/object.h"

namespace halvo {

constexpr std::int32_t kProjectorBuilderType = 1070176;

// Its body and its lens, with usable sizes.
CasingPresetCm ReadBuilderFields(const host::Container& data);

// The name of the material that its casing wears; nothing for any other object.
std::optional<std::string> SpecFromProjectorBuilder(const host::Object& object);

}  // namespace halvo
