// A new custom projector's values, and their way to and from a preset file.
#pragma once

#include "parity/toolkit/operations.h"
#include "rules/projector/projector_parameters.h"

namespace halvo::parity {

ProjectorParameters NewCustomProjector();

json CustomProjectorDefaults(const json& input);
json FieldsToCustomPreset(const json& input);
json CustomPresetToFields(const json& input);

}  // namespace halvo::parity
