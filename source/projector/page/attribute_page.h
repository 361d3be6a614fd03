// The attribute page of a projector: what of it is shown, what can be edited, and the choices.
#pragma once

#include "host/description.h"
#include "projector/state/model_cache.h"

namespace halvo {

void AdjustAttributePage(ModelCache& cache, const host::Container& projector, host::Description& page);

bool IsProjectorParameterEnabled(const host::Container& projector, std::int32_t id);

}  // namespace halvo
