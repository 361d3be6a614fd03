// What a scene full of projectors costs at each evaluation: those that nobody touched, beside one that
// builds.
#include <benchmark/benchmark.h>

#include "host/document.h"
#include "host/viewport.h"
#include "projector/generator/projector_generator.h"
#include "projectordatabase/catalogue/loader.h"
#include "projectordatabase/catalogue/service.h"
#include "rules/projector/parameters.h"

namespace halvo {
namespace {

// Puts one catalogue projector into a document and times what it costs from then on.
// SampleProjector evaluates the document once, so each benchmark begins after the first build; the
// reference it returns lasts only as long as that document. Rebuilt and Untouched time an
// evaluation with and without a change, while Drawn and ModelLookup time the view's drawing and a
// lookup of the model, with no call to Evaluate in their loops.
host::Object& SampleProjector(host::Document& document) {
  static const bool registered = RegisterProjectorGenerator();
  benchmark::DoNotOptimize(registered);
  quern::SharedDatabaseService().SetDatabaseCandidates({quern::DefaultProjectorDatabasePath()});
  host::Object* projector = document.InsertObject(host::NewObject(kCustomProjectorType));
  projector->EditParameter(param::kSource, int32_t{0});
  projector->EditParameter(param::kProjectorId, int32_t{3});
  document.SetActiveObject(projector);
  document.Evaluate();
  return *projector;
}

void Rebuilt(benchmark::State& state) {
  host::Document document;
  host::Object& projector = SampleProjector(document);
  for (auto _ : state) {
    // Evaluate has already run on this projector, so without the mark each pass would measure the
    // same as Untouched.
    projector.MarkChanged(host::change::kData);
    document.Evaluate();
  }
}
BENCHMARK(Rebuilt);

void Untouched(benchmark::State& state) {
  host::Document document;
  SampleProjector(document);
  for (auto _ : state) document.Evaluate();
}
BENCHMARK(Untouched);

void Drawn(benchmark::State& state) {
  host::Document document;
  SampleProjector(document);
  for (auto _ : state) document.ActiveView().Draw();
}
BENCHMARK(Drawn);

void ModelLookup(benchmark::State& state) {
  host::Document document;
  host::Object& projector = SampleProjector(document);
  for (auto _ : state) benchmark::DoNotOptimize(StateOf(projector)->model.Resolve(projector.Data()));
}
BENCHMARK(ModelLookup);

}  // namespace
}  // namespace halvo
