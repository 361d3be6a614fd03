#pragma once

#include "host/location.h"

// Opens a scene, prints what the module says of its objects, and writes pictures of the viewport, of the
// light on its surfaces and of a render into the current folder. False, with the reason on the error output,
// when something of it fails.
bool ShowScene(const host::Location& scene);
