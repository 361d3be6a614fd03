// The body and lens of a resolved projector, from their catalogue models.
#pragma once

#include "engine/stack/projector_spec.h"

namespace halvo {

// Fills the geometry fields of the record. Either model may be missing.
void FillSpecGeometry(ProjectorSpec& spec, const quern::ParsedModel3D* body,
                      const quern::ParsedModel3D* lens);

}  // namespace halvo
