/*
 * Works through the queue of waiting frames with a few renders at a time. Each call of Advance
 * collects the finished ones and then starts at most one more. Scene copies from finished renders
 * are handed to later ones, until the scene changes or the queue runs empty.
 */
#include "report/pages/frame_maker.h"

#include <algorithm>
#include <utility>

namespace halvo {
namespace {

constexpr double kTimeout = 120;  // seconds
// While one paints on all cores, the others prepare.
constexpr std::size_t kMostAtOnce = 4;

}  // namespace

// Taking comes first, as it frees places for the next start. True means that a frame has left the
// waiting list, done or failed; a successful start alone gives false.
bool FrameMaker::Advance(const host::Document& scene, ReportRenderQueue& queue) {
  const bool has_taken = TakeFinished(queue);
  const bool has_failed = StartNext(scene, queue);
  if (queue.waiting.empty()) copies_.clear();
  return has_taken || has_failed;
}

// Running renders go on, but their copies show the old scene and must not be used again.
void FrameMaker::SceneChanged() {
  copies_.clear();
  for (Running& running : running_) running.is_outdated = true;
}

// A null picture is queued as rendered too, so a failed frame isn't tried again. The iterator is
// invalid afterwards.
void FrameMaker::Store(ReportRenderQueue& queue, std::vector<QueuedFrame>::iterator frame,
                       std::unique_ptr<host::Bitmap> picture, const std::string& error) {
  if (!picture) errors_.push_back(error);
  queue.rendered.push_back({std::move(*frame), std::move(picture)});
  queue.waiting.erase(frame);
}

// A frame keeps waiting while it is rendered. When it no longer does, nobody wants it any more.
bool FrameMaker::TakeFinished(ReportRenderQueue& queue) {
  bool has_changed = false;
  std::erase_if(running_, [&](Running& running) {
    const auto frame = std::find_if(queue.waiting.begin(), queue.waiting.end(),
                                    [&](const QueuedFrame& each) { return each.order == running.order; });
    if (frame == queue.waiting.end()) return true;
    // A render past the time limit is finished as well, so it can't hold its place for good.
    if (!running.render->IsFinished() && running.render->Seconds() < kTimeout) return false;
    std::string error;
    auto picture = running.render->Finish(kTimeout, error);
    if (picture && !running.is_outdated) copies_.push_back(running.render->TakeCopy());
    Store(queue, frame, std::move(picture), error);
    return has_changed = true;
  });
  return has_changed;
}

bool FrameMaker::StartNext(const host::Document& scene, ReportRenderQueue& queue) {
  if (running_.size() >= kMostAtOnce) return false;
  // Running frames are still in the waiting list and have to be skipped by their order number.
  const auto next =
      std::find_if(queue.waiting.begin(), queue.waiting.end(), [this](const QueuedFrame& frame) {
        return std::none_of(running_.begin(), running_.end(),
                            [&](const Running& running) { return running.order == frame.order; });
      });
  if (next == queue.waiting.end()) return false;
  std::unique_ptr<host::Document> copy;
  if (!copies_.empty()) {
    copy = std::move(copies_.back());
    copies_.pop_back();
  }
  std::string error;
  if (auto render = FrameRender::Start(scene, RequestOf(*next), error, std::move(copy))) {
    running_.push_back({next->order, std::move(render)});
    return false;
  }
  Store(queue, next, nullptr, error);
  return true;
}

}  // namespace halvo
