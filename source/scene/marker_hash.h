#pragma once

#include <cstdint>

#include "host/node.h"

namespace halvo {

// Names a node across saving and loading. 0 without a node.
std::uint64_t ObjectMarkerHash(const host::Node* node);

}  // namespace halvo
