/*
 * Drives an open report dialog through a complete rendering of the demo report and records how it
 * went. The start function fills the dialog's report, queues its frames and hangs a callback on
 * the dialog's tick; the callback holds the test object through a shared pointer, since the
 * starting function returns long before the rendering ends. Progress is measured by polling the
 * queue for pending frames, not by notifications from it. Once nothing is pending or rendering,
 * the pictures are counted, the editor and the PDF are written out, and the dialog is closed. The
 * number of frames queued at the start is what the later checks compare against.
 */
#include "selftest/checks.h"

#include <memory>
#include <string>

#include "host/clock.h"
#include "report/pages/pdf_report.h"
#include "report/window/report_dialog.h"
#include "rules/report/demo_report.h"
#include "rules/report/render_frames.h"
#include "rules/report/report_text.h"
#include "selftest/results.h"

namespace halvo {
namespace {

// Watches the window from its own ticks.
class WindowTest {
 public:
  WindowTest(ReportDialog& dialog, host::Location folder)
      : dialog_(dialog), folder_(std::move(folder)), start_(host::Milliseconds()), last_progress_(start_) {}

  void Start() {
    AppendDialogProgress("window open on " + dialog_.scene.document_name + ", " +
                         std::to_string(dialog_.scene.projectors.size()) + " projector(s)");
    ReportDocument& report = dialog_.report;
    // The reference is to the dialog's own report, so this assignment replaces the content shown
    // in the window, not a copy of it.
    report = MakeDemoReport(dialog_.scene);
    if (!report.sections.empty()) {
      report.sections.front().blocks.push_back(NewReportBlock(report, BlockKind::kAllProjectors));
    }
    // Comes after the report has been replaced and its extra block added, as both steps may move
    // sections and blocks in memory.
    dialog_.BindEditor();
    // Pending frames are looked up by block id, so requests left from the previous report could
    // otherwise be counted as frames of this test.
    ClearRenderQueue(dialog_.queue);
    for (ReportSection& section : report.sections) {
      for (ReportBlock& block : section.blocks) {
        if (BlockFrameCount(block, dialog_.scene) == 0) continue;
        // Has to precede the queueing, which is handed the block. Blocks without frames were
        // skipped above and keep their quality.
        block.quality = 0;
        QueueBlockFrames(dialog_.queue, block, dialog_.scene);
        frames_queued_ += BlockFrameCount(block, dialog_.scene);
      }
    }
    // Tick() reports a fall below this number, so it starts at the full count; starting at 0 would
    // suppress every progress line.
    last_pending_ = frames_queued_;
    AppendDialogProgress(std::to_string(frames_queued_) + " frame(s) queued");
    RelayoutReportDialog(dialog_);
  }

  // True when there is nothing left to watch.
  bool Tick() {
    const std::int32_t pending =
        CountFrames([this](const ReportBlock& block) { return PendingFrameCount(dialog_.queue, block.id); });
    // Several frames may finish between two ticks and then share one line: with 12 queued, a fall
    // from 12 to 9 pending logs "frame 3/12". The time is that since the previous line, not since
    // the start.
    if (pending < last_pending_) {
      std::string line = "frame " + std::to_string(frames_queued_ - pending) + "/" +
                         std::to_string(frames_queued_) + " in " + RbFixed(SecondsSince(last_progress_), 2) +
                         " s";
      if (!dialog_.RenderErrors().empty()) line += " -- last error: " + dialog_.RenderErrors().back();
      AppendDialogProgress(line);
      last_progress_ = host::Milliseconds();
      last_pending_ = pending;
    }
    // An empty queue is not enough, because a frame may have left it while the dialog is still
    // rendering. If nothing was queued at all, this holds as soon as the dialog is idle, and
    // Finish() then records the failed check.
    return pending == 0 && !dialog_.IsRendering();
  }

