/*
 * Draws the test card in three ways: point by point during a render, as a whole into a bitmap for
 * the viewport, and on request for the functions at the end. All of them work from a canvas that
 * is prepared from the shader's parameters and kept in the plugin, where each preparation replaces
 * the one before. Sampling therefore depends on a preceding preparation and uses the parameters as
 * they were then. Positions arrive as fractions of the card and are turned into card pixels before
 * compositing. The free functions reach the plugin through its host shader and report failure if
 * there is none.
 */
#include "shader/test_pattern_shader.h"

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <system_error>

#include "drawing/command_icons.h"
#include "drawing/image_bitmap.h"
#include "host/bitmap.h"
#include "host/document.h"
#include "host/location.h"
#include "host/plugin.h"
#include "host/registration.h"
#include "host/stop_test.h"
#include "rules/pictures/shared_cache.h"
#include "rules/test_card/canvas_compositor.h"
#include "rules/test_card/card_preparation.h"
#include "rules/test_card/card_render.h"
#include "shader/sample_footprint.h"
#include "shader/test_pattern_parameters.h"
#include "shell/module_font.h"

namespace halvo {
namespace {

namespace fs = std::filesystem;

TestPatternPicture LoadPicture(const fs::path& path, std::int32_t target_width) {
  const auto bitmap = host::Bitmap::Load(path);
  if (!bitmap) return {};
  return ShrinkPicture(ImageOfBitmap(*bitmap, 4).pixels, bitmap->Width(), bitmap->Height(), target_width);
}

// The key holds the time of change, so a picture saved again is loaded again, and the width, so
// that versions shrunk for different cards stay apart. An unreadable time counts as 0.
std::shared_ptr<const TestPatternPicture> CachedPicture(const fs::path& path, std::int32_t target_width) {
  static SharedCache<TestPatternPicture> cache(std::size_t{96} << 20);
  std::error_code error;
  const fs::file_time_type changed = fs::last_write_time(path, error);
  const std::string key = path.string() + "|" + std::to_string(target_width) + "|" +
                          std::to_string(error ? 0 : changed.time_since_epoch().count());
  return cache.FindOrMake(
      key, [&] { return LoadPicture(path, target_width); },
      [](const TestPatternPicture& picture) { return picture.pixels.size(); });
}

// Pictures are looked for beside the document too, which may be null. What can't be loaded is left out.
TestPatternCanvas PrepareTestPattern(const host::Container& shader, const host::Document* document,
                                     bool linear_pictures) {
  const auto picture_of_slot = [&](std::size_t slot, std::int32_t target_width) {
    const std::string name = shader.GetFileName(CardSlot(kFirstCardPicture, slot) + card_slot::kContent);
    // Without a document the search gets an empty scene path. An empty result means that the slot
    // has no picture.
    const fs::path path = host::FindFileOfScene(document ? document->path : fs::path(), name);
    return path.empty() ? nullptr : CachedPicture(path, target_width);
  };
  return PrepareCanvas(ReadTestPatternParameters(shader), linear_pictures, ModuleFont(), picture_of_slot);
}

// Returns false when no picture came back, and the bitmap then keeps its former content.
bool RenderInto(host::Bitmap& bitmap, const TestPatternCanvas& canvas, CardRenderRequest request,
                const host::StopTest* stop) {
  // The request is a copy, and its size always comes from the bitmap. It has to be set before the
  // rows are copied, as the picture and the bitmap must agree on their length.
  request.width = bitmap.Width();
  request.height = bitmap.Height();
  const auto picture = RenderCard(canvas, request, [stop] { return host::ShouldStop(stop); });
  if (!picture) return false;
  for (int y = 0; y < bitmap.Height(); ++y) {
    // Goes row by row because the picture's rows follow each other without gaps, whereas the
    // bitmap hands out each of its rows separately.
    std::copy_n(picture->data() + y * request.RowBytes(), request.RowBytes(), bitmap.Row(y).data());
  }
  return true;
}

class TestPatternShader final : public host::ShaderPlugin {
 public:
  bool Init(host::Node& node, bool is_copy) override {
    if (!is_copy) WriteTestPatternDefaults(node.Data());
    return true;
  }

