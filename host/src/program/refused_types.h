#pragma once

#include <cstdint>

namespace host {

// A test has the host refuse nodes of this type.
bool IsCreationRefused(int32_t type);

}  // namespace host
