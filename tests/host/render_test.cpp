/*
 * Renders a small scene with a video post and checks the pixels and the results returned. The post
 * reads the fragments behind each pixel and writes red over the picture, so a red centre proves
 * that it ran and saw the cube. A render that is stopped, or whose camera is gone, must say so in
 * its result.
 */
#include "host/render.h"
#include "headless/program.h"

#include <gmock/gmock.h>

#include "host/document.h"
#include "host/registration.h"

namespace host {
namespace {

// Paints every pixel that shows a surface red, by how much of it does.
class RedPost : public VideoPostPlugin {
 public:
  int Execute(Node&, RenderCall& call) override {
    // The post works in the closing call of the render phase, and only if the render went well.
    // The other calls return kRenderOk too, since doing nothing is no failure.
    if (call.phase != RenderCall::kRender || !call.closing || call.result != kRenderOk) return kRenderOk;
    const RenderBuffer::Region area = call.buffer->Area();
    for (int y = area.top; y <= area.bottom; ++y) {
      for (int x = area.left; x <= area.right; ++x) {
        float covered = 0;
        // Coverage counts in 256ths of a pixel and is summed over the surfaces: two fragments of
        // 128 make 1.0.
        for (const Fragment& fragment : call.buffer->Fragments(x, y)) covered += fragment.coverage / 256.0f;
        const float pixel[RenderBuffer::kChannels] = {covered, 0, 0, 1};
        call.buffer->WriteLine(x, y, 1, pixel);
      }
    }
    return kRenderOk;
  }
  bool AcceptsEngine(Node&, int32_t engine) override { return engine != render_engine::kHardwarePreview; }
};

class RenderTest : public testing::Test {
 protected:
  RenderTest() {
    RegisterVideoPost({.id = 77, .name = "Red"}, std::make_unique<RedPost>);
    document_.ActiveRenderSettings().InsertVideoPost(NewVideoPost(77));
    camera_ = document_.InsertObject(NewObject(type::kCamera));
    Object* cube = document_.InsertObject(NewObject(type::kCube));
    cube->Data().Set(param::kCubeSize, Vector(50));
    // The cube reaches from z = 175 to 225 in front of the camera at the origin. It covers the
    // middle of the picture, pixel (50, 25), and leaves the corner at (2, 2) black.
    cube->SetPosition({0, 0, 200});
  }
  ~RenderTest() override { ForgetRegistrations(); }

  Document document_;
  Object* camera_;
  std::unique_ptr<Bitmap> bitmap_ = Bitmap::Create(100, 50);
};

TEST_F(RenderTest, VideoPostsSeeWhatLiesBehindThePixels) {
  const auto copy = document_.CopyForRender();
  // camera_ belongs to document_ and not to the copy, yet it can be used to render the copy.
  ASSERT_EQ(RenderDocument(*copy, {.camera = camera_}, *bitmap_), kRenderOk);
  EXPECT_EQ(bitmap_->Pixel(50, 25), (Rgb8{255, 0, 0}));
  EXPECT_EQ(bitmap_->Pixel(2, 2), (Rgb8{0, 0, 0}));
  ASSERT_EQ(RenderDocument(*copy, {.camera = camera_, .engine = render_engine::kHardwarePreview}, *bitmap_),
            kRenderOk);
  // The post writes 0 to green, so any green here comes from the cube's own shading.
  EXPECT_GT(bitmap_->Pixel(50, 25).g, 0) << "the post refuses this engine";
}

TEST_F(RenderTest, StopsAndFailsWithAResult) {
  StopTest stop;
  // Requested before the render starts, so the outcome doesn't depend on timing.
  stop.RequestStop();
  EXPECT_EQ(RenderDocument(document_, {.camera = camera_, .stop = &stop}, *bitmap_), kRenderStopped);
  // The link is made while the camera is still in the document; the render is then asked for a
  // camera that has been taken out.
  const Link gone = camera_;
  camera_->Remove();
  EXPECT_EQ(RenderDocument(document_, {.camera = gone}, *bitmap_), kRenderFailed);
}

}  // namespace
}  // namespace host
