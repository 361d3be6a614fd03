// A step of a drag in the viewport, with all that follows until the next picture: one projector alone, and
// the same among a hundred. A frame lasts 16 ms.
#include <benchmark/benchmark.h>

#include "host/application.h"
#include "host/border.h"
#include "host/document.h"
#include "host/viewport.h"
#include "projector/generator/projector_generator.h"
#include "projector/handles/drag_start.h"
#include "projector/handles/handle_drag_steps.h"
#include "projectordatabase/catalogue/loader.h"
#include "projectordatabase/catalogue/service.h"
#include "rules/projector/parameters.h"

namespace halvo {
namespace {

host::Object& AddProjector(host::Document& document, int number) {
  host::Object* projector = document.InsertObject(host::NewObject(kCustomProjectorType));
  projector->EditParameter(param::kSource, int32_t{0});
  projector->EditParameter(param::kProjectorId, int32_t{3});
  projector->SetPosition({number * 100.0, 0, 0});
  return *projector;
}

// Arguments: the handle, and how many projectors there are.
void DragStep(benchmark::State& run) {
  static const bool registered = RegisterProjectorGenerator();
  benchmark::DoNotOptimize(registered);
  quern::SharedDatabaseService().SetDatabaseCandidates({quern::DefaultProjectorDatabasePath()});
  quern::SetCurrentWork(host::Operation::Current);  // as the module does: one look at its file for each
  const int handle = static_cast<int>(run.range(0));
  host::Document& document = *host::OpenDocument(std::make_unique<host::Document>());
  host::SetActiveDocument(&document);
  host::Object& projector = AddProjector(document, 0);
  for (int i = 1; i < run.range(1); ++i) AddProjector(document, i);
  document.SetActiveObject(&projector);
  host::RedrawViews();

  const Projector taken = AsProjector(projector).value();
  TakeHandle(taken, document.ActiveView(), handle, 600, 300);
  int step = 0;
  for (auto _ : run) {
    ++step;
    DragHandle(taken, handle, 600 + step % 40, 300 - step % 30, 0);
    host::RedrawViews();
  }
  host::CloseDocument(&document);
  quern::SetCurrentWork(nullptr);
}
BENCHMARK(DragStep)
    ->ArgNames({"handle", "projectors"})
    ->ArgsProduct({{placement_handle::kProjector, placement_handle::kScreenPoint,
                    placement_handle::kScreenWidth, placement_handle::kLensShift, placement_handle::kBanking},
                   {1, 100}})
    ->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace halvo
