// Colours, and their way between sRGB and linear light.
#pragma once

#include <array>
#include <cstdint>

namespace halvo {

using Colour = std::array<double, 3>;  // red, green and blue, 0 to 1

// By the formula itself.
double SRGBToLinearExact(double value);

// The nearest of 1024 stored results, for everything that is done for each pixel.
double SRGBToLinear(double value);

// The sRGB byte of a linear value, from 4096 stored ones.
std::uint8_t LinearToSRGBByte(double value);

}  // namespace halvo
