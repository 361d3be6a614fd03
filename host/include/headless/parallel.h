#pragma once

#include <cstddef>
#include <functional>

namespace host {

// Calls `body` for every index below `count`, spread over the processors. While a thread waits for the rest
// it never picks up work of another loop, so a caller may hold a lock. False when the host refuses: then
// nothing has run, and the caller does the items itself. An exception ends the loop and is passed on.
bool ParallelFor(std::size_t count, const std::function<void(std::size_t)>& body,
                 std::size_t granularity = 16);

}  // namespace host
