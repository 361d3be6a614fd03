/*
 * Recolours a finished render by the lux on the surfaces behind its pixels. When a successful
 * render closes, Execute reads the settings and hands over to PaintLumaMap, which collects the
 * beams, prepares shadows if asked, fixes the range of the colours and lets ShadeImage rewrite the
 * image. The surfaces are the fragments that RenderInfo asks the host to keep. MeasuredPeak and
 * ShadeImage both measure through LuxForFragments, and a stop request ends either early.
 */
#include "illumination/luma/luma_video_post.h"

#include <algorithm>
#include <memory>
#include <new>
#include <vector>

#include "engine/beam/scene_axes.h"
#include "engine/geometry/parallel.h"
#include "engine/texts/color_scales.h"
#include "host/registration.h"
#include "host/render.h"
#include "illumination/luma/luma_light.h"
#include "scene/convert.h"
#include "scene/luma_gradient.h"
#include "scene/luma_settings.h"

namespace halvo {
namespace {

constexpr int kBandLines = 16;  // whose surfaces are held at once

// The surfaces behind some pixels, one after another.
struct Fragments {
  // The three lists run side by side: index i is the same surface in each, so they grow together
  // in Add.
  std::vector<Vector3D> places;  // metres
  std::vector<Vector3D> normals;
  std::vector<LumaFragment> light;

  void Add(const host::Fragment& fragment) {
    places.push_back(PointToEngine(FromHost(fragment.position)));
    normals.push_back(SwapYAndZ(FromHost(fragment.normal)));
    light.push_back({0, static_cast<float>(fragment.coverage)});
  }
};

// False when the render was asked to stop.
bool LuxForFragments(const LumaBeamSet& beams, const host::StopTest* stop, Fragments& fragments) {
  // Each index writes to its own entry of light, so the stretches need no lock among themselves.
  ForStretches(fragments.places.size(), 256, [&](std::size_t begin, std::size_t end) {
    for (std::size_t i = begin; i < end && !host::ShouldStop(stop); ++i) {
      if (fragments.light[i].coverage > 0) {
        fragments.light[i].lux = LuxOnFace(beams, fragments.places[i], fragments.normals[i]);
      }
    }
  });
  // A stop ends the loops early and leaves some lux at 0, so it is asked for again before the
  // result counts.
  return !host::ShouldStop(stop);
}

// On every fourth pixel of every fourth line. Nothing when the render was asked to stop.
std::optional<double> MeasuredPeak(const host::RenderCall& call, const LumaBeamSet& beams) {
  const host::RenderBuffer::Region area = call.buffer->Area();
  Fragments fragments;
  for (int y = area.top; y <= area.bottom; y += 4) {
    for (int x = area.left; x <= area.right; x += 4) {
      const auto& behind = call.buffer->Fragments(x, y);
      if (!behind.empty()) fragments.Add(behind.front());
    }
  }
  if (!LuxForFragments(beams, call.stop, fragments)) return std::nullopt;
  double peak = 0;
  for (const LumaFragment& fragment : fragments.light) peak = std::max(peak, fragment.lux);
  return peak;
}

// Lines that were done when the render is asked to stop stay as they are.
void ShadeImage(const host::RenderCall& call, const LumaBeamSet& beams, const LumaRamp& ramp,
                const LumaShading& shading) {
  constexpr int kChannels = host::RenderBuffer::kChannels;
  const host::RenderBuffer::Region area = call.buffer->Area();
  const int width = area.right - area.left + 1;
  std::vector<float> line(static_cast<std::size_t>(width) * kChannels);
  for (int top = area.top; top <= area.bottom; top += kBandLines) {
    // The last band may be shorter: 100 lines make six bands of 16 and one of 4.
    const int bottom = std::min(top + kBandLines - 1, area.bottom);
    Fragments fragments;
    for (int y = top; y <= bottom; ++y) {
      for (int x = area.left; x <= area.right; ++x) {
        for (const host::Fragment& fragment : call.buffer->Fragments(x, y)) fragments.Add(fragment);
      }
    }
    if (!LuxForFragments(beams, call.stop, fragments)) return;

    // Walks through the list in the order in which it was filled, so both passes must go by line,
    // pixel and fragment alike. With 2, 0 and 1 fragments, three pixels take entries 0 and 1,
    // none, and entry 2.
    const LumaFragment* next = fragments.light.data();
    for (int y = top; y <= bottom; ++y) {
      // Read first, because the line is written back with all its channels while the shading is
      // given the first three of each pixel.
      call.buffer->ReadLine(area.left, y, width, line.data());
      for (int x = 0; x < width; ++x) {
        const std::size_t count = call.buffer->Fragments(area.left + x, y).size();
        const std::span<float, 3> pixel(&line[static_cast<std::size_t>(x) * kChannels], 3);
        ShadeLumaPixel(pixel, {next, count}, ramp, shading);
        next += count;
      }
      call.buffer->WriteLine(area.left, y, width, line.data());
    }
  }
}

void PaintLumaMap(const host::RenderCall& call, const LumaSettings& settings) {
  LumaBeams beams = CollectLumaBeams(*call.document);
  if (beams.keys.empty()) return;
  LumaScene scene;
  if (settings.occlusion) {
    WordHash unused;
    // The scene starts empty and lasts for one render, so there is no earlier hash to compare
    // with. The receivers go in before the depth maps, which are made from the scene.
    RefreshLumaReceivers(scene, *call.document, unused);
    UpdateOcclusionDepthMaps(scene, beams.set, beams.keys);
  }
  // With a fixed range the 0 becomes a present value, so the test below leaves after a stop but
  // not here.
  const auto peak = settings.auto_range ? MeasuredPeak(call, beams.set) : 0;
  if (!peak) return;
  const auto [minimum, maximum] =
      LuxScaleRange(settings.auto_range, *peak, settings.minimum_lux, settings.maximum_lux);
  ShadeImage(call, beams.set, settings.ramp,
             {.show_unlit = settings.detail.show_unlit,
              .linear = call.linear_workflow,
              .minimum_lux = minimum,
              .lux_span = maximum - minimum,
              .opacity = static_cast<float>(settings.opacity)});
}

class LumaMapVideoPost : public host::VideoPostPlugin {
 public:
  bool Init(host::Node& node, bool is_copy) override {
    // The defaults are kept from a copy, as they would overwrite the settings it was given.
    if (is_copy) return true;
    host::Container& data = node.Data();
    data.Set(luma_param::kGradient, DefaultLumaGradient());
    data.Set(luma_param::kOpacity, 1.0);
    data.Set(luma_param::kShowUnlit, false);
    data.Set(luma_param::kShowLegend, true);
    data.Set(luma_param::kAutoRange, true);
    data.Set(luma_param::kMinimumLux, 0.0);
    data.Set(luma_param::kMaximumLux, 1000.0);
    data.Set(luma_param::kOcclusion, true);
    data.Set(luma_param::kCellSize, 10.0);
    data.Set(luma_param::kRefinement, std::int32_t{2});
    return true;
  }

