/*
 * Renders a handful of small frames from a loaded scene and records whether pictures came back and
 * how long they took. ProbeRenders sends the first projector through each renderer setting, then
 * through test pattern on and off, and last renders the view from the top. Outcomes go to the
 * results as notes that can't fail the run, except for the comparison of pattern and content,
 * which is a counted check. OpenWindowOnScene takes over the document itself, so it has to come
 * after the probes, which only borrow it.
 */
#include "selftest/checks.h"

#include <utility>

#include "host/application.h"
#include "host/clock.h"
#include "report/pages/frame_render.h"
#include "report/window/report_dialog.h"
#include "rules/report/report_document.h"
#include "rules/report/report_text.h"

namespace halvo {
namespace {

// Holds for one frame, not for the whole probe. Seven frames are rendered in all, so if each used
// up its limit they would take 7 x 45 = 315 seconds.
constexpr double kTimeout = 45;  // seconds

struct RenderProbe {
  const char* name;
  std::int32_t quality;
  std::int32_t renderer;
  bool test_pattern;
};
// Two renderer settings, each with content and with the test pattern. A row's place gives the
// number of its picture, so the third row ends up in probe_3.png, and reordering the rows renames
// the files.
constexpr RenderProbe kRenderProbeTable[] = {
    {"standard renderer, content", kRealisticQuality, 0, false},
    {"viewport renderer, content", 0, -1, false},
    {"standard renderer, test pattern", kRealisticQuality, 0, true},
    {"viewport renderer, test pattern", 0, -1, true},
};

const char* Outcome(const std::unique_ptr<host::Bitmap>& picture) {
  return picture ? "picture" : "no picture";
}

// Gives an empty string when there is no error, so callers can append the result without a test of
// their own.
std::string AfterDashes(const std::string& error) {
  return error.empty() ? "" : " -- " + error;
}

void ProbeEngines(SelfTestResults& results, const host::Location& folder, const host::Document& document,
                  const ReportProjectorRow& row, const ProgressLine& progress) {
  int number = 0;
  for (const RenderProbe& probe : kRenderProbeTable) {
    ++number;
    // Written before the render starts, so if the render never returns, the last progress line
    // names the probe that was running.
    progress(std::string("probe ") + probe.name + " from " + row.label);
    FrameRequest request{.source_key = row.key, .width = 320, .height = 200, .quality = probe.quality};
    request.renderer = probe.renderer;
    if (probe.test_pattern) request.test_pattern_keys = {row.key};
    const double start = host::Milliseconds();
    std::string error;
    const auto picture = RenderReportFrame(document, request, kTimeout, error);
    // The time is taken here, before the picture is saved, so writing the PNG doesn't count.
    const std::string outcome =
        std::string(Outcome(picture)) + " in " + RbFixed(SecondsSince(start), 2) + " s";
    progress("  " + outcome + AfterDashes(error));
    // A note and not a check: a renderer that gives no picture leaves the count of failures as it
    // was.
    AppendNoteLine(results, std::string("probe ") + probe.name + ": " + outcome +
                                (error.empty() ? "" : " (" + error + ")"));
    // Without a picture nothing is saved, and the numbering still moves on, so a gap in the files
    // shows which probe failed.
    SaveBitmapAsPng(picture.get(), folder / ("probe_" + std::to_string(number) + ".png"));
  }
}

// Renders the same view twice, with only the test pattern's state changed between the two, so that
// a difference in the pictures comes from the pattern.
void ProbeTestPattern(SelfTestResults& results, const host::Location& folder, const host::Document& document,
                      const ReportProjectorRow& row, const ProgressLine& progress) {
  progress("probe test pattern on / off from " + row.label);
  FrameRequest request{.source_key = row.key, .width = 320, .height = 200};
  request.test_pattern_keys = {row.key};
  std::string card_error, content_error;
  const auto card = RenderReportFrame(document, request, kTimeout, card_error);
  // Moves the key from the list of patterns switched on to the list of those switched off. Source
  // and size stay as they were.
  std::swap(request.test_pattern_keys, request.test_pattern_off_keys);
  const auto content = RenderReportFrame(document, request, kTimeout, content_error);
  // Both pointers are tested before they are dereferenced for the hashes. A missing picture
  // therefore fails the check, as two equal hashes do.
  AppendCheckLine(results, card && content && PictureHash(*card) != PictureHash(*content),
                  "renders: 'Show test pattern' changes the picture (card vs content)");
  SaveBitmapAsPng(card.get(), folder / "probe_card.png");
  SaveBitmapAsPng(content.get(), folder / "probe_content.png");
  // When both renders fail, the error of the second one is shown.
  progress(card && content ? "  two pictures"
                           : "  missing picture -- " + (content_error.empty() ? card_error : content_error));
}

void ProbeTopView(SelfTestResults& results, const host::Location& folder, const host::Document& document,
                  const ProgressLine& progress) {
  progress("probe top view");
  std::string error;
  const FrameRequest request{.source_key = std::string(kTopViewKey), .width = 480, .height = 300};
  const auto picture = RenderReportFrame(document, request, kTimeout, error);
  // Read straight after the render, because it tells of the last framing only.
  const std::string framing = LastFramingLog();
  progress(std::string("  ") + Outcome(picture) + " -- " + framing + AfterDashes(error));
  AppendNoteLine(results, "probe top view: " + framing);
  SaveBitmapAsPng(picture.get(), folder / "probe_top.png");
}

}  // namespace

void ProbeRenders(SelfTestResults& results, const host::Location& folder, const host::Document& document,
                  const ReportScene& scene, const ProgressLine& progress) {
  // Without a projector there is no row to render from, and the top view is left out as well.
  if (scene.projectors.empty()) return;
  const ReportProjectorRow& first = scene.projectors.front();
  ProbeEngines(results, folder, document, first, progress);
  ProbeTestPattern(results, folder, document, first, progress);
  ProbeTopView(results, folder, document, progress);
}

void OpenWindowOnScene(SelfTestResults& results, const host::Location& folder,
                       std::unique_ptr<host::Document> document, const ProgressLine& progress) {
  progress("opening the Report Builder window");
  // Ownership of the document passes to the host here. The scene has to be the active document
  // before the window opens, since OpenReportDialog isn't told which one to use.
  host::SetActiveDocument(host::OpenDocument(std::move(document)));
  ReportDialog* const dialog = OpenReportDialog();
  AppendCheckLine(results, dialog != nullptr, "window: the Report Builder opens on the scene");
  if (dialog) StartWindowSelfTest(*dialog, folder);
  AppendNoteLine(results, "renders run in the window: see dialog_test.txt and dialog_progress.txt");
}

}  // namespace halvo
