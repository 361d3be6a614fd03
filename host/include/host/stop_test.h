#pragma once

#include <atomic>

namespace host {

// Tells work on a thread of the host to give up. Long work takes a pointer to it, which may be null.
class StopTest {
 public:
  void RequestStop() { stop_ = true; }
  bool ShouldStop() const { return stop_; }

 private:
  std::atomic<bool> stop_ = false;
};

inline bool ShouldStop(const StopTest* test) {
  return test && test->ShouldStop();
}

}  // namespace host
