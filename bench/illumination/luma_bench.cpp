// The luma map of a wall in the light of 20 projectors, as large as its budgets allow: everything new, only
// the colours new, and nothing new. Beside it a bare loop that measures as many points, and a picture of the
// view with and without the map's cells.
#include <benchmark/benchmark.h>

#include "engine/beam/scene_axes.h"
#include "engine/geometry/parallel.h"
#include "host/bitmap.h"
#include "illumination/luma/luma_light.h"
#include "illumination/luma/luma_overlay.h"
#include "illumination/luma/luma_video_post.h"
#include "projector/generator/projector_generator.h"
#include "rules/projector/parameters.h"

namespace halvo {
namespace {

constexpr int kBeams = 20;

// The scene that the benchmarks of this file share, with the luma map's effect in its render
// settings. The overlay belongs to the caller: what it still holds from an earlier Draw decides
// how much is new.
class Hall {
 public:
  Hall() {
    // Another benchmark of the same run may have registered the first already.
    RegisterProjectorGenerator();
    RegisterLumaMapVideoPost();
    // 60 panels of 5 m, and a column before every other one.
    for (int i = 0; i < 60; ++i) {
      // A wall of 15 by 4 panels, 7500 wide and 2000 high: panel 17 is in column 2 of row 1, at
      // (1000, 500). As a row has an odd number of panels, the columns before them are staggered
      // from row to row.
      const double x = i % 15 * 500.0, y = i / 15 * 500.0;
      AddCard({x, y, 3000}, 500, 500);
      if (i % 2) AddCard({x + 200, y, 2500}, 100, 500);
    }
    for (int i = 0; i < kBeams; ++i) {
      host::Object* projector = document_.InsertObject(host::NewObject(kCustomProjectorType));
      document_.Evaluate();
      projector->EditParameter(param::kFreeFromTarget, true);
      projector->EditParameter(param::kOpticsMode, std::int32_t{1});
      // At a throw ratio of 1 a picture 3000 wide needs a distance of 3000, which is how far the
      // panels are from the projectors at z 0.
      projector->EditParameter(param::kThrowRatio, 1.0);
      projector->EditParameter(param::kScreenWidth, 3000.0);
      projector->SetLocal({.off = {1500.0 + i * 250, 1000, 0}});
    }
    document_.Evaluate();
    // The document owns the effect; post_ is only a way to reach it.
    post_ = document_.ActiveRenderSettings().InsertVideoPost(host::NewVideoPost(kLumaMapType));
    post_->SetParameter(luma_param::kRefinement, std::int32_t{4});
    host::View& view = View();
    view.Data().Set(kShowLumaMap, true);
    // Resets the camera's axes as well, since the next line sets only its place: before the middle
    // of the wall, 8000 away.
    view.editor_camera = {};
    view.editor_camera.off = {3750, 1000, -5000};
  }

  host::Document& Document() { return document_; }
  host::View& View() { return document_.ActiveView(); }
  host::VideoPost& Post() { return *post_; }
  void Draw(LumaMapOverlay& overlay) {
    // Without this the cells of earlier draws would still be in the view.
    View().Clear();
    DrawLumaMapOverlay(overlay, &document_, &View());
  }

 private:
  void AddCard(const host::Vector& corner, double width, double height) {
    auto card = host::NewPolygonObject(4, 1);
    card->Points() = {{0, 0, 0}, {0, height, 0}, {width, height, 0}, {width, 0, 0}};
    card->Polygons() = {{0, 1, 2, 3}};
    document_.InsertObject(std::move(card))->SetPosition(corner);
  }

  host::Document document_;
  host::VideoPost* post_ = nullptr;
};

Hall& TheHall() {
  // Never destroyed, so its end can't come after that of static objects it uses.
  static auto& hall = *new Hall;
  return hall;
}

void EverythingNew(benchmark::State& state) {
  LumaMapOverlay overlay;
  for (auto _ : state) {
    // An empty overlay has no map to reuse, so each pass starts from nothing.
    overlay = {};
    TheHall().Draw(overlay);
  }
  state.counters["samples"] = static_cast<double>(overlay.map.samples);
  state.counters["cells"] = static_cast<double>(overlay.map.cells);
  state.counters["maps_ms"] = overlay.statistics.maps_ms;
  state.counters["sample_ms"] = overlay.statistics.sample_ms;
}
// The processor time of the whole process is shown beside the time on the clock, as the work may
// be spread over threads.
BENCHMARK(EverythingNew)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();

void BareLoop(benchmark::State& state) {
  LumaMapOverlay overlay;
  TheHall().Draw(overlay);
  std::vector<Vector3D> points;
  for (const auto& tile : overlay.map.tiles) {
    for (const LumaCell& cell : tile->cells) {
      for (const LumaSample& corner : cell) points.push_back(PointToEngine(corner.place));
    }
  }
  // Neighbouring cells repeat the corners they share, so there can be more points than the map
  // measured. Cut to that number, the loop does as many measurements as the map.
  points.resize(std::min(points.size(), static_cast<std::size_t>(overlay.map.samples)));
  // Collected once, outside the timing: the loop is left with the bare measuring.
  const LumaBeams beams = CollectLumaBeams(TheHall().Document());
  std::vector<double> lux(points.size());
  for (auto _ : state) {
    ForStretches(points.size(), 256, [&](std::size_t begin, std::size_t end) {
      // Each stretch writes only to its own part of lux, so the stretches can run side by side.
      for (std::size_t i = begin; i < end; ++i) lux[i] = LuxFromFrustums(beams.set, points[i]);
    });
    benchmark::DoNotOptimize(lux.data());
  }
  state.counters["samples"] = static_cast<double>(points.size());
}
BENCHMARK(BareLoop)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();

void NewColours(benchmark::State& state) {
  LumaMapOverlay overlay;
  double opacity = 0.5;
  for (auto _ : state) {
    // Alternates between 0.5 and 0.7, so every draw meets an opacity other than the last one,
    // while scene and light stay the same.
    opacity = 1.2 - opacity;
    TheHall().Post().SetParameter(luma_param::kOpacity, opacity);
    TheHall().Draw(overlay);
  }
}
BENCHMARK(NewColours)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();

void NothingNew(benchmark::State& state) {
  // Kept across the passes. As nothing in the hall changes, each pass after the first finds its
  // map as it left it.
  LumaMapOverlay overlay;
  for (auto _ : state) TheHall().Draw(overlay);
}
BENCHMARK(NothingNew)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime();

void Picture(benchmark::State& state) {
  LumaMapOverlay overlay;
  TheHall().Draw(overlay);
  // With the argument 0 the cells are taken out again after the draw, so both cases paint the same
  // scene and differ only in the cells.
  if (!state.range(0)) TheHall().View().Clear();
  for (auto _ : state) benchmark::DoNotOptimize(TheHall().View().Paint());
}
BENCHMARK(Picture)
    ->ArgName("cells")
    ->Arg(0)
    ->Arg(1)
    ->Unit(benchmark::kMillisecond)
    ->MeasureProcessCPUTime()
    ->UseRealTime();

}  // namespace
}  // namespace halvo
