// The pictures of a report, one from each projector of a row of them. Beside it, one evaluation of that
// scene.
#include <benchmark/benchmark.h>

#include <map>
#include <thread>

#include "interaction/projector_scene_hook.h"
#include "projector/generator/projector_generator.h"
#include "projectordatabase/catalogue/loader.h"
#include "projectordatabase/catalogue/service.h"
#include "report/document/scene_data.h"
#include "report/pages/frame_maker.h"
#include "rules/projector/parameters.h"
#include "shader/test_pattern_shader.h"
#include "small_objects/small_objects.h"

namespace halvo {
namespace {

// Builds rows of projectors in front of a wall and times the making of the report's pictures from
// them, beside a plain evaluation of the row. RowOf fills a document through Add at the first
// request for a size and hands out the same one afterwards. BM_EvaluateRow works on copies of it;
// BM_FramesOfRow collects the scene once, then queues the frames and drives a FrameMaker until
// none is waiting.
void Add(host::Document& document, std::int32_t type, const host::Vector& place,
         const host::Container& data) {
  auto object = host::NewObject(type);
  object->SetPosition(place);
  for (const auto& [id, value] : data) object->Data().Set(id, value);
  document.InsertObject(std::move(object));
}

// Each has its own 5 m of the wall.
host::Document& RowOf(std::int64_t projectors) {
  // Never deleted, so the documents aren't torn down among the other statics at exit. Map entries
  // don't move, which keeps references to them valid as more sizes are added.
  static auto& documents = *new std::map<std::int64_t, std::unique_ptr<host::Document>>;
  std::unique_ptr<host::Document>& document = documents[projectors];
  if (document) return *document;
  // The lookup above has already added the new entry, so a size of 1 means the first document of
  // this process, the moment to register.
  if (documents.size() == 1) {
    RegisterProjectorGenerator();
    RegisterProjectorSceneHook();
    RegisterOpenBox();
    RegisterTestPatternShader();
  }
  quern::SharedDatabaseService().SetDatabaseCandidates({quern::DefaultProjectorDatabasePath()});
  document = std::make_unique<host::Document>();
  constexpr std::int32_t kCubeSize = 1100;
  host::Container wall;
  // The wall spans x from 0 to 500 per projector: for 10 it is 5000 wide around x = 2500, and the
  // last projector stands at 4750. A picture 400 wide fits into its share of 500.
  wall.Set(kCubeSize, host::Vector(500.0 * static_cast<double>(projectors), 800, 20));
  Add(*document, host::type::kCube, {250.0 * static_cast<double>(projectors), 200, 1000}, wall);
  for (std::int64_t i = 0; i < projectors; ++i) {
    host::Container data;
    data.Set(param::kSource, std::int32_t{0});
    data.Set(param::kProjectorId, std::int32_t{3});
    data.Set(param::kScreenWidth, 400.0);
    Add(*document, kCustomProjectorType, {250 + 500.0 * static_cast<double>(i), 200, 400}, data);
  }
  document->Evaluate();
  return *document;
}

void BM_EvaluateRow(benchmark::State& state) {
  const host::Document& document = RowOf(state.range(0));
  // Each pass evaluates a copy of its own and leaves the shared document alone; making the copy is
  // part of the time.
  for (auto _ : state) document.CopyForRender()->Evaluate();
}
BENCHMARK(BM_EvaluateRow)->Arg(10)->Arg(100)->Unit(benchmark::kMillisecond)->UseRealTime();

void BM_FramesOfRow(benchmark::State& state) {
  const host::Document& document = RowOf(state.range(0));
  const ReportScene scene = CollectReportScene(document);
  ReportDocument report;
  ReportBlock views = NewReportBlock(report, BlockKind::kAllProjectors);
  views.vpcols = 3;
  for (auto _ : state) {
    // The queue and the maker are new in each pass, so neither carries pictures over from the
    // last.
    ReportRenderQueue queue;
    QueueBlockFrames(queue, views, scene);
    FrameMaker maker;
    while (!queue.waiting.empty()) {
      // A false result leads to a pause of a millisecond, which keeps the loop from spinning.
      if (!maker.Advance(document, queue)) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    if (!maker.Errors().empty()) state.SkipWithError(maker.Errors()[0].c_str());
  }
}
// Sleeping takes no processor time, so only the wall clock shows how long the pictures take.
BENCHMARK(BM_FramesOfRow)->Arg(10)->Arg(100)->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace
}  // namespace halvo
