/*
 * Writes a scene's report as PDF without the window, blocking until its frames are rendered. A
 * file named on the command line waits in pending_file until RunReportExport marks the program as
 * started; options parsed later are carried out at once.
 */
#include "report/window/report_export.h"

#include <chrono>
#include <string_view>
#include <thread>
#include <utility>

#include "host/application.h"
#include "host/console.h"
#include "host/module.h"
#include "report/document/report_storage.h"
#include "report/document/scene_data.h"
#include "report/pages/frame_maker.h"
#include "report/pages/pdf_report.h"
#include "report/pages/render_queue.h"
#include "rules/report/demo_report.h"

namespace halvo {
namespace {

std::string pending_file;
bool program_started = false;

// The fallback is only returned, not stored in the document. Its view of all projectors gets two
// columns for up to two projectors and three from the third on.
ReportDocument ReportOf(const host::Document& document, const ReportScene& scene) {
  ReportDocument report;
  if (ReadReportFromDocument(document, report)) return report;
  report = MakeDemoReport(scene);
  ReportBlock views = NewReportBlock(report, BlockKind::kAllProjectors);
  views.allsolo = true;
  views.vpcols = scene.projectors.size() < 3 ? 2 : 3;
  report.sections.front().blocks.push_back(std::move(views));
  return report;
}

}  // namespace

bool ExportSceneReport(const host::Document& document, const host::Location& file, std::string& error) {
  const ReportScene scene = CollectReportScene(document);
  const ReportDocument report = ReportOf(document, scene);
  ReportRenderQueue queue;
  QueueMissingFrames(queue, report, scene);
  FrameMaker maker;
  while (!queue.waiting.empty()) {
    // Sleeps only when a step brought nothing new, so that waiting for a render doesn't keep a
    // processor busy.
    if (!maker.Advance(document, queue)) std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  const auto tell = [](const std::string& text) { host::WriteConsole("report", "[Report] @", {text}); };
  for (const std::string& failure : maker.Errors()) tell(failure);
  const ReportPages pages = ComposeReportPages(report, scene, StatesOf(queue));
  if (!WritePdfReport(file, pages, report, PicturesOf(queue), error)) return false;
  if (const std::string remarks = RemarksOnExport(queue, report, scene, pages); !remarks.empty())
    tell(remarks);
  return true;
}

bool ParseReportExportOption(int count, const char* const* arguments) {
  constexpr std::string_view kOption = "-lv_report_pdf";
  // Stops one short of the end because the option needs a value after it. If it is given twice,
  // the last file counts.
  for (int i = 0; i + 1 < count; ++i) {
    if (arguments[i] && arguments[i] == kOption && arguments[i + 1]) pending_file = arguments[i + 1];
  }
  // Read before the export runs, as RunReportExport empties pending_file.
  const bool is_wanted = !pending_file.empty();
  if (program_started && is_wanted && !RunReportExport()) host::ReportFailedRun();
  return is_wanted;
}

bool RunReportExport() {
  program_started = true;
  // Taken out at once, so a second call doesn't write the same file again.
  const std::string file = std::exchange(pending_file, {});
  const host::Document* const document = host::ActiveDocument();
  if (file.empty() || !document) return false;
  std::string error;
  if (ExportSceneReport(*document, file, error)) return true;
  host::WriteConsole("report", "[Report] @: @", {file, error});
  return false;
}

}  // namespace halvo
