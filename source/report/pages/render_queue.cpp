#include "report/pages/render_queue.h"

#include <algorithm>
#include <cmath>

#include "rules/report/render_frames.h"

namespace halvo {
namespace {

constexpr double kPixelsPerPoint = 2;

template <typename Frame>
auto IsFrame(std::int32_t block, std::int32_t frame) {
  return [=](const Frame& other) { return other.block == block && other.frame == frame; };
}

int Pixels(double points) {
  return std::max(1, static_cast<int>(std::lround(points * kPixelsPerPoint)));
}

}  // namespace

void QueueBlockFrames(ReportRenderQueue& queue, const ReportBlock& block, const ReportScene& scene) {
  DropBlockFrames(queue, block.id);
  const std::vector<FrameRectangle> frames = LayoutRenderFrames(block, scene);
  for (std::size_t i = 0; i < frames.size(); ++i) {
    const auto frame = static_cast<std::int32_t>(i);
    queue.waiting.push_back({.block = block.id,
                             .frame = frame,
                             .source_key = FrameSourceKey(block, scene, frame),
                             .width = Pixels(frames[i].width),
                             .height = Pixels(frames[i].height),
                             .quality = block.quality,
                             .test_pattern = FrameShowsTestPattern(block, scene, frame),
                             .solo = FrameIsSolo(block, scene, frame)});
  }
}

void DropBlockFrames(ReportRenderQueue& queue, std::int32_t block) {
  std::erase_if(queue.waiting, [block](const QueuedFrame& frame) { return frame.block == block; });
  std::erase_if(queue.rendered, [block](const RenderedFrame& frame) { return frame.block == block; });
}

void ClearRenderQueue(ReportRenderQueue& queue) {
  queue = {};
}

int FrameRenderState(const ReportRenderQueue& queue, std::int32_t block, std::int32_t frame) {
  if (std::any_of(queue.waiting.begin(), queue.waiting.end(), IsFrame<QueuedFrame>(block, frame))) {
    return kQueued;
  }
  return RenderedFrameImage(queue, block, frame) ? kRendered : kNoPicture;
}

const host::Bitmap* RenderedFrameImage(const ReportRenderQueue& queue, std::int32_t block,
                                       std::int32_t frame) {
  const auto found =
      std::find_if(queue.rendered.begin(), queue.rendered.end(), IsFrame<RenderedFrame>(block, frame));
  return found == queue.rendered.end() ? nullptr : found->picture.get();
}

std::int32_t PendingFrameCount(const ReportRenderQueue& queue, std::int32_t block) {
  return static_cast<std::int32_t>(
      std::count_if(queue.waiting.begin(), queue.waiting.end(),
                    [block](const QueuedFrame& frame) { return frame.block == block; }));
}

FrameStateLookup StatesOf(const ReportRenderQueue& queue) {
  return [&queue](std::int32_t block, std::int32_t frame) { return FrameRenderState(queue, block, frame); };
}

PictureLookup PicturesOf(const ReportRenderQueue& queue) {
  return [&queue](std::int32_t block, std::int32_t frame) { return RenderedFrameImage(queue, block, frame); };
}

}  // namespace halvo
