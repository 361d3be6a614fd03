// One key typed into the title of a report on 100 projectors, with a picture from each: pages and flow
// composed anew, the editor drawn. Beside it, one plain measuring of every text on those pages.
#include <benchmark/benchmark.h>

#include "report/window/editor_view.h"
#include "rules/report/demo_report.h"
#include "rules/report/report_text.h"
#include "selftest/sample_scene.h"

namespace halvo {
namespace {

class QuietHost final : public ReportEditorHost {
  void ReportChanged(std::int32_t) override {}
  void Command(EditorCommand, std::int32_t) override {}
  void RedrawEditor() override {}
  std::int32_t PopupMenu(const std::vector<std::string>&) override { return 0; }
};

ReportScene LargeScene() {
  ReportScene scene = MakeSampleScene();
  while (scene.projectors.size() < 100) {
    ReportProjectorRow row = scene.projectors[scene.projectors.size() % 4];
    row.label = "P" + std::to_string(scene.projectors.size() + 1);
    row.key = "proj:" + row.label;
    scene.cameras.push_back(CameraOf(row));
    scene.projectors.push_back(row);
  }
  return scene;
}

// All pictures that the report asks for, as if they had just been rendered.
void Render(ReportRenderQueue& queue, const ReportDocument& report, const ReportScene& scene) {
  QueueMissingFrames(queue, report, scene);
  for (QueuedFrame& frame : std::exchange(queue.waiting, {})) {
    auto picture = host::Bitmap::Create(frame.width, frame.height);
    queue.rendered.push_back({std::move(frame), std::move(picture)});
  }
}

void BM_MeasureTexts(benchmark::State& state) {
  const ReportScene scene = LargeScene();
  const ReportPages report = ComposeReportPages(MakeDemoReport(scene), scene);
  for (auto _ : state) {
    double width = 0;
    for (const ReportPage& page : report.pages) {
      for (const PageItem& item : page.items) width += MeasureTextWidth(item.text, item.bold, item.size);
    }
    benchmark::DoNotOptimize(width);
  }
}
BENCHMARK(BM_MeasureTexts)->Unit(benchmark::kMillisecond);

void BM_Keystroke(benchmark::State& state) {
  const ReportScene scene = LargeScene();
  ReportDocument report = MakeDemoReport(scene);
  report.sections.front().blocks.push_back(NewReportBlock(report, BlockKind::kAllProjectors));
  ReportRenderQueue queue;
  Render(queue, report, scene);
  QuietHost host;
  PageCanvas canvas;
  ReportEditorView view;
  BindReportEditor(view, report, scene, queue, host);
  for (auto _ : state) {
    report.title.back() ^= 1;
    ComposeReportEditor(view);
    if (!BeginPageCanvas(canvas, 1332, 1212)) state.SkipWithError("no canvas");
    DrawReportEditor(view, canvas, 1332, 1212, 1);
    EndPageCanvas(canvas);
  }
}
BENCHMARK(BM_Keystroke)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace halvo
