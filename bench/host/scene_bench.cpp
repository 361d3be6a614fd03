// What a designer waits for whenever something in a scene changes: an evaluation in which nothing has to be
// built, beside one that builds everything; and a picture of the scene.
#include <benchmark/benchmark.h>

#include "host/bitmap.h"
#include "host/document.h"
#include "host/viewport.h"

namespace host {
namespace {

void AddCubes(Document& document, int64_t count) {
  for (int64_t i = 0; i < count; ++i) {
    Object* cube = document.InsertObject(NewObject(type::kCube));
    cube->SetPosition({static_cast<double>(i % 20) * 300, 0, static_cast<double>(i / 20) * 300});
    for (int32_t id = 2000; id < 2150; ++id) cube->Data().Set(id, 1.0);  // as many values as a projector has
  }
  document.Evaluate();
}

void EvaluateUnchanged(benchmark::State& state) {
  Document document;
  AddCubes(document, state.range(0));
  for (auto _ : state) document.Evaluate();
}
BENCHMARK(EvaluateUnchanged)->Arg(500);

void EvaluateAfterEveryObjectChanged(benchmark::State& state) {
  Document document;
  AddCubes(document, state.range(0));
  for (auto _ : state) {
    for (Object* object = document.FirstObject(); object; object = object->Next()) {
      object->MarkChanged(change::kData);
    }
    document.Evaluate();
  }
}
BENCHMARK(EvaluateAfterEveryObjectChanged)->Arg(500);

void PaintView(benchmark::State& state) {
  Document document;
  AddCubes(document, state.range(0));
  View& view = document.ActiveView();
  view.ShowAll();
  for (auto _ : state) benchmark::DoNotOptimize(view.Paint());
}
BENCHMARK(PaintView)->Arg(500)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace host