  bool IsParameterEnabled(host::Node& node, const host::ParameterId& id) override {
    if (id == luma_param::kMaximumLux) return !node.Data().GetBool(luma_param::kAutoRange, true);
    return VideoPostPlugin::IsParameterEnabled(node, id);
  }

  // The slides would shine where no light comes.
  int RenderInfo(host::Node& node) override {
    // At opacity 0 the map doesn't show, so the thrown textures stay in the picture; the fragments
    // are asked for either way.
    const bool shows = node.Data().GetReal(luma_param::kOpacity, 1) > 0;
    return kKeepFragments | (shows ? kHideThrownTextures : 0);
  }

  int Execute(host::Node& node, host::RenderCall& call) override {
    const bool is_finished = call.phase == host::RenderCall::kRender && call.closing;
    // A render that failed or was stopped keeps its picture, and that is no error of this effect.
    if (!is_finished || call.result != host::kRenderOk || host::ShouldStop(call.stop)) return host::kRenderOk;
    const auto* post = dynamic_cast<const host::VideoPost*>(&node);
    if (!post || !call.document || !call.buffer) return host::kRenderOk;
    // The lists grow with the fragments of the image, so a lack of memory is caught here and
    // reported to the host as a result.
    try {
      if (const auto settings = ReadLumaSettings(*post, *call.document)) PaintLumaMap(call, *settings);
    } catch (const std::bad_alloc&) {
      return host::kRenderOutOfMemory;
    }
    return host::kRenderOk;
  }

  // Its picture has no surfaces to measure.
  bool AcceptsEngine(host::Node&, std::int32_t engine) override {
    return engine != host::render_engine::kHardwarePreview;
  }
};

}  // namespace

bool RegisterLumaMapVideoPost() {
  return host::RegisterVideoPost(
      {.id = kLumaMapType, .name = "Luma Map", .description = "vplumamap", .priority = 500},
      std::make_unique<LumaMapVideoPost>);
}

}  // namespace halvo
