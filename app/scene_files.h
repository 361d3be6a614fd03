#pragma once

#include "host/document.h"
#include "host/location.h"

// Whether the scene is kept in a file or shows what is in it.
bool IsReadByScene(host::Document& document, const host::Location& file);
