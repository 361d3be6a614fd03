#include "host/main_loop.h"
#include "headless/program.h"

#include <algorithm>
#include <deque>
#include <mutex>
#include <thread>
#include <utility>
#include <vector>

#include "headless/refusals.h"
#include "host/border.h"
#include "host/clock.h"
#include "main_loop_state.h"

namespace host {
namespace {

struct PendingTimer {
  double due;
  std::function<void()> callback;
};

struct MainLoop {
  std::mutex mutex;
  std::deque<std::function<void()>> jobs;
  std::vector<std::weak_ptr<PendingTimer>> timers;
};

const std::thread::id kMainThread = std::this_thread::get_id();

// Never destroyed: threads of the module may still post while the program ends.
MainLoop& TheLoop() {
  static auto& loop = *new MainLoop;
  return loop;
}

// The living timer that falls due first; drops those whose holders are gone. Needs the mutex.
std::shared_ptr<PendingTimer> FirstTimer(MainLoop& loop) {
  std::shared_ptr<PendingTimer> first;
  std::erase_if(loop.timers, [&](const std::weak_ptr<PendingTimer>& weak) {
    const auto timer = weak.lock();
    if (timer && (!first || timer->due < first->due)) first = timer;
    return !timer;
  });
  return first;
}

// Takes the timer that has been due longest out of the list.
std::shared_ptr<PendingTimer> TakeDueTimer(double now) {
  MainLoop& loop = TheLoop();
  std::lock_guard lock(loop.mutex);
  auto timer = FirstTimer(loop);
  if (!timer || timer->due > now) return nullptr;
  std::erase_if(loop.timers, [&](const auto& weak) { return weak.lock() == timer; });
  return timer;
}

size_t JobCount() {
  std::lock_guard lock(TheLoop().mutex);
  return TheLoop().jobs.size();
}

// Nothing when there is none.
std::function<void()> TakeJob() {
  MainLoop& loop = TheLoop();
  std::lock_guard lock(loop.mutex);
  if (loop.jobs.empty()) return nullptr;
  auto job = std::move(loop.jobs.front());
  loop.jobs.pop_front();
  return job;
}

bool IsIdle() {
  MainLoop& loop = TheLoop();
  std::lock_guard lock(loop.mutex);
  return loop.jobs.empty() && !FirstTimer(loop);
}

}  // namespace

bool IsMainThread() {
  return std::this_thread::get_id() == kMainThread;
}

bool PostJob(std::function<void()> job) {
  if (IsRefused(Resource::kJob)) return false;
  MainLoop& loop = TheLoop();
  std::lock_guard lock(loop.mutex);
  loop.jobs.push_back(std::move(job));
  return true;
}

Timer StartTimer(double delay_s, double, std::function<void()> callback) {
  if (IsRefused(Resource::kJob)) return nullptr;
  // A timer without delay that replaces itself would keep a script's clock where it is for ever.
  constexpr double kShortestMs = 1;
  const double due = Milliseconds() + std::max(delay_s * 1000, kShortestMs);
  auto timer = std::make_shared<PendingTimer>(PendingTimer{due, std::move(callback)});
  MainLoop& loop = TheLoop();
  std::lock_guard lock(loop.mutex);
  loop.timers.push_back(timer);
  return timer;
}

std::optional<double> NextTimerDue() {
  MainLoop& loop = TheLoop();
  std::lock_guard lock(loop.mutex);
  const auto timer = FirstTimer(loop);
  return timer ? std::optional(timer->due) : std::nullopt;
}

void RunPending() {
  // One by one: a job that runs the loop itself, as a modal window does, finds those behind it there.
  for (size_t left = JobCount(); left > 0; --left) {
    const Operation operation;
    if (const auto job = TakeJob()) CallModule(0, "job", job);
  }

  // The timer is held here while it calls back, so that the callback may drop its holder.
  const double now = Milliseconds();
  while (const auto timer = TakeDueTimer(now)) {
    const Operation operation;
    CallModule(0, "timer", timer->callback);
  }
}

void RunUntilIdle() {
  constexpr double kLongestWaitMs = 5;  // other threads may post meanwhile
  while (true) {
    RunPending();
    if (IsIdle()) return;
    const auto due = NextTimerDue();
    if (due) Sleep(std::clamp(*due - Milliseconds(), 0.0, kLongestWaitMs));
  }
}

}  // namespace host
