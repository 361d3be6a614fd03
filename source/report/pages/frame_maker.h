// Makes the pictures that a report waits for.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "report/pages/frame_render.h"

namespace halvo {

class FrameMaker {
 public:
  // Takes finished pictures into the queue and starts another. Never waits; call it until nothing is waiting
  // any more. True when the queue has changed.
  // While frames are waiting, SceneChanged has to be called when the scene changes.
  bool Advance(const host::Document& scene, ReportRenderQueue& queue);

  void SceneChanged();
  bool IsRendering() const { return !running_.empty(); }
  // What went wrong, in order.
  const std::vector<std::string>& Errors() const { return errors_; }
  void Forget() { *this = {}; }

 private:
  struct Running {
    std::int64_t order;
    std::unique_ptr<FrameRender> render;
    bool is_outdated = false;  // the scene has changed since
  };
  bool TakeFinished(ReportRenderQueue& queue);
  bool StartNext(const host::Document& scene, ReportRenderQueue& queue);
  void Store(ReportRenderQueue& queue, std::vector<QueuedFrame>::iterator frame,
             std::unique_ptr<host::Bitmap> picture, const std::string& error);

  std::vector<Running> running_;
  std::vector<std::unique_ptr<host::Document>> copies_;  // of the scene as it is, left by finished frames
  std::vector<std::string> errors_;
};

}  // namespace halvo
