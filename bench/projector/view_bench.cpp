// Painting a view of many projectors with everything that they draw into it, beside the same view without the
// drawing; and finding out what lies under the mouse.
#include <benchmark/benchmark.h>

#include <map>

#include "host/bitmap.h"
#include "host/border.h"
#include "host/document.h"
#include "host/viewport.h"
#include "projector/generator/projector_generator.h"
#include "projectordatabase/catalogue/loader.h"
#include "projectordatabase/catalogue/service.h"
#include "rules/projector/parameters.h"

namespace halvo {
namespace {

// In rows, each with a picture of 8 m on the same wall.
host::View& ViewOf(std::int64_t projectors) {
  static auto& documents = *new std::map<std::int64_t, std::unique_ptr<host::Document>>;
  std::unique_ptr<host::Document>& document = documents[projectors];
  if (!document) {
    RegisterProjectorGenerator();
    quern::SharedDatabaseService().SetDatabaseCandidates({quern::DefaultProjectorDatabasePath()});
    document = std::make_unique<host::Document>();
    for (std::int64_t i = 0; i < projectors; ++i) {
      host::Object* projector = document->InsertObject(host::NewObject(kCustomProjectorType));
      projector->Data().Set(param::kSource, std::int32_t{0});
      projector->Data().Set(param::kProjectorId, std::int32_t{3});
      projector->Data().Set(param::kScreenWidth, 800.0);
      projector->Data().Set(param::kDrawUnselected, true);
      projector->Data().Set(param::kShowThrowScale, true);
      projector->SetPosition({static_cast<double>(i % 25) * 200, static_cast<double>(i / 25) * 100, 0});
    }
    document->Evaluate();
    document->ActiveView().frame = {0, 0, 1280, 720};
    document->ActiveView().ShowAll();
  }
  return document->ActiveView();
}

void PaintBodiesAlone(benchmark::State& state) {
  const host::View& drawn = ViewOf(state.range(0));
  host::View& view = drawn.GetDocument().AddView();
  view.CopySettings(drawn);
  for (auto _ : state) benchmark::DoNotOptimize(view.Paint());
}
BENCHMARK(PaintBodiesAlone)->Arg(100)->Arg(500)->Unit(benchmark::kMillisecond)->UseRealTime();

void PaintWithDrawing(benchmark::State& state) {
  host::View& view = ViewOf(state.range(0));
  view.Draw();
  for (auto _ : state) benchmark::DoNotOptimize(view.Paint());
}
BENCHMARK(PaintWithDrawing)->Arg(100)->Arg(500)->Unit(benchmark::kMillisecond)->UseRealTime();

// What the user waits for with all projectors selected: cards, handles and beams, and the picture with them.
void DrawAndPaintSelected(benchmark::State& state) {
  host::View& view = ViewOf(state.range(0));
  host::Document& document = view.GetDocument();
  for (host::Object* object = document.FirstObject(); object; object = object->Next()) {
    object->SetBits(host::bit::kSelected);
  }
  for (auto _ : state) {
    view.Draw();
    benchmark::DoNotOptimize(view.Paint());
  }
  document.SetActiveObject(nullptr);
}
BENCHMARK(DrawAndPaintSelected)->Arg(100)->Arg(500)->Unit(benchmark::kMillisecond)->UseRealTime();

void Draw(benchmark::State& state) {
  host::View& view = ViewOf(state.range(0));
  for (auto _ : state) view.Draw();
}
BENCHMARK(Draw)->Arg(100)->Arg(500)->Unit(benchmark::kMillisecond)->UseRealTime();

// On a network folder it takes half a millisecond to look at the catalogue's time.
void EvaluateAllAnew(benchmark::State& state) {
  quern::SetCurrentWork(state.range(1) ? host::Operation::Current : nullptr);
  host::Document& document = ViewOf(state.range(0)).GetDocument();
  for (auto _ : state) {
    for (host::Object* object = document.FirstObject(); object; object = object->Next()) {
      object->MarkChanged(host::change::kData);
    }
    document.Evaluate();
  }
  quern::SetCurrentWork(nullptr);
}
BENCHMARK(EvaluateAllAnew)
    ->ArgNames({"projectors", "once"})
    ->Args({100, 0})
    ->Args({100, 1})
    ->Unit(benchmark::kMillisecond);

void Pick(benchmark::State& state) {
  const host::View& view = ViewOf(state.range(0));
  for (auto _ : state) benchmark::DoNotOptimize(view.Pick(640, 360));
}
BENCHMARK(Pick)->Arg(100)->Arg(500)->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace
}  // namespace halvo
