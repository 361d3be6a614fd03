/*
 * Renders a document into a bitmap by way of a buffer of floats. RenderDocument locks and
 * evaluates the document, sets up a view as large as the bitmap, and puts the calls of the enabled
 * video posts around the painting of the pixels. The rows are painted in parallel where possible.
 * One result runs through all of it: a failure or a stop skips what is left of the work, but not
 * the closing calls of the posts.
 */
#include "host/render.h"

#include <algorithm>
#include <atomic>
#include <cmath>

#include "body_painter.h"
#include "headless/parallel.h"
#include "host/border.h"
#include "host/document.h"
#include "host/registration.h"

namespace host {
namespace {

// The colour is the mean of the pixel's spots. Spots without a place add colour but no fragment,
// so with four spots, two of them on a body, the pixel gets two fragments of 64 each out of 256.
void PaintPixel(const BodyPainter& painter, const View& view, int x, int y, RenderBuffer& buffer) {
  const BodyPainter::Pixel pixel = painter.At(view.frame.left + x, view.frame.top + y);
  constexpr int kCount = std::tuple_size_v<BodyPainter::Pixel>;
  Vector colour;
  std::vector<Fragment> fragments;
  fragments.reserve(pixel.size());
  for (const BodyPainter::Spot& spot : pixel) {
    colour += spot.colour * (1.0 / kCount);
    if (spot.place) fragments.push_back({*spot.place, spot.normal, 256 / kCount});
  }
  buffer.SetPixel(x, y, colour, std::move(fragments));
}

RenderResult PaintAll(const View& view, Document& document, const RenderRequest& request,
                      RenderBuffer& buffer) {
  const BodyPainter painter(
      view, document,
      BodyPainter::Render{request.linear_workflow, request.engine == render_engine::kHardwarePreview});
  // Shared by the threads that paint: once one of them sees the stop, rows not yet begun return at
  // once, while those under way are finished.
  std::atomic<bool> is_stopped = false;
  const auto paint_row = [&](size_t row) {
    if (ShouldStop(request.stop)) is_stopped = true;
    if (is_stopped) return;
    const int y = static_cast<int>(row);
    for (int x = 0; x <= buffer.Area().right; ++x) PaintPixel(painter, view, x, y, buffer);
  };
  const auto rows = static_cast<size_t>(buffer.Area().bottom + 1);
  // When the rows can't be handed out, this thread paints them in turn.
  if (!ParallelFor(rows, paint_row)) {
    for (size_t row = 0; row < rows; ++row) paint_row(row);
  }
  return is_stopped ? kRenderStopped : kRenderOk;
}

int PriorityOf(const VideoPost& post) {
  const Registration* plugin = FindRegistration(PluginKind::kVideoPost, post.Type());
  return plugin ? plugin->info.priority : 0;
}

std::vector<VideoPost*> PostsFor(const Document& document, int32_t engine) {
  std::vector<VideoPost*> posts;
  for (VideoPost* post = document.ActiveRenderSettings().FirstVideoPost(); post; post = post->Next()) {
    auto* plugin = post->PluginAs<VideoPostPlugin>();
    if (post->enabled && plugin &&
        CallModule(post->Type(), "render", [&] { return plugin->AcceptsEngine(*post, engine); }))
      posts.push_back(post);
  }
  // Lower priorities are called first. The sort is stable, so posts of equal priority keep their
  // order from the render settings.
  std::stable_sort(posts.begin(), posts.end(),
                   [](const VideoPost* a, const VideoPost* b) { return PriorityOf(*a) < PriorityOf(*b); });
  return posts;
}

// The first failure of a post is the result of the render.
void Call(const std::vector<VideoPost*>& posts, RenderCall::Phase phase, bool closing, RenderCall& call) {
  call.phase = phase;
  call.closing = closing;
  // A failure doesn't end the loop: the posts after it are still called and can read the failure
  // in call.result.
  for (VideoPost* post : posts) {
    const int result = CallModule(
        post->Type(), "render", [&] { return post->PluginAs<VideoPostPlugin>()->Execute(*post, call); },
        kRenderFailed);
    if (call.result == kRenderOk) call.result = result;
  }
}

void CopyTo(Bitmap& bitmap, const RenderBuffer& buffer) {
  std::vector<float> line(static_cast<size_t>(bitmap.Width()) * RenderBuffer::kChannels);
  for (int y = 0; y < bitmap.Height(); ++y) {
    buffer.ReadLine(0, y, bitmap.Width(), line.data());
    const auto row = bitmap.Row(y);
    for (size_t i = 0; i < row.size(); ++i) {
      // The bitmap has three bytes for a pixel, the buffer kChannels floats. Byte 7 is part 1 of
      // pixel 2, so it comes from line[2 * kChannels + 1].
      const float value = line[i / 3 * RenderBuffer::kChannels + i % 3];
      // Clamped first, as a value outside 0 to 1 wouldn't fit a byte. 0.5 gives 127.5, which is
      // rounded to 128.
      row[i] = static_cast<uint8_t>(std::lround(std::clamp(value, 0.0f, 1.0f) * 255));
    }
  }
}

}  // namespace

RenderBuffer::RenderBuffer(int width, int height)
    : width_(width),
      height_(height),
      values_(static_cast<size_t>(width) * static_cast<size_t>(height) * kChannels),
      fragments_(static_cast<size_t>(width) * static_cast<size_t>(height)) {}

// Nothing is checked here: the caller keeps x + width within the row, or the copy runs on into the
// next one.
void RenderBuffer::ReadLine(int x, int y, int width, float* values) const {
  std::copy_n(values_.data() + Index(x, y) * kChannels, width * kChannels, values);
}

void RenderBuffer::WriteLine(int x, int y, int width, const float* values) {
  std::copy_n(values, width * kChannels, values_.data() + Index(x, y) * kChannels);
}

void RenderBuffer::SetPixel(int x, int y, const Vector& colour, std::vector<Fragment> fragments) {
  // The fourth value is 1 as soon as there is one fragment, however little of the pixel is
  // covered. It has to be read before the fragments are moved away.
  const float values[kChannels] = {static_cast<float>(colour.x), static_cast<float>(colour.y),
                                   static_cast<float>(colour.z), fragments.empty() ? 0.0f : 1.0f};
  WriteLine(x, y, 1, values);
  fragments_[Index(x, y)] = std::move(fragments);
}

RenderResult RenderDocument(Document& document, const RenderRequest& request, Bitmap& bitmap) {
  const auto lock = document.Lock();
  const BuildHelp help{.flags = BuildHelp::kInternalRender};
  document.Evaluate(true, true, &help, request.stop);

  View view(document);
  view.CopySettings(document.ActiveView());
  view.frame = {0, 0, bitmap.Width() - 1, bitmap.Height() - 1};
  if (request.camera != Link()) {
    // Returns before the first call to a post, so no post is opened without being closed.
    if (!request.camera.Resolve(&document)) return kRenderFailed;
    view.SetSceneCamera(request.camera);
  }

  RenderBuffer buffer(bitmap.Width(), bitmap.Height());
  const std::vector<VideoPost*> posts = PostsFor(document, request.engine);
  for (VideoPost* post : posts) {
    const int wishes = CallModule(post->Type(), "render",
                                  [&] { return post->PluginAs<VideoPostPlugin>()->RenderInfo(*post); });
    // Must be settled before PaintAll, which makes its painter from this view.
    if (wishes & VideoPostPlugin::kHideThrownTextures) view.HideThrownTextures();
  }
  RenderCall call;
  call.document = &document;
  call.stop = request.stop;
  call.linear_workflow = request.linear_workflow;
  Call(posts, RenderCall::kFrame, false, call);
  call.buffer = &buffer;
  Call(posts, RenderCall::kRender, false, call);
  // Skipped if a post has failed already.
  if (call.result == kRenderOk) call.result = PaintAll(view, document, request, buffer);
  Call(posts, RenderCall::kRender, true, call);
  call.buffer = nullptr;
  Call(posts, RenderCall::kFrame, true, call);
  // After a failure or a stop the bitmap keeps what it held.
  if (call.result == kRenderOk) CopyTo(bitmap, buffer);
  return static_cast<RenderResult>(call.result);
}

}  // namespace host
