// 10,000 points on the wall of a hall with 200 seats and 20 projectors, shadows included: what a grid of
// light probes or the lit area of a scene asks. The rays alone go through one Embree scene of all triangles.
#include <benchmark/benchmark.h>

#include "engine/beam/scene_axes.h"
#include "illumination/ray_scene.h"
#include "illumination/scene_lux.h"
#include "scene/convert.h"

namespace halvo {
namespace {

// Times lighting sums in one fixed hall, built once by TheHall and shared by the benchmarks here.
// Measure walks the hall's points and adds up what the beams give each; its callers differ in the
// blocking test they hand it: none, the one from ShadowsOf, or bare rays through a RayScene. What
// these tests need is built ahead of the timed loop, and GatheringTheSurfaces times that step for
// ShadowsOf by itself.
constexpr int kBeams = 20;
constexpr int kEdge = 100;

struct Hall {
  host::Document document;
  SceneBeams lit;
  std::vector<Vector3D> points;

  Hall() {
    AddBox({4000, 2000, 20}, {0, 1000, 3010});
    AddBox({4000, 20, 3000}, {0, -10, 1500});
    // Five rows of 40 seats: i = 41 is column 1 of row 1, at x = -1805 and z = 1750. With a height
    // of 150 and the centre at 75 they rest on y = 0, the top of the floor box.
    for (int i = 0; i < 200; ++i) AddBox({50, 150, 60}, {-1900.0 + i % 40 * 95, 75, 1500.0 + i / 40 * 250});
    document.Evaluate();
    for (int i = 0; i < kBeams; ++i) {
      // The three lists in lit run in step, one entry per beam. The hall has only boxes, so each
      // beam names the same first object as its projector.
      lit.projectors.push_back(document.FirstObject());
      lit.beams.push_back(MakeBeamModel("", {-19.0 + i * 2, 0, 1.2}, {1, 0, 0}, {0, 0, 1}, {0, 1, 0}, 20,
                                        0.625, 1.5, 30, 0, 0.2, 20000, 0.1));
      lit.world_to_beams.push_back(lit.beams.back().cone_world.Inverse());
    }
    for (int i = 0; i < kEdge * kEdge; ++i) {
      // Depth is y and height is z here, at a hundredth of the boxes' numbers: y = 30 is the
      // wall's front face, 3010 - 20 / 2 = 3000. Point 250 has column 50 and row 2, which gives x
      // = 0 and z = 0.448.
      points.push_back({-20 + 40.0 * (i % kEdge) / kEdge, 30, 0.05 + 19.9 * (i / kEdge) / kEdge});
    }
  }

  void AddBox(const host::Vector& size, const host::Vector& centre) {
    host::Object* box = document.InsertObject(host::NewObject(host::type::kCube));
    box->Data().Set(host::param::kCubeSize, size);
    box->SetPosition(centre);
  }
};

const Hall& TheHall() {
  static const Hall hall;
  return hall;
}

void Measure(benchmark::State& state, const BeamBlocked& blocked) {
  const Hall& hall = TheHall();
  double sum = 0;
  for (auto _ : state) {
    // Starting afresh in each pass makes the counter the mean of one pass, not a sum over all of
    // them.
    sum = 0;
    for (const Vector3D& point : hall.points)
      sum += LuxContributionsAtPoint(hall.lit.beams, hall.lit.world_to_beams, point, blocked).total;
  }
  state.counters["mean_lux"] = sum / static_cast<double>(hall.points.size());
}

void WithoutShadows(benchmark::State& state) {
  Measure(state, {});
}
BENCHMARK(WithoutShadows)->Unit(benchmark::kMillisecond);

void WithShadows(benchmark::State& state) {
  const SceneSurfaces surfaces(TheHall().document);
  Measure(state, ShadowsOf(surfaces, TheHall().lit));
}
BENCHMARK(WithShadows)->Unit(benchmark::kMillisecond);

void GatheringTheSurfaces(benchmark::State& state) {
  for (auto _ : state) benchmark::DoNotOptimize(SceneSurfaces(TheHall().document));
}
BENCHMARK(GatheringTheSurfaces)->Unit(benchmark::kMillisecond);

std::vector<LumaTriangle> TrianglesOf(const host::Document& document) {
  std::vector<LumaTriangle> triangles;
  for (const VisibleSurface& surface : VisibleSurfacesOf(document)) {
    const host::Matrix global = surface.mesh->Global();
    const auto point = [&](std::int32_t index) {
      // Points go to world space first and then to the engine's axes, where the beams are.
      return PointToEngine(FromHost(global * surface.mesh->Points()[static_cast<std::size_t>(index)]));
    };
    for (const host::Polygon& polygon : surface.mesh->Polygons()) {
      // Each polygon is cut along a-c. Where c and d are the same point, the second triangle has
      // no area.
      triangles.push_back({point(polygon.a), point(polygon.b), point(polygon.c)});
      triangles.push_back({point(polygon.a), point(polygon.c), point(polygon.d)});
    }
  }
  return triangles;
}

void WithBareRays(benchmark::State& state) {
  const RayScene rays(TrianglesOf(TheHall().document));
  Measure(state, [&](std::size_t, const BeamModel& beam, const Vector3D& point) {
    return rays.Blocks({beam.cone_world.Translation(), point, 1e-6});
  });
}
BENCHMARK(WithBareRays)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace halvo
