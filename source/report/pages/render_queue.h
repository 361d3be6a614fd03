// The frames of a report that wait to be rendered, and the pictures of those that were.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "host/bitmap.h"
#include "report/pages/pdf_report.h"
#include "rules/report/report_document.h"
#include "rules/report/report_scene.h"

namespace halvo {

// What a frame is to show, fixed when it is queued.
struct QueuedFrame {
  std::int32_t block = 0;
  std::int32_t frame = 0;
  std::string source_key = {};
  int width = 0;  // pixels
  int height = 0;
  std::int32_t quality = 0;
  bool test_pattern = false;
  bool solo = false;
  std::int64_t order = 0;  // of being asked for: no two are the same
};

struct RenderedFrame {
  QueuedFrame shown = {};
  std::unique_ptr<host::Bitmap> picture = nullptr;  // null when it failed
};

struct ReportRenderQueue {
  std::vector<QueuedFrame> waiting;  // the next one first
  std::vector<RenderedFrame> rendered;
  std::int64_t next_order = 1;
};

// Replaces what there is of the block, pictures included, by all of its frames.
void QueueBlockFrames(ReportRenderQueue& queue, const ReportBlock& block, const ReportScene& scene);
// Those that have no picture, wait for none and haven't failed. A camera that is gone gives none.
void QueueMissingFrames(ReportRenderQueue& queue, const ReportDocument& report, const ReportScene& scene);
// After the scene has changed. Pictures stay with what they show, wherever that stands now; those that would
// look different are gone, and what waits is asked for anew.
void FollowScene(ReportRenderQueue& queue, const ReportDocument& report, const ReportScene& before,
                 const ReportScene& now);
void DropBlockFrames(ReportRenderQueue& queue, std::int32_t block);
// What is still being rendered then belongs to no frame that is asked for later.
void ClearRenderQueue(ReportRenderQueue& queue);

int FrameRenderState(const ReportRenderQueue& queue, std::int32_t block, std::int32_t frame);  // a FrameState
// None when it hasn't been rendered. Valid until the queue changes.
const RenderedFrame* FindRenderedFrame(const ReportRenderQueue& queue, std::int32_t block,
                                       std::int32_t frame);
const host::Bitmap* RenderedFrameImage(const ReportRenderQueue& queue, std::int32_t block,
                                       std::int32_t frame);
std::int32_t PendingFrameCount(const ReportRenderQueue& queue, std::int32_t block);

// What the user should know of a report that has been written; empty when all is well.
std::string RemarksOnExport(const ReportRenderQueue& queue, const ReportDocument& report,
                            const ReportScene& scene, const ReportPages& pages);

// For the functions that lay out and draw. The queue must outlive them.
FrameStateLookup StatesOf(const ReportRenderQueue& queue);
PictureLookup PicturesOf(const ReportRenderQueue& queue);

}  // namespace halvo
