// The first light reading after a scene of 500 projectors was copied, as a render copies it, beside casting
// the same ray once everything is ready.
#include <benchmark/benchmark.h>

#include "illumination/scene_lux.h"
#include "projector/generator/projector_generator.h"
#include "projectordatabase/catalogue/loader.h"
#include "projectordatabase/catalogue/service.h"
#include "rules/projector/parameters.h"

namespace halvo {
namespace {

constexpr host::Vector kPoint{50, 20, 600};

struct Rows {
  host::Document document;

  // The type has to be registered before NewObject can make a projector of it, and the database
  // candidates are set before the first evaluation.
  Rows() {
    RegisterProjectorGenerator();
    quern::SharedDatabaseService().SetDatabaseCandidates({quern::DefaultProjectorDatabasePath()});
    for (int i = 0; i < 500; ++i) {
      host::Object* projector = document.InsertObject(host::NewObject(kCustomProjectorType));
      projector->Data().Set(param::kSource, std::int32_t{0});
      projector->Data().Set(param::kProjectorId, std::int32_t{3});
      // Rows of 25: projector 26 is the second in the second row, at (200, 100, 0).
      projector->SetPosition({i % 25 * 200.0, i / 25 * 100.0, 0});
    }
    document.Evaluate();
  }
};

host::Document& TheRows() {
  // Never destroyed, so the document doesn't depend on the order in which static objects end.
  static Rows& rows = *new Rows;
  return rows.document;
}

void FirstReadingInACopy(benchmark::State& state) {
  for (auto _ : state) {
    // The copy and its evaluation are left out of the time. Each pass needs a new copy and a new
    // meter, because a reading leaves them prepared for the next one.
    state.PauseTiming();
    const auto copy = TheRows().CopyForRender();
    copy->Evaluate();
    LuxEvaluator meter;
    state.ResumeTiming();
    EvaluateLuxAtPoint(meter, *copy, kPoint, true);
    benchmark::DoNotOptimize(meter.total);
  }
}
BENCHMARK(FirstReadingInACopy)->Unit(benchmark::kMillisecond);

void NextReading(benchmark::State& state) {
  LuxEvaluator meter;
  // This reading isn't timed; it gets the meter and the scene ready, so that the loop measures
  // repeated readings only.
  EvaluateLuxAtPoint(meter, TheRows(), kPoint, true);
  for (auto _ : state) EvaluateLuxAtPoint(meter, TheRows(), kPoint, true);
}
BENCHMARK(NextReading)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace halvo
