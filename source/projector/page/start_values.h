#pragma once

#include "host/container.h"

namespace halvo {

// The parameters of a new projector. A few switches keep the value that they have.
void WriteStartValues(host::Container& projector);

}  // namespace halvo