  int InitRender(host::Node& node, const host::ShaderSetup& setup) override {
    // Done once for the whole render: files are loaded and texts are laid out here, so that
    // Sample() has just the compositing left.
    canvas = PrepareTestPattern(node.Data(), setup.document, setup.linear_workflow);
    return kOk;
  }

  // Drops the images of the card but leaves canvas.params in place. Sampling texts or pictures
  // again takes a new preparation.
  void ReleaseRender(host::Node&) override {
    canvas.text_images.clear();
    canvas.image_layers.clear();
  }

  host::Vector Sample(host::Node&, const host::ShaderSample& sample) override {
    const double width = canvas.params.width;
    const double height = canvas.params.height;
    // Subtracting the floor repeats the card and handles negative values too: u = -0.25 becomes
    // 0.75, which is x = 1440 on a card 1920 wide.
    const double x = (sample.u - std::floor(sample.u)) * width;
    const double y = (sample.v - std::floor(sample.v)) * height;
    // The footprint in card pixels, taken along its longer side: du = 0.001 on a card 1920 wide is
    // 1.92 pixels.
    const double filter = ClampSampleFilter(std::max(sample.du * width, sample.dv * height));
    const auto result = [](const Colour& colour) { return host::Vector(colour[0], colour[1], colour[2]); };
    // Without volume data the card is seen as a plain surface. It then takes the settings meant
    // for baking and a filter of at least 2.5 pixels, and SampleTestPattern() gets this branch for
    // its preview.
    if (!sample.volume) {
      return result(
          CompositeCanvasLayers(canvas, BakeCardParams(canvas.params), x, y, std::max(2.5, filter)));
    }
    // A ray through the card towards a light may bring no footprint of its own, and the filter
    // would then know nothing of the distance. It is estimated from the geometry instead.
    if (sample.du == 0 && sample.dv == 0) {
      const auto seen = EstimateSampleFootprint(*sample.volume, sample.u, sample.v, width, height);
      // The estimate counts when it is wider than the filter already in use. If there is none or
      // it is smaller, the ordinary compositing below takes over.
      if (seen && *seen > filter) return result(SupersampleCanvas(canvas, x, y, *seen));
    }
    return result(CompositeCanvasLayers(canvas, canvas.params, x, y, filter));
  }

  bool BakeViewTexture(host::Node& node, host::Document* document, const host::StopTest* stop,
                       host::Bitmap& bitmap, bool linear_workflow) override {
    // Prepares the canvas itself, so it needs no InitRender() before it. The canvas stays in the
    // plugin afterwards.
    canvas = PrepareTestPattern(node.Data(), document, linear_workflow);
    // The linear workflow decides twice: how the pictures are prepared above, and whether the
    // finished colours are encoded here.
    return RenderInto(bitmap, canvas, {.bake = true, .encode = linear_workflow, .window = {}}, stop);
  }

  // The material that shows the card may ask for a size of its own.
  bool ViewTextureSize(host::Node& node, host::Document*, int exponent, bool keep_size, int& width,
                       int& height) override {
    constexpr std::int32_t kPreviewSize = 500;
    constexpr std::int32_t kNoScaling = 1;
    const host::Node* owner = node.Owner();
    // Climbs from the shader through its owners, for at most eight levels, since it may sit inside
    // other shaders. The nearest material ends the search, whether or not it asks for a size.
    for (int level = 0; level < 8 && owner; ++level, owner = owner->Owner()) {
      if (!owner->IsA(host::type::kBaseMaterial)) continue;
      const std::int32_t asked = owner->Data().GetInt(kPreviewSize);
      // Values from 6 to 14 are exponents and replace the caller's, so 10 asks for an edge of
      // 1024. The value 1 keeps the exponent and sets keep_size instead; others change nothing.
      if (asked >= 6 && asked <= 14) exponent = asked;
      if (asked == kNoScaling) keep_size = true;
      break;
    }
    // An exponent outside 1 to 14 falls back to 4096; the largest accepted one gives 16384. The
    // check also keeps the shift within range.
    const std::int32_t edge = exponent >= 1 && exponent <= 14 ? 1 << exponent : 4096;
    const TestPatternSettings settings = ReadTestPatternParameters(node.Data());
    // The sides are raised to at least 1, so a card with a size of zero or less still has a ratio
    // to fit.
    const PixelSize size =
        FitToMaxEdge(std::max(settings.disp_w, 1), std::max(settings.disp_h, 1), edge, keep_size);
    width = size.width;
    height = size.height;
    return true;
  }

