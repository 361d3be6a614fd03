// An edit of one projector, with all that follows in its document, beside 99 others and alone. The others may
// cost a hash each.
#include <benchmark/benchmark.h>

#include "headless/program.h"
#include "headless/script.h"
#include "host/application.h"
#include "host/document.h"
#include "host/main_loop.h"
#include "interaction/projector_scene_hook.h"
#include "projector/generator/projector_generator.h"
#include "projectordatabase/catalogue/loader.h"
#include "projectordatabase/catalogue/service.h"
#include "rules/projector/parameters.h"
#include "shader/test_pattern_shader.h"
#include "small_objects/small_objects.h"
#include "windows/gadgets/projector_gadgets.h"

namespace halvo {
namespace {

// Keeps a document with a grid of projectors and times what follows a change in it. The
// constructor registers the plug-ins, fills the document and lets it settle; Edit then changes the
// last projector's width and calls Follow, which evaluates the document and runs what is pending.
// EditAmong times Edit, and EvaluateUnchanged times Follow with nothing edited. At least one
// projector is needed, since the edited one is set only in the filling loop.
class Hall {
 public:
  explicit Hall(std::int64_t projectors) {
    // Every benchmark run builds its own Hall, but registration happens once per process. The
    // chain stops at the first plug-in that is refused.
    static const bool registered = RegisterProjectorGadgets() && RegisterProjectorGenerator() &&
                                   RegisterProjectorSceneHook() && RegisterTestPatternShader() &&
                                   RegisterOpenBox() && RegisterLensGenerator() && RegisterFrameObject();
    if (!registered) throw std::runtime_error("the host refused a plug-in");
    quern::SharedDatabaseService().SetDatabaseCandidates({quern::DefaultProjectorDatabasePath()});
    document_ = std::make_unique<host::Document>();
    host::SetActiveDocument(document_.get());
    for (std::int64_t i = 0; i < projectors; ++i) {
      projector_ = document_->InsertObject(host::NewObject(kCustomProjectorType));
      projector_->EditParameter(param::kSource, std::int32_t{0});
      projector_->EditParameter(param::kProjectorId, std::int32_t{3});
      // Ten to a row, 300 apart: i = 37 stands at x = 2100, y = 900.
      projector_->SetPosition({300.0 * static_cast<double>(i % 10), 300.0 * static_cast<double>(i / 10), 0});
    }
    // Only the last projector inserted, the one that Edit works on, gets this mode.
    projector_->EditParameter(param::kOpticsMode, std::int32_t{1});
    for (int i = 0; i < 6; ++i) {
      Follow();
      script_.Advance(600);
    }
  }

  // The image gets as wide as asked, and the machine is built anew.
  void Edit(double width) {
    projector_->EditParameter(param::kScreenWidth, width);
    Follow();
  }
  void Follow() {
    document_->Evaluate();
    host::RunPending();
  }

 private:
  host::Script script_;
  std::unique_ptr<host::Document> document_;
  host::Object* projector_ = nullptr;
};

void EditAmong(benchmark::State& state) {
  Hall hall(state.range(0));
  double width = 400;
  // The width climbs from 401 to 500 and then starts over at 400, so no pass repeats the width of
  // the one before.
  for (auto _ : state) hall.Edit(width = width < 500 ? width + 1 : 400);
}
BENCHMARK(EditAmong)->Arg(1)->Arg(10)->Arg(100)->Unit(benchmark::kMicrosecond);

void EvaluateUnchanged(benchmark::State& state) {
  Hall hall(state.range(0));
  for (auto _ : state) hall.Follow();
}
BENCHMARK(EvaluateUnchanged)->Arg(1)->Arg(100)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace halvo
