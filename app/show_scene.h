#pragma once

#include <string>

#include "host/location.h"

// What is written for a scene lies in the current folder and begins with the scene's name.
std::string ReportFileOf(const host::Location& scene);

// Opens a scene, prints what the module says of its objects, and writes pictures of the viewport, of the
// light on its surfaces and of a render into the current folder. False, with the reason on the error output,
// when something of it fails.
// Writes nothing when that would replace a file that the scene reads.
bool ShowScene(const host::Location& scene);
