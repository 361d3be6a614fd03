// A custom projector's values between its parameters (centimetres) and its records (metres).
#pragma once

#include "rules/model/custom_preset.h"
#include "rules/projector/custom_projector_fields.h"
#include "rules/projector/projector_parameters.h"

namespace halvo {

// Leaves the frame's choice alone. Rounding to a millionth of a centimetre makes 0.8 m exactly 80 cm.
void WriteCustomPresetParams(ProjectorParameters& p, const CustomProjectorFields& fields, bool round);

void ApplyCustomPreset(ProjectorParameters& p, const CustomProjectorPreset& preset);
CustomProjectorPreset CustomPresetOf(const ProjectorParameters& p, std::string_view name);

// Width, height and depth in centimetres; usual ones in the place of those that aren't above 0.
Vector3D CustomBodySize(const ProjectorParameters& p);

}  // namespace halvo
