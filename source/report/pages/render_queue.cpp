/*
 * Works out which frames a report needs, queues them and finds the pictures that exist for them.
 * FramesOf lays out the blocks and fixes what a frame shows; the queueing functions compare that
 * with the two lists, waiting and rendered, and Ask numbers what they add. Frames are looked up by
 * block and position, but FollowScene matches them by content, so pictures can move within their
 * block when the scene changes.
 */
#include "report/pages/render_queue.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <optional>
#include <tuple>
#include <utility>

#include "rules/report/render_frames.h"

namespace halvo {
namespace {

constexpr double kPixelsPerPoint = 3;

const QueuedFrame& FrameOf(const QueuedFrame& waiting) {
  return waiting;
}
// With both overloads, Find can search the waiting and the rendered list alike.
const QueuedFrame& FrameOf(const RenderedFrame& rendered) {
  return rendered.shown;
}

template <typename Frames>
auto Find(Frames& frames, std::int32_t block, std::int32_t frame) {
  return std::find_if(frames.begin(), frames.end(), [&](const auto& each) {
    return FrameOf(each).block == block && FrameOf(each).frame == frame;
  });
}

// At 3 pixels a point, 100 points give 300 pixels. A side of 0.1 points would round to 0, so it
// becomes 1.
int Pixels(double points) {
  return std::max(1, static_cast<int>(std::lround(points * kPixelsPerPoint)));
}

std::vector<QueuedFrame> FramesOf(const ReportBlock& block, const ReportScene& scene) {
  const std::vector<FrameRectangle> places = LayoutRenderFrames(block, scene);
  std::vector<QueuedFrame> frames;
  for (std::size_t i = 0; i < places.size(); ++i) {
    const auto frame = static_cast<std::int32_t>(i);
    frames.push_back({.block = block.id,
                      .frame = frame,
                      .source_key = FrameSourceKey(block, scene, frame),
                      .width = Pixels(places[i].width),
                      .height = Pixels(places[i].height),
                      .quality = block.quality,
                      .test_pattern = FrameShowsTestPattern(block, scene, frame),
                      .solo = FrameIsSolo(block, scene, frame)});
  }
  return frames;
}

std::vector<QueuedFrame> FramesOf(const ReportDocument& report, const ReportScene& scene) {
  std::vector<QueuedFrame> frames;
  for (const ReportSection& section : report.sections) {
    for (const ReportBlock& block : section.blocks)
      std::ranges::move(FramesOf(block, scene), std::back_inserter(frames));
  }
  return frames;
}

// Whether one picture does for both, wherever in their block they stand.
bool ShowSame(const QueuedFrame& a, const QueuedFrame& b) {
  const auto content = [](const QueuedFrame& frame) {
    // Position and order are left out: they can change while the picture stays right.
    return std::tie(frame.block, frame.source_key, frame.width, frame.height, frame.quality,
                    frame.test_pattern, frame.solo);
  };
  return content(a) == content(b);
}

void Ask(ReportRenderQueue& queue, QueuedFrame frame) {
  // The counter only goes up, so a frame that is asked for twice has a new number the second time.
  frame.order = queue.next_order++;
  queue.waiting.push_back(std::move(frame));
}

}  // namespace

void QueueBlockFrames(ReportRenderQueue& queue, const ReportBlock& block, const ReportScene& scene) {
  // Without this a frame could stand in both lists, or twice in one.
  DropBlockFrames(queue, block.id);
  for (QueuedFrame& frame : FramesOf(block, scene)) Ask(queue, std::move(frame));
}

void QueueMissingFrames(ReportRenderQueue& queue, const ReportDocument& report, const ReportScene& scene) {
  for (QueuedFrame& frame : FramesOf(report, scene)) {
    if (Find(queue.waiting, frame.block, frame.frame) != queue.waiting.end()) continue;
    // This also finds failed frames, which stand here with a null picture, so they aren't tried
    // again.
    if (Find(queue.rendered, frame.block, frame.frame) != queue.rendered.end()) continue;
    if (!FindCamera(scene, frame.source_key)) continue;
    Ask(queue, std::move(frame));
  }
}

void FollowScene(ReportRenderQueue& queue, const ReportDocument& report, const ReportScene& before,
                 const ReportScene& now) {
  // A camera missing on either side counts as changed, since there is nothing to compare.
  const auto looks_same = [&](const QueuedFrame& frame) {
    const ReportCameraChoice* const old = FindCamera(before, frame.source_key);
    const ReportCameraChoice* const present = FindCamera(now, frame.source_key);
    return old && present && old->look == present->look;
  };
  std::vector<QueuedFrame> wanted = FramesOf(report, now);
  // Hands out a wanted frame with the same content and erases it, so that no two entries get the
  // same place. When cameras A and B of frames 0 and 1 change places, A's picture takes frame 1
  // and B's takes frame 0. The old order goes along, as the request is still the same one.
  const auto take = [&](const QueuedFrame& frame) {
    const auto found = std::find_if(wanted.begin(), wanted.end(),
                                    [&](const QueuedFrame& each) { return ShowSame(each, frame); });
    std::optional<QueuedFrame> taken;
    if (found == wanted.end()) return taken;
    taken = std::move(*found);
    taken->order = frame.order;
    wanted.erase(found);
    return taken;
  };

  // Pictures choose before waiting frames, so a place that has its picture isn't queued again.
  // What is left in wanted at the end isn't queued here; QueueMissingFrames does that.
  for (RenderedFrame& rendered : std::exchange(queue.rendered, {})) {
    if (!looks_same(rendered.shown)) continue;
    if (auto frame = take(rendered.shown))
      queue.rendered.push_back({std::move(*frame), std::move(rendered.picture)});
  }
  for (const QueuedFrame& waiting : std::exchange(queue.waiting, {})) {
    auto frame = take(waiting);
    if (!frame) continue;
    // The place in the list stays, but the new number tells this request from one made for the old
    // look.
    if (!looks_same(*frame)) frame->order = queue.next_order++;
    queue.waiting.push_back(std::move(*frame));
  }
}

void DropBlockFrames(ReportRenderQueue& queue, std::int32_t block) {
  std::erase_if(queue.waiting, [block](const QueuedFrame& frame) { return frame.block == block; });
  std::erase_if(queue.rendered, [block](const RenderedFrame& frame) { return frame.shown.block == block; });
}

void ClearRenderQueue(ReportRenderQueue& queue) {
  // next_order runs on, so that no later frame gets a number that was already used.
  queue.waiting.clear();
  queue.rendered.clear();
}

int FrameRenderState(const ReportRenderQueue& queue, std::int32_t block, std::int32_t frame) {
  // Waiting counts first. A failed frame has an entry but no picture, and so ends up as
  // kNoPicture, like one never asked for.
  if (Find(queue.waiting, block, frame) != queue.waiting.end()) return kQueued;
  return RenderedFrameImage(queue, block, frame) ? kRendered : kNoPicture;
}

const RenderedFrame* FindRenderedFrame(const ReportRenderQueue& queue, std::int32_t block,
                                       std::int32_t frame) {
  const auto found = Find(queue.rendered, block, frame);
  return found == queue.rendered.end() ? nullptr : &*found;
}

const host::Bitmap* RenderedFrameImage(const ReportRenderQueue& queue, std::int32_t block,
                                       std::int32_t frame) {
  const RenderedFrame* const rendered = FindRenderedFrame(queue, block, frame);
  return rendered ? rendered->picture.get() : nullptr;
}

std::int32_t PendingFrameCount(const ReportRenderQueue& queue, std::int32_t block) {
  return static_cast<std::int32_t>(
      std::count_if(queue.waiting.begin(), queue.waiting.end(),
                    [block](const QueuedFrame& frame) { return frame.block == block; }));
}

std::string RemarksOnExport(const ReportRenderQueue& queue, const ReportDocument& report,
                            const ReportScene& scene, const ReportPages& pages) {
  std::string remarks;
  // The frames are laid out afresh, so those that were never queued count too.
  const auto missing = std::ranges::count_if(FramesOf(report, scene), [&](const QueuedFrame& frame) {
    return !RenderedFrameImage(queue, frame.block, frame.frame);
  });
  if (missing > 0) {
    remarks = "Frames without a picture: " + std::to_string(missing) +
              ". Their cameras are gone or could not render.";
  }
  constexpr std::size_t kMostNamed = 6;
  std::vector<std::string> texts = TextsWithMissingLetters(pages);
  if (texts.empty()) return remarks;
  // With 9 texts, more is 3 and the loop below stops after 6; with up to 6 texts it is 0 and all
  // are named.
  const std::size_t more = texts.size() - std::min(texts.size(), kMostNamed);
  if (!remarks.empty()) remarks += "\n\n";
  remarks += "The PDF prints \"?\" for letters that its fonts lack, in:";
  for (std::size_t i = 0; i + more < texts.size(); ++i) remarks += "\n" + texts[i];
  return more > 0 ? remarks + "\nand " + std::to_string(more) + " more" : remarks;
}

FrameStateLookup StatesOf(const ReportRenderQueue& queue) {
  // Holds a reference to the queue, so the lookup answers with the state at the time it is called.
  return [&queue](std::int32_t block, std::int32_t frame) { return FrameRenderState(queue, block, frame); };
}

PictureLookup PicturesOf(const ReportRenderQueue& queue) {
  return [&queue](std::int32_t block, std::int32_t frame) { return RenderedFrameImage(queue, block, frame); };
}

}  // namespace halvo
