// A solve for a projector with 10 lenses, beside the bare arithmetic of its formulas: each of the 20 formulas
// once for every one of the ten widths and ranges that a solve looks at.
#include "engine/lens/optics.h"

#include <benchmark/benchmark.h>

#include <cmath>
#include <string>

namespace halvo {
namespace {

constexpr int kLenses = 10;
constexpr int kEvaluations = 10;

std::vector<quern::LensRelation> Lenses() {
  std::vector<quern::LensRelation> lenses(kLenses);
  for (int i = 0; i < kLenses; ++i) {
    quern::LensRelation& lens = lenses[static_cast<std::size_t>(i)];
    const std::string low = "0," + std::to_string(i + 1);
    lens.IdProjector = 1;
    lens.IdLens = i + 1;
    lens.CommercialRatioMin = 0.5 * (i + 1);
    lens.CommercialRatioMax = 0.5 * (i + 1) + 0.45;
    lens.FormulaRatioLWSW = "(" + low + "*5*SW-0,021)/SW";
    lens.FormulaRatioLTSW = "(" + low + "*5*SW+0,45*SW-0,034)/SW";
    lens.FormulaRatioLWL = "L/((L+0,021)/(" + low + "*5))";
    lens.FormulaRatioLTL = "L/((L+0,034)/(" + low + "*5+0,45))";
  }
  return lenses;
}

void BareArithmetic(benchmark::State& state) {
  double width = 4;
  double factors[kLenses];
  for (int i = 0; i < kLenses; ++i) factors[i] = 0.1 * (i + 1);
  benchmark::DoNotOptimize(factors);
  for (auto _ : state) {
    for (int k = 0; k < kEvaluations; ++k) {
      benchmark::DoNotOptimize(width);
      for (const double factor : factors) {
        double wide = (factor * 5 * width - 0.021) / width;
        double tele = (factor * 5 * width + 0.45 * width - 0.034) / width;
        benchmark::DoNotOptimize(wide);
        benchmark::DoNotOptimize(tele);
      }
    }
  }
}
BENCHMARK(BareArithmetic);

OpticsState Projector() {
  OpticsState projector;
  projector.matrix_v = 1200;
  projector.lumens = 20000;
  projector.relations = Lenses();
  projector.projector_id = 1;
  projector.database_mode = projector.database_ready = true;
  projector.spec_lens_id = projector.node_lens_id = 3;
  return projector;
}

// The width fits the lenses as it is.
void SolveOfAFittingWidth(benchmark::State& state) {
  const OpticsState projector = Projector();
  OpticsRequest request;
  request.width = 400;
  request.measured_distance = 700;
  for (auto _ : state) benchmark::DoNotOptimize(SolveOptics(projector, request));
}
BENCHMARK(SolveOfAFittingWidth);

// The ratio falls between two lenses, so the width moves until the nearer one makes it.
void SolveBetweenTwoLenses(benchmark::State& state) {
  const OpticsState projector = Projector();
  OpticsRequest request;
  request.width = 400;
  request.measured_distance = 400 * 1.97;
  for (auto _ : state) benchmark::DoNotOptimize(SolveOptics(projector, request));
}
BENCHMARK(SolveBetweenTwoLenses);

void ParsingAllFormulas(benchmark::State& state) {
  const auto lenses = Lenses();
  for (auto _ : state) benchmark::DoNotOptimize(LensThrowList(lenses));
}
BENCHMARK(ParsingAllFormulas);

}  // namespace
}  // namespace halvo
