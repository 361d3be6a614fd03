/*
 * Polls the pointer with a timer that is started again for as long as the button is down.
 */
#include "shell/mouse_release.h"

#include <utility>

#include "host/input.h"

namespace halvo {

void OnMouseRelease(host::Timer& waiting, double pause_s, std::function<void()> job) {
  if (waiting) return;
  waiting = host::StartTimer(pause_s, pause_s / 10, [&waiting, pause_s, job = std::move(job)] {
    waiting = nullptr;
    const auto pointer = host::ReadPointer();
    // A pointer that can't be read counts as released, so the job still runs.
    if (pointer && pointer->pressed) return OnMouseRelease(waiting, pause_s, job);
    job();
  });
}

}  // namespace halvo
