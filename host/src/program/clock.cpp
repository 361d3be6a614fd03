/*
 * Gives the time in milliseconds and sleeps, by the session's own clock while there is a session
 * and by the steady clock otherwise.
 */
#include "host/clock.h"

#include <algorithm>
#include <chrono>
#include <thread>

#include "user/session.h"

namespace host {
namespace {

using Steady = std::chrono::steady_clock;
const Steady::time_point kStart = Steady::now();

}  // namespace

double Milliseconds() {
  SharedSession& shared = TheSession();
  std::lock_guard lock(shared.mutex);
  if (shared.session) return shared.session->now;
  return std::chrono::duration<double, std::milli>(Steady::now() - kStart).count();
}

std::uint32_t MillisecondTicks() {
  // Goes through 64 bits so that a large value wraps instead of overflowing the conversion:
  // 4294967297 ms gives 1.
  return static_cast<std::uint32_t>(static_cast<std::uint64_t>(Milliseconds()));
}

void Sleep(double milliseconds) {
  milliseconds = std::max(milliseconds, 0.0);
  SharedSession& shared = TheSession();
  {
    std::lock_guard lock(shared.mutex);
    if (shared.session) {
      shared.session->now += milliseconds;
      return;
    }
  }
  // The lock is released by now, so other threads can read the clock during the wait.
  std::this_thread::sleep_for(std::chrono::duration<double, std::milli>(milliseconds));
}

}  // namespace host
