/*
 * Checks the parts of the report that need no scene file: number and text formatting, frame
 * layouts, the notes on rigs, storage in a document, and the finished pages. The functions don't
 * depend on each other's outcome; each takes its input as arguments or builds it, and appends its
 * lines to the shared results. Where a failed check would leave nothing to index or compare, the
 * lines that need it are skipped.
 */
#include "selftest/checks.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <tuple>
#include <utility>

#include "host/document.h"
#include "report/document/report_storage.h"
#include "report/pages/page_canvas.h"
#include "rules/report/demo_report.h"
#include "rules/report/render_frames.h"
#include "rules/report/report_text.h"
#include "selftest/output_checks.h"
#include "selftest/sample_scene.h"

namespace halvo {
namespace {

// The tolerance itself is outside: a difference has to be smaller than it.
bool IsNear(double value, double expected, double tolerance) {
  return std::abs(value - expected) < tolerance;
}

double Aspect(const FrameRectangle& frame) {
  return frame.width / frame.height;
}

// Ties references to the fields into a tuple, so nothing is copied and one comparison covers them
// all. A new field of ReportBlock has to be added to this list, or its loss in storage goes
// unnoticed.
bool IsSame(const ReportBlock& a, const ReportBlock& b) {
  const auto fields = [](const ReportBlock& block) {
    return std::tie(block.id, block.kind, block.text, block.caption, block.layout, block.ratio, block.quality,
                    block.source_keys, block.pattern_bits, block.table_source, block.solo_bits, block.allsolo,
                    block.allpattern, block.vpcols, block.expandstacks, block.flagrange);
  };
  return fields(a) == fields(b);
}

bool IsSame(const ReportSection& a, const ReportSection& b) {
  // The form of std::equal with both ends compares the lengths too, so a lost or added block makes
  // the sections differ. The section's id isn't compared.
  return a.title == b.title && a.folded == b.folded &&
         std::equal(a.blocks.begin(), a.blocks.end(), b.blocks.begin(), b.blocks.end(),
                    [](const ReportBlock& x, const ReportBlock& y) { return IsSame(x, y); });
}

// A report with nothing but a placement table, so that whatever RigNoteProbe finds comes from that
// table.
ReportDocument MakeRigReport() {
  ReportDocument report;
  ReportBlock table{.id = 1, .kind = BlockKind::kTable, .table_source = TableSource::kPlacement};
  report.sections.push_back({.id = 1, .title = "Placement", .blocks = {std::move(table)}});
  return report;
}

}  // namespace

void CheckReportTexts(SelfTestResults& results) {
  const auto check = [&](bool passed, std::string_view text) { AppendCheckLine(results, passed, text); };
  check(RbFixed(12.5, 2) == "12.50", "RbFixed(12.5, 2) == 12.50");
  check(RbFixed(-0.004, 2) == "0.00", "RbFixed(-0.004, 2) == 0.00 (no negative zero)");
  check(RbFixed(1234.5678, 1) == "1234.6", "RbFixed rounds");
  check(WinAnsiFromUtf8("\xC3\xA9\xE2\x80\x93\xC3\x97") == "\xE9\x96\xD7",
        "WinAnsi: e acute, en dash, times");
  // The Unicode minus sign has no place in the WinAnsi encoding, so it has to become a character
  // that has one.
  check(WinAnsiFromUtf8("\xE2\x88\x92") == "-", "WinAnsi: minus sign folds to hyphen");
  // The widths of the nine letters add up to 4112 thousandths of the font size, which makes 41.12
  // at 10 pt.
  check(IsNear(MeasureTextWidth("Helvetica", false, 10), 41.12, 0.01),
        "Helvetica metrics: 'Helvetica' at 10 pt");
  const std::vector<std::string> lines = RbWrap("one two three four five six seven", false, 10, 60);
  // At least two lines are asked for, because all_of is also true for an empty list and would let
  // a wrap that returns nothing pass.
  check(lines.size() >= 2 &&
            std::all_of(lines.begin(), lines.end(),
                        [](const std::string& line) { return MeasureTextWidth(line, false, 10) <= 60; }),
        "RbWrap keeps every line inside the width");
  // The three lines are "a", an empty one and "b".
  check(RbWrap("a\n\nb", false, 10, 100).size() == 3, "RbWrap keeps hard breaks and empty lines");
}

void CheckFrameLayouts(SelfTestResults& results, const ReportDocument& demo, const ReportScene& scene) {
  const auto check = [&](bool passed, std::string_view text) { AppendCheckLine(results, passed, text); };
  // A copy, so the changes to layout and ratio below leave the demo alone. The place is fixed: the
  // second block of the demo's first section has to be its hero picture, and at() throws if there
  // is no such block.
  ReportBlock block = demo.sections.at(0).blocks.at(1);
  std::vector<FrameRectangle> frames = LayoutRenderFrames(block, scene);
  check(frames.size() == 3, "Hero layout has three frames");
  // The check above only records a wrong count, so the frames are indexed only when all three
  // exist.
  if (frames.size() == 3) {
    check(IsNear(Aspect(frames[0]), 1.6, 0.001), "Hero main frame has its projector's shape (3840 x 2400)");
    check(IsNear(frames[1].width / kPointsPerUnit, 153.3334, 0.05), "Hero small frame spans two columns");
  }
  // Layout 0 gives a single frame. The ratio is still the demo's own, which follows the projector:
  // 3840 / 2400 = 1.6.
  block.layout = 0;
  frames = LayoutRenderFrames(block, scene);
  check(frames.size() == 1 && IsNear(Aspect(frames[0]), 1.6, 0.001),
        "a single frame 'from projector' has exactly the projector's shape");
  // The layout stays at 0 from the step before. 16 / 9 is about 1.778, far enough from 1.6 for the
  // tolerance of 0.001 to tell a ratio that was ignored.
  block.ratio = FrameRatio::k16To9;
  frames = LayoutRenderFrames(block, scene);
  check(frames.size() == 1 && IsNear(Aspect(frames[0]), 16.0 / 9, 0.001),
        "a single 16:9 frame is exactly 16:9");
}

void CheckRigNotes(SelfTestResults& results) {
  const auto check = [&](bool passed, std::string_view text) { AppendCheckLine(results, passed, text); };
  const ReportScene scene = MakeRigScene();
  ReportDocument report = MakeRigReport();
  // The first flag expands the rig into its machines, the second marks shifts out of range. The
  // two probes further down each switch off one of them, so that each effect is seen on its own.
  const RigNotes expanded = RigNoteProbe(report, scene, true, true);
  check(expanded.red_text, "a machine the lens could not reach is printed in red");
  check(expanded.legend, "and the table says underneath what the red means");
  check(expanded.machine_lines && expanded.rig_note,
        "an expanded rig prints its note and a line per machine");
  const RigNotes unmarked = RigNoteProbe(report, scene, true, false);
  check(!unmarked.red_text && !unmarked.legend,
        "'Flag shifts out of lens range' off: no red, and no legend either");
  const RigNotes folded = RigNoteProbe(report, scene, false, true);
  check(folded.rig_note && !folded.machine_lines,
        "a folded rig keeps the note that says it is several machines");
}

// Takes the demo by value, because it is changed before it is stored.
void CheckReportStorage(SelfTestResults& results, ReportDocument demo) {
  const auto check = [&](bool passed, std::string_view text) { AppendCheckLine(results, passed, text); };
  // Gives the round trip some particular values to carry: a folded section, and a table of rigs
  // with two of its switches off.
  demo.sections.at(1).folded = true;
  ReportBlock table = NewReportBlock(demo, BlockKind::kTable);
  table.table_source = TableSource::kRigs;
  table.expandstacks = false;
  table.flagrange = false;
  demo.sections.front().blocks.push_back(std::move(table));

  // An empty document in memory; the trip doesn't go through a file.
  host::Document scene;
  WriteReportToDocument(scene, demo);
  ReportDocument loaded;
  const bool is_read = ReadReportFromDocument(scene, loaded);
  check(is_read, "report loads back from the document");
  // After a failed read there is nothing to compare, and the one failed check stands for the rest.
  if (!is_read) return;
  const bool is_same =
      loaded.title == demo.title &&
      std::equal(loaded.sections.begin(), loaded.sections.end(), demo.sections.begin(), demo.sections.end(),
                 [](const ReportSection& a, const ReportSection& b) { return IsSame(a, b); });
  check(is_same, "every section and block survives the round trip");
  check(loaded.next_id > demo.sections.back().blocks.back().id, "new ids stay clear of the loaded ones");
}

void AppendFontLog(SelfTestResults& results) {
  PageCanvas canvas;
  // The canvas is ended only if it could be begun. Its font log is taken in both cases.
  if (BeginPageCanvas(canvas, 4, 4)) EndPageCanvas(canvas);
  results.text += canvas.FontLog();
}

void CheckReportPages(SelfTestResults& results, const host::Location& folder, const ReportScene& scene) {
  // An empty queue shared by all the files below, so these pages are laid out without rendered
  // pictures.
  const ReportRenderQueue no_pictures;
  ReportDocument demo = MakeDemoReport(scene);
  // Holds a dash from outside ASCII, so the pages also take text that has to be converted.
  demo.version = "v1.2 \u2014 13 Sept 2026";
  CheckPdfFile(folder, "default", NewReportDocument(), scene, no_pictures, results, 0, 0);
  CheckPdfFile(folder, "demo", demo, scene, no_pictures, results, 0, 0);
  CheckPdfFile(folder, "demo_scrolled", demo, scene, no_pictures, results, 700, 860);
  // Added only after the two demo files before it are written, so the block of all projectors
  // appears in the last file alone.
  demo.sections.front().blocks.push_back(NewReportBlock(demo, BlockKind::kAllProjectors));
  // The demo can be moved here because nothing uses it afterwards.
  CheckPdfFile(folder, "demo_allvps", std::move(demo), scene, no_pictures, results, 520, 0);
}

}  // namespace halvo
