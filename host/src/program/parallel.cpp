/*
 * Runs body once for each index below count on TBB's threads and returns when they are done, or
 * returns false at once while parallel loops are refused.
 */
#include "headless/parallel.h"

#include <tbb/blocked_range.h>
#include <tbb/parallel_for.h>
#include <tbb/task_arena.h>

#include "headless/refusals.h"

namespace host {

bool ParallelFor(std::size_t count, const std::function<void(std::size_t)>& body, std::size_t granularity) {
  if (IsRefused(Resource::kParallelLoop)) return false;
  // Without isolation, a thread waiting here could pick up unrelated TBB tasks in the middle of
  // its caller's work.
  tbb::this_task_arena::isolate([&] {
    tbb::parallel_for(tbb::blocked_range<std::size_t>(0, count, granularity), [&](const auto& range) {
      for (std::size_t i = range.begin(); i != range.end(); ++i) body(i);
    });
  });
  return true;
}

}  // namespace host
