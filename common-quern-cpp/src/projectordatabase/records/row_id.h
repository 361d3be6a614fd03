#pragma once

#include <cstdint>

namespace quern {

// Names a row of a table; 0 is none.
using RowId = std::int32_t;

}  // namespace quern
