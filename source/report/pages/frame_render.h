// Renders a frame of the report: a copy of the scene, seen through one of its cameras.
#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <string>
#include <thread>
#include <vector>

#include "host/bitmap.h"
#include "host/document.h"
#include "host/stop_test.h"
#include "report/pages/render_queue.h"
#include "rules/report/plan_labels.h"

namespace halvo {

struct FrameRequest {
  std::string source_key = {};
  int width = 0;  // pixels
  int height = 0;
  std::int32_t quality = 0;                             // kRealisticQuality, else as the viewport shows it
  std::vector<std::string> test_pattern_keys = {};      // projectors that show their test pattern
  std::vector<std::string> test_pattern_off_keys = {};  // and those that don't; the others stay as they are
  std::string solo_key = {};   // the only projector that is on; none: all as they are
  std::int32_t renderer = -1;  // an engine of the host; below 0 the quality decides
};

// A projector's frame says for itself whether there is a test pattern; all others stay as they are.
FrameRequest RequestOf(const QueuedFrame& frame);

// The scene is copied and prepared on the calling (main) thread; only the render itself runs on another.
class FrameRender {
 public:
  // Null with the reason when there is nothing to render. Preparing a copy takes longer than many a render:
  // pass one from an earlier frame while the scene hasn't changed.
  static std::unique_ptr<FrameRender> Start(const host::Document& scene, const FrameRequest& request,
                                            std::string& error,
                                            std::unique_ptr<host::Document> earlier_copy = nullptr);
  // Stops it and waits for its thread, which uses the copy.
  ~FrameRender();

  bool IsFinished() const { return finished_; }
  double Seconds() const;  // since the start, by a clock of its own
  // Waits for the end, at most until the time is up; then the render is stopped. None with the reason.
  std::unique_ptr<host::Bitmap> Finish(double timeout_s, std::string& error);
  // After that.
  std::unique_ptr<host::Document> TakeCopy() { return std::move(copy_); }

 private:
  FrameRender() = default;

  std::unique_ptr<host::Document> copy_;
  std::unique_ptr<host::Bitmap> bitmap_;
  host::StopTest stop_;
  std::atomic<bool> finished_ = false;
  int result_ = 0;
  std::vector<PlanMark> marks_;  // to be written into the picture
  double started_ = 0;
  std::thread thread_;
};

// Waits for the picture. None with the reason.
std::unique_ptr<host::Bitmap> RenderReportFrame(const host::Document& scene, const FrameRequest& request,
                                                double timeout_s, std::string& error);

// How the last frame was framed: what it had to show, and where the camera stood.
std::string LastFramingLog();

}  // namespace halvo
