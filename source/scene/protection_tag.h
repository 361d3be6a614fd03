// The tag by which the host keeps an object from being moved by hand.
#pragma once

#include "host/object.h"

namespace halvo {

// A projector may be moved and turned, but not scaled.
void EnsureTagSwitchesOfObject(host::Object& projector);

// Lets the object be turned again. Looks at the first tag only.
void ResetTagSwitch(host::Object& object);

}  // namespace halvo
