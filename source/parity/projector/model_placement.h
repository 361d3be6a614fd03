// How the body and the lens of a database model stand to each other. Results are in metres.
#pragma once

#include "parity/toolkit/operations.h"

namespace halvo::parity {

json ResolveDbCasing(const json& input);
json ResolveDbModelPlacement(const json& input);

}  // namespace halvo::parity