  // The results are written after the picture and the PDF have been attempted, so their checks are
  // included, and before the dialog is closed.
  void Finish() {
    SelfTestResults results;
    AppendCheckLine(results, frames_queued_ > 0,
                    "window: frames were queued (" + std::to_string(frames_queued_) + ")");
    const std::int32_t pictures = CountPictures();
    AppendCheckLine(results, pictures == frames_queued_,
                    "window: every frame produced a picture (" + std::to_string(pictures) + "/" +
                        std::to_string(frames_queued_) + ")");
    for (const std::string& error : dialog_.RenderErrors()) AppendNoteLine(results, "render error: " + error);
    RelayoutReportDialog(dialog_);
    PaintEditor(results);
    CheckPages(results, pictures);
    AppendNoteLine(results, "elapsed " + RbFixed(SecondsSince(start_), 1) + " s");
    AppendDialogProgress("done");
    WriteResults(results, folder_ / "dialog_test.txt");
    dialog_.Close();
  }

 private:
  void AppendDialogProgress(const std::string& message) const {
    WriteProgressLine(folder_ / "dialog_progress.txt", message, start_);
  }

  template <typename Count>
  std::int32_t CountFrames(Count count) const {
    std::int32_t sum = 0;
    for (const ReportSection& section : dialog_.report.sections) {
      for (const ReportBlock& block : section.blocks) sum += count(block);
    }
    return sum;
  }
  std::int32_t CountPictures() const {
    return CountFrames([this](const ReportBlock& block) {
      std::int32_t pictures = 0;
      for (std::int32_t frame = 0; frame < BlockFrameCount(block, dialog_.scene); ++frame) {
        // The comparison adds 1 for a frame that has an image and 0 for one that failed, so
        // failures show up as a difference from the queued count.
        pictures += RenderedFrameImage(dialog_.queue, block.id, frame) != nullptr;
      }
      return pictures;
    });
  }

  void PaintEditor(SelfTestResults& results) const {
    constexpr int kWidth = ReportDialog::kWidth, kHeight = ReportDialog::kHeight;
    // Without a canvas there is nothing to save, and the results then contain no line about
    // dialog.png.
    if (!BeginPageCanvas(dialog_.canvas, kWidth, kHeight)) return;
    DrawReportEditor(dialog_.editor, dialog_.canvas, kWidth, kHeight, 1);
    EndPageCanvas(dialog_.canvas);
    AppendCheckLine(results, SaveBitmapAsPng(PageCanvasBitmap(dialog_.canvas), folder_ / "dialog.png"),
                    "window: painted to dialog.png");
  }

  void CheckPages(SelfTestResults& results, std::int32_t pictures) const {
    // One lookup serves both steps: the layout learns merely whether a picture exists, while the
    // PDF writer gets the lookup itself to fetch the pixels.
    const PictureLookup lookup = PicturesOf(dialog_.queue);
    const ReportPages pages =
        ComposeReportPages(dialog_.report, dialog_.scene, [&](std::int32_t block, std::int32_t frame) {
          return lookup(block, frame) ? kRendered : kNoPicture;
        });
    std::int32_t placed = 0;
    for (const ReportPage& page : pages.pages) {
      for (const PageItem& item : page.items) placed += item.kind == PageItem::kPicture;
    }
    AppendCheckLine(results, placed == pictures,
                    "window: every picture is placed on a page (" + std::to_string(placed) + ")");
    std::string error;
    const bool written = WritePdfReport(folder_ / "dialog.pdf", pages, dialog_.report, lookup, error);
    AppendCheckLine(results, written, "window: dialog.pdf written with its pictures " + error);
  }

  ReportDialog& dialog_;
  host::Location folder_;
  double start_;  // of the host's clock, like the next one
  double last_progress_;
  std::int32_t frames_queued_ = 0;
  std::int32_t last_pending_ = 0;
};

}  // namespace

void StartWindowSelfTest(ReportDialog& dialog, const host::Location& folder) {
  const auto test = std::make_shared<WindowTest>(dialog, folder);
  test->Start();
  dialog.after_tick = [&dialog, test] {
    if (!test->Tick()) return;
    dialog.after_tick = nullptr;
    test->Finish();
  };
}

}  // namespace halvo
