// The attribute page of a projector: what of it is shown, what can be edited, and the choices.
#pragma once

#include "host/description.h"
#include "host/object.h"
#include "projector/state/model_cache.h"

namespace halvo {

void AdjustAttributePage(ModelCache& cache, const host::Object& projector, host::Description& page);

bool IsProjectorParameterEnabled(const host::Container& projector, std::int32_t id);

}  // namespace halvo
