// Test cards: rendered, sampled, and measured.
#pragma once

#include "parity/toolkit/operations.h"

namespace halvo::parity {

json RenderTestCard(const json& input);
json CardParams(const json& input);
json CardSamples(const json& input);
json CardBakeSize(const json& input);

}  // namespace halvo::parity
