#pragma once

#include <functional>

#include "host/main_loop.h"

namespace host {

// Calls back again and again while it lives. The callback may end it.
class Ticker {
 public:
  // In milliseconds, asked before each wait; 0 ends it.
  void Start(std::function<int()> period, std::function<void()> tick) {
    const int wait_ms = period();
    if (wait_ms <= 0) return Stop();
    timer_ = StartTimer(wait_ms / 1000.0, 0, [this, period, tick] {
      const std::function<void()> call = tick;  // Start replaces what holds this one
      Start(period, tick);
      call();
    });
  }
  void Stop() { timer_ = nullptr; }

 private:
  Timer timer_;
};

}  // namespace host
