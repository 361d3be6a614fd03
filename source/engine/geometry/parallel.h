// A loop on all cores.
#pragma once

#include <tbb/blocked_range.h>
#include <tbb/parallel_for.h>
#include <tbb/task_arena.h>

#include <cstddef>

namespace halvo {

// Calls body(begin, end) for stretches that together cover 0 to count; a stretch no longer than the grain
// stays whole. The waiting thread takes no other work meanwhile: its caller may hold a lock that such work
// needs.
template <class Body>
void ForStretches(std::size_t count, std::size_t grain, const Body& body) {
  tbb::this_task_arena::isolate([&] {
    tbb::parallel_for(tbb::blocked_range<std::size_t>(0, count, grain),
                      [&](const auto& range) { body(range.begin(), range.end()); });
  });
}

}  // namespace halvo
