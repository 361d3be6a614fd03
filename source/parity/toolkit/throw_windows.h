// Throw windows and optics modes as the cases write them.
#pragma once

#include <vector>

#include "engine/lens/lens_throw_windows.h"
#include "parity/toolkit/operations.h"

namespace halvo::parity {

// "SW", "L", "Pixel" or "Lux"; throws for anything else.
OpticsMode ParseOpticsMode(const json& name);

json LensThrowWindowToJson(const LensThrowWindow& window);
json LensThrowWindowsToJson(const std::vector<LensThrowWindow>& windows);

// Keys that are absent leave their field at 0.
LensThrowWindow LensThrowWindowFromJson(const json& window);
std::vector<LensThrowWindow> LensThrowWindowsFromJson(const json& windows);

}  // namespace halvo::parity