  // As the last preparation left it.
  TestPatternCanvas canvas;
};

// With its card prepared for a render.
TestPatternShader* PrepareShader(host::Shader& shader) {
  // Null if the shader has no plugin of this kind; the callers test for it before they touch the
  // canvas.
  auto* plugin = shader.PluginAs<TestPatternShader>();
  if (plugin) plugin->canvas = PrepareTestPattern(shader.Data(), shader.GetDocument(), true);
  return plugin;
}

}  // namespace

bool RegisterTestPatternShader() {
  const auto icon = LoadCommandIcon(CommandIconId::ic_test_pattern);
  return host::RegisterShader(
      {.id = kTestPatternType, .name = "Test Pattern", .description = "Xtestpattern", .icon = icon.get()},
      std::make_unique<TestPatternShader>);
}

// Prepares the card afresh, so changes to the parameters since the last render are included. There
// is no stop test, and the window is passed on to the renderer.
bool RenderTestPattern(host::Shader& shader, host::Bitmap& bitmap, const CardWindow& window) {
  const TestPatternShader* plugin = PrepareShader(shader);
  return plugin && RenderInto(bitmap, plugin->canvas, {.encode = true, .window = window}, nullptr);
}

// Takes the same route as the viewport's own baking, so both show the same card for the same
// bitmap size.
bool RenderTestPatternPreview(host::Shader& shader, host::Bitmap& bitmap, bool linear_workflow) {
  auto* plugin = shader.PluginAs<TestPatternShader>();
  return plugin && plugin->BakeViewTexture(shader, shader.GetDocument(), nullptr, bitmap, linear_workflow);
}

std::optional<PixelSize> TestPatternBakeSize(host::Shader& shader, std::int32_t edge_exponent, bool keep) {
  auto* plugin = shader.PluginAs<TestPatternShader>();
  PixelSize size;
  if (!plugin) return std::nullopt;
  // Doesn't draw or prepare anything; the size follows from the settings and from the material
  // that owns the shader, which may override both arguments.
  plugin->ViewTextureSize(shader, shader.GetDocument(), edge_exponent, keep, size.width, size.height);
  return size;
}

// Returns the settings as the preparation left them in the canvas, not as the parameters state
// them.
std::optional<TestPatternCardParams> RenderedTestPatternSettings(host::Shader& shader) {
  const TestPatternShader* plugin = PrepareShader(shader);
  return plugin ? std::optional(plugin->canvas.params) : std::nullopt;
}

std::optional<std::vector<Colour>> SampleTestPattern(host::Shader& shader, std::span<const CardPoint> points,
                                                     bool preview) {
  // One preparation serves all the points, and the colours come back in their order.
  TestPatternShader* plugin = PrepareShader(shader);
  if (!plugin) return std::nullopt;
  const double width = plugin->canvas.params.width;
  const double height = plugin->canvas.params.height;
  std::vector<Colour> colours;
  for (const CardPoint& point : points) {
    if (preview) {
      // Sample() multiplies by the card's size again, so the division cancels out: x = 480 on a
      // card 1920 wide goes in as u = 0.25 and comes back as 480. The footprint returns unchanged
      // in the same way, and a point at the full width wraps to 0.
      const host::Vector colour = plugin->Sample(shader, {.u = point.x / width,
                                                          .v = point.y / height,
                                                          .du = point.footprint / width,
                                                          .dv = point.footprint / height});
      colours.push_back({colour.x, colour.y, colour.z});
    } else {
      // Goes straight to supersampling with the point's footprint, without the wrapping and the
      // filter limits of Sample().
      colours.push_back(SupersampleCanvas(plugin->canvas, point.x, point.y, point.footprint));
    }
  }
  return colours;
}

}  // namespace halvo
