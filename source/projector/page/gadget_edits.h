// What the gadgets of the attribute page ask of a projector.
#pragma once

#include "host/object.h"

namespace halvo {

struct ProjectorState;

// For a set of the calculation block or the throw-ratio scale; true when the parameter is one of them. Only
// the request in it is taken. The shown value is not stored: it follows with the projector's next update.
bool SetGadgetParameter(ProjectorState& state, host::Object& projector, std::int32_t id,
                        const host::Value& value);

}  // namespace halvo
