// The projector manager with 200 projectors in the scene. Each step of a drag changes the projector, builds
// the rows anew and redraws the window, all within a frame (some 16 ms). Beside it, what the scene alone
// costs.
#include <benchmark/benchmark.h>

#include "headless/gestures.h"
#include "headless/script.h"
#include "host/application.h"
#include "projector/generator/projector_generator.h"
#include "projector/handles/manager_services.h"
#include "projectordatabase/catalogue/loader.h"
#include "projectordatabase/catalogue/service.h"
#include "rules/projector/parameters.h"
#include "windows/gadgets/projector_gadgets.h"
#include "windows/manager/projector_manager_dialog.h"

namespace halvo {
namespace {

constexpr int kProjectors = 200;
constexpr int32_t kWindow = 1;

class Hall {
 public:
  // All of this happens before the timed loops: the gadgets and the generator are registered, the
  // database is chosen, and the document is filled, evaluated once and made active.
  Hall() {
    RegisterProjectorGadgets();
    RegisterProjectorGenerator();
    quern::SharedDatabaseService().SetDatabaseCandidates({quern::DefaultProjectorDatabasePath()});
    document = std::make_unique<host::Document>();
    for (int i = 0; i < kProjectors; ++i) {
      host::Object* projector = document->InsertObject(host::NewObject(kCustomProjectorType));
      projector->SetName("Projector " + std::to_string(i));
      projector->Data().Set(param::kProjectorId, int32_t{5});
      // Whole division puts twenty projectors in a group: 0 to 19 in "Wall 0", 180 to 199 in "Wall
      // 9".
      projector->Data().Set(param::kGroupName, "Wall " + std::to_string(i / 20));
    }
    document->Evaluate();
    host::SetActiveDocument(document.get());
  }

  // Declared ahead of the document, so it is destroyed after it.
  host::Script user;
  std::unique_ptr<host::Document> document;
};

void BM_StepWithoutTheManager(benchmark::State& state) {
  Hall hall;
  double width = 300;
  for (auto _ : state) {
    // The width swaps between 301 and 300, so each step is a real change.
    SetProjectorImageWidth(*hall.document->FirstObject(), width = 601 - width);
    host::RedrawViews();
  }
}
BENCHMARK(BM_StepWithoutTheManager)->Unit(benchmark::kMicrosecond);

void BM_ManagerDragStep(benchmark::State& state) {
  Hall hall;
  ProjectorManagerDialog manager;
  manager.Open(kWindow, {500, 560});
  constexpr int kSteps = 50;
  std::vector<host::PathStep> path;
  // The pointer swaps between 458 and 459, so no step repeats the place before it.
  for (int i = 0; i < kSteps; ++i) path.push_back({457 + 1 + i % 2, 43});
  for (auto _ : state) host::Press(manager, ProjectorManagerDialog::kRows, {457, 43}, {.path = path});
  // One iteration is a whole drag of 50 steps, so its time is that of 50 frames; this counter
  // gives steps per second.
  state.counters["steps"] = benchmark::Counter(kSteps, benchmark::Counter::kIsIterationInvariantRate);
}
BENCHMARK(BM_ManagerDragStep)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace halvo
