// The optics info pass, which runs at every step of a drag, beside the solve that it can't do without.
#include "rules/windows/optics_info.h"

#include <benchmark/benchmark.h>

#include <string>

namespace halvo {
namespace {

// Times SolveOpticsInfo, for a single projector and for a stack, against SolveOptics alone. All
// three benchmarks work on a Scene made by hand: one projector, ten lenses, and parameters that
// choose lens 3. Solve prepares its state and request ahead of the loop, so only the solver itself
// is timed.
constexpr int kLenses = 10;

// sources points at spec in the same object, so a Scene must stay where it was built: a copy would
// still point into the original.
struct Scene {
  Scene() {
    catalogue.Projectors.resize(1);
    catalogue.Projectors[0].IdProjector = 1;
    catalogue.Projectors[0].MatrixH = 1920;
    catalogue.Projectors[0].MatrixV = 1200;
    for (int i = 1; i <= kLenses; ++i) {
      quern::LensRelation& lens = catalogue.Relations.emplace_back();
      lens.IdProjector = 1;
      lens.IdLens = i;
      // The ranges leave a gap between lenses: lens 3 covers 1.5 to 1.95, and lens 4 starts at 2.
      lens.CommercialRatioMin = 0.5 * i;
      lens.CommercialRatioMax = 0.5 * i + 0.45;
      lens.FormulaRatioLWSW = "(0," + std::to_string(i) + "*5*SW-0,021)/SW";
      lens.FormulaRatioLTSW = "(0," + std::to_string(i) + "*5*SW+0,45*SW-0,034)/SW";
    }
    // Comes after the last row is added and before NodeLensRelations asks for the lenses of
    // projector 1.
    IndexCatalogueRows(catalogue);

    spec.projector_found = true;
    spec.lens_id = 3;
    spec.image_circle = {{-1, -0.5}, {-0.5, -1}, {0.5, -1}, {1, -0.5},
                         {1, 0.5},   {0.5, 1},   {-0.5, 1}, {-1, 0.5}};
    sources = {&spec, NodeLensRelations(&catalogue, 1)};

    p.projector_id = 1;
    p.lens_id = 3;
    p.optics_mode = 1;
    p.screen_width = p.asked_width = 400;
    p.measured_distance = 700;
    // Equals 700 / 400, the distance over the width, and lies within the range of lens 3.
    p.throw_ratio = 1.75;
  }

  quern::ProjectorDatabase catalogue{"bench"};
  ProjectorSpec spec;
  ProjectorSources sources;
  ProjectorParameters p;
};

void Solve(benchmark::State& state) {
  const Scene scene;
  const OpticsState optics = BuildOpticsState(scene.p, scene.sources);
  const OpticsRequest request = BuildOpticsRequest(scene.p);
  for (auto _ : state) benchmark::DoNotOptimize(SolveOptics(optics, request));
}
BENCHMARK(Solve);

void InfoPass(benchmark::State& state) {
  Scene scene;
  for (auto _ : state) {
    benchmark::DoNotOptimize(SolveOpticsInfo(scene.p, scene.sources, &scene.catalogue));
  }
}
BENCHMARK(InfoPass);

void InfoPassOfAStack(benchmark::State& state) {
  Scene scene;
  scene.p.stacking = true;
  scene.p.stack_units = scene.p.stack_units_cross = 3;
  for (auto _ : state) {
    benchmark::DoNotOptimize(SolveOpticsInfo(scene.p, scene.sources, &scene.catalogue));
  }
}
BENCHMARK(InfoPassOfAStack);

}  // namespace
}  // namespace halvo
