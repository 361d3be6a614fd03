// What a change of the preferences does to the projectors of an open document. Nothing happens without a
// document, or on another thread than the main one.
#pragma once

#include "host/document.h"

namespace halvo {

// The preferred luminance, on every material that the module made.
void ApplyPrefsToModuleMaterials(host::Document* document);

// Every projector builds again, with the current preferences.
void RefreshAllProjectorsCache(host::Document* document);

}  // namespace halvo
