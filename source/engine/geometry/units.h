// Between the metres of the engine, the catalogue and the files, and the scene's centimetres.
#pragma once

namespace halvo {

// In a metre. To divide by it isn't the same as to multiply by 0.01: the last digit can differ, so every
// calculation keeps the way that it has.
constexpr double kCentimetres = 100;

}  // namespace halvo
