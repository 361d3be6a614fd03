#pragma once

#include <memory>
#include <vector>

#include "host/bitmap.h"
#include "host/stop_test.h"
#include "host/value.h"

namespace host {

enum RenderResult : int { kRenderOk = 0, kRenderOutOfMemory = 1, kRenderStopped = 2, kRenderFailed = 3 };

// A piece of a surface behind a pixel.
struct Fragment {
  Vector position;
  Vector normal;         // towards the eye
  int16_t coverage = 0;  // 256: the whole pixel
};

// The picture of a render before it becomes a bitmap, with what lies behind it. x and y are pixels.
class RenderBuffer {
 public:
  static constexpr int kChannels = 4;  // red, green, blue, alpha

  RenderBuffer(int width, int height);

  struct Region {
    int left, top, right, bottom;  // inclusive
  };
  Region Area() const { return {0, 0, width_ - 1, height_ - 1}; }

  // `kChannels` values for each of `width` pixels.
  void ReadLine(int x, int y, int width, float* values) const;
  void WriteLine(int x, int y, int width, const float* values);

  // Nothing where there is no surface.
  const std::vector<Fragment>& Fragments(int x, int y) const { return fragments_[Index(x, y)]; }
  void SetPixel(int x, int y, const Vector& colour, std::vector<Fragment> fragments);

 private:
  size_t Index(int x, int y) const {
    return static_cast<size_t>(y) * static_cast<size_t>(width_) + static_cast<size_t>(x);
  }

  int width_, height_;
  std::vector<float> values_;
  std::vector<std::vector<Fragment>> fragments_;
};

// What a video post is called with: before and after each phase of a render.
class RenderCall {
 public:
  enum Phase { kFrame, kRender };

  Phase phase = kFrame;
  bool closing = false;
  int result = kRenderOk;  // of the render so far
  Document* document = nullptr;
  const StopTest* stop = nullptr;
  bool linear_workflow = false;
  RenderBuffer* buffer = nullptr;  // in the render phase
};

namespace render_engine {
inline constexpr int32_t kStandard = 0;
inline constexpr int32_t kHardwarePreview = 300001061;
}  // namespace render_engine

struct RenderRequest {
  Link camera = {};  // none: the active view's
  int32_t engine = render_engine::kStandard;
  bool linear_workflow = false;
  const StopTest* stop = nullptr;
};

// Renders a document into a bitmap, with the video posts of its settings. On another thread than the main one
// hand it a copy (Document::CopyForRender).
RenderResult RenderDocument(Document& document, const RenderRequest& request, Bitmap& bitmap);

}  // namespace host
