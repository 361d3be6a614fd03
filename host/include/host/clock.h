#pragma once

#include <cstdint>

namespace host {

// Time since the host started. While a Script lives it moves only when told.
double Milliseconds();

// The same in a counter that wraps around: compare by subtraction.
std::uint32_t MillisecondTicks();

// Lets time pass. Under a Script it only moves the clock.
void Sleep(double milliseconds);

}  // namespace host
