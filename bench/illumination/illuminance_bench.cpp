// The light of 20 projectors on a million points of a facade with balconies: what one view of the luma map
// asks.
#include <benchmark/benchmark.h>
#include <tbb/parallel_for.h>

#include <vector>

#include "illumination/ray_scene.h"
#include "rules/light/luma_scene.h"

namespace halvo {
namespace {

constexpr int kBeams = 20;
constexpr int kEdge = 1000;

// The bits of a corner's number choose between low and high: bit 0 for x, bit 1 for y, bit 2 for
// z. Corner 5 is therefore at high x, low y and high z. Each side lists its corners in order
// around the edge, so the diagonal from the first to the third splits it into two triangles, 12
// for a box.
void AddBox(std::vector<LumaTriangle>& triangles, const Vector3D& low, const Vector3D& high) {
  const auto corner = [&](int i) {
    return Vector3D{i & 1 ? high.x : low.x, i & 2 ? high.y : low.y, i & 4 ? high.z : low.z};
  };
  constexpr int kSides[6][4] = {{0, 1, 3, 2}, {4, 5, 7, 6}, {0, 1, 5, 4},
                                {2, 3, 7, 6}, {0, 2, 6, 4}, {1, 3, 7, 5}};
  for (const auto& s : kSides) {
    triangles.push_back({corner(s[0]), corner(s[1]), corner(s[2])});
    triangles.push_back({corner(s[0]), corner(s[2]), corner(s[3])});
  }
}

struct Facade {
  std::vector<LumaTriangle> triangles;
  std::vector<BeamModel> beams;
  std::vector<Vector3D> points;
  LumaBeamSet lit;
  LumaBeamSet shadowed;
  // Holds its 20 maps from the start and doesn't grow, since shadowed keeps pointers to them.
  std::vector<OcclusionDepthMap> maps{kBeams};

  Facade() {
    AddBox(triangles, {-40, 30, 0}, {40, 31, 20});
    for (int i = 0; i < 400; ++i) {
      // Ten rows of 40 balconies: number 41 is the second in the second row, at x -37 and z 2.9.
      // They reach from y 29 to the front of the wall at 30.
      const Vector3D corner{-39.0 + i % 40 * 2, 29, 1.0 + i / 40 * 1.9};
      AddBox(triangles, corner, corner + Vector3D{1, 1, 0.2});
    }
    for (int i = 0; i < kBeams; ++i) {
      const Vector3D apex{-38.0 + i * 4, 0, 3};
      beams.push_back(
          MakeBeamModel("", apex, {1, 0, 0}, {0, 0, 1}, {0, 1, 0}, 20, 0.625, 1.5, 30, 0, 0.2, 20000, 0.1));
      lit.frustums.push_back(MakeProjectorFrustum(beams.back()));
    }
    shadowed.frustums = lit.frustums;
    // Needs all the frustums in lit. The tasks share them and the triangles for reading, and each
    // writes only to the map of its own beam.
    tbb::parallel_for(0, kBeams, [&](int i) { DrawMap(i); });
    for (const OcclusionDepthMap& map : maps) shadowed.depth_maps.push_back(&map);
    for (int i = 0; i < kEdge * kEdge; ++i) {
      // Points lie 0.001 before the wall, so that it doesn't shade itself. Point 1500 is in column
      // 500 of row 1, at x 0 and z 0.02.
      points.push_back({-40 + 80.0 * (i % kEdge) / kEdge, 29.999, 20.0 * (i / kEdge) / kEdge});
    }
  }

  void DrawMap(int beam) {
    ResetOcclusionDepthMap(maps[beam], kOcclusionMapSize);
    RasterizeDepthTriangles(maps[beam], lit.frustums[beam], triangles);
  }
};

const Facade& TheFacade() {
  static const Facade facade;
  return facade;
}

template <class LuxAt>
void Measure(benchmark::State& state, LuxAt lux_at) {
  // Fetched before the loop, so building the facade isn't timed.
  const Facade& facade = TheFacade();
  std::vector<double> lux(facade.points.size());
  for (auto _ : state) {
    // One task for a row of 1000 points; each writes its own part of lux, so no lock is needed.
    tbb::parallel_for(0, kEdge, [&](int row) {
      for (int i = row * kEdge; i < (row + 1) * kEdge; ++i) lux[i] = lux_at(facade, facade.points[i]);
    });
    benchmark::DoNotOptimize(lux.data());
  }
  double sum = 0;
  for (const double value : lux) sum += value;
  // A check on the results: both ways of finding shadows look at the same scene, so their means
  // can be compared with each other and with the one without shadows.
  state.counters["mean_lux"] = sum / static_cast<double>(lux.size());
}

void WithoutShadows(benchmark::State& state) {
  Measure(state, [](const Facade& f, const Vector3D& p) { return LuxFromFrustums(f.lit, p); });
}
BENCHMARK(WithoutShadows)->Unit(benchmark::kMillisecond)->UseRealTime();

void WithDepthMaps(benchmark::State& state) {
  Measure(state, [](const Facade& f, const Vector3D& p) { return LuxFromFrustums(f.shadowed, p); });
}
BENCHMARK(WithDepthMaps)->Unit(benchmark::kMillisecond)->UseRealTime();

void WithEmbreeRays(benchmark::State& state) {
  const RayScene scene(TheFacade().triangles);
  Measure(state, [&](const Facade& f, const Vector3D& p) {
    double sum = 0;
    for (int i = 0; i < kBeams; ++i) {
      // Asks for beam i alone. A ray is cast only where that beam brings light, since the others
      // add nothing to the sum.
      const double lux = LuxFromFrustums(f.lit, p, std::span(&i, 1));
      if (lux > 0 && !scene.Blocks({f.beams[i].cone_world.Translation(), p, 1e-6})) sum += lux;
    }
    return sum;
  });
}
BENCHMARK(WithEmbreeRays)->Unit(benchmark::kMillisecond)->UseRealTime();

void DrawingTheDepthMaps(benchmark::State& state) {
  // A copy, because the shared facade is constant. Its shadowed set still points to the maps of
  // the shared one, but DrawMap works with the copy's own maps and lit.
  Facade facade = TheFacade();
  for (auto _ : state) tbb::parallel_for(0, kBeams, [&](int i) { facade.DrawMap(i); });
}
BENCHMARK(DrawingTheDepthMaps)->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace
}  // namespace halvo
