// The name that a database projector gives itself.
#pragma once

#include "host/object.h"
#include "rules/model/auto_name.h"

namespace halvo {

// All parts are empty without a model or a catalogue, and for the object also when it is custom.
AutoNameParts AutoNamePartsOfNode(const host::Container& projector);
AutoNameParts AutoNamePartsOfObject(const host::Object& projector);

// Follows a change of the model or lens; a name that the user gave keeps its own words, and stays altogether
// when it was there before the first automatic one. Only when remembered: leaves projectors alone that never
// had an automatic name.
void ApplyAutoName(host::Object& projector, bool only_when_remembered);

}  // namespace halvo
