#pragma once

#include <functional>
#include <memory>

namespace host {

// The main thread is the one that loaded the host.
bool IsMainThread();

// Queues a job for the main thread. False when the host refuses it; the job is then dropped.
bool PostJob(std::function<void()> job);

// Holds a one-shot timer; dropping the last holder cancels it. A timer's own callback may replace or drop
// its holder.
using Timer = std::shared_ptr<void>;

// Calls back on the main thread after the delay, up to `tolerance_s` late. Null when refused.
Timer StartTimer(double delay_s, double tolerance_s, std::function<void()> callback);

}  // namespace host
