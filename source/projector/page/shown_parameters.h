// Parameters that a projector shows otherwise than it stores them.
#pragma once

#include "host/container.h"
#include "projector/state/model_cache.h"

namespace halvo {

// True when the parameter is one of them.
bool GetShownParameter(const host::Container& projector, std::int32_t id, host::Value& value);
// The lens shift goes as far as the image circle allows.
bool SetShownParameter(ModelCache& cache, host::Container& projector, std::int32_t id,
                       const host::Value& value);

}  // namespace halvo
