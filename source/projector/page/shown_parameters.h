// Parameters that a projector shows otherwise than it stores them, or that don't take every value.
#pragma once

#include "host/container.h"
#include "projector/state/projector_state.h"

namespace halvo {

// True when the parameter is one of them.
bool GetShownParameter(const host::Container& projector, std::int32_t id, host::Value& value);
// The lens shift goes as far as the image circle allows, and the fields of a custom projector to their ends.
bool SetShownParameter(ModelCache& cache, host::Container& projector, std::int32_t id,
                       const host::Value& value);

// For a set of the calculation block or the throw-ratio scale; true when the parameter is one of them. Only
// the request in it is taken. The shown value is not stored: it follows with the projector's next update.
bool SetGadgetParameter(Projector projector, std::int32_t id, const host::Value& value);

}  // namespace halvo
