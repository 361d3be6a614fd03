/*
 * Produces a report's output and inspects it. One check draws the editor, saves its pages as
 * pictures, writes the PDF file from the same composed pages and reads it back to follow its
 * cross-reference table. A separate probe composes pages with two switches set and looks for
 * telling texts and colours. Drawing needs a host, so an inert one stands in that answers no menu.
 */
#include "selftest/output_checks.h"

#include <charconv>
#include <cstdint>
#include <optional>
#include <utility>

#include "report/pages/page_canvas.h"
#include "report/pages/pdf_report.h"
#include "report/window/editor_view.h"
#include "rules/report/render_frames.h"
#include "rules/report/report_pages.h"

namespace halvo {
namespace {

// Hears everything and does nothing; no menu is ever answered.
class InertHost final : public ReportEditorHost {
  void ReportChanged(std::int32_t) override {}
  void Command(EditorCommand, std::int32_t) override {}
  void RedrawEditor() override {}
  std::int32_t PopupMenu(const std::vector<std::string>&) override { return 0; }
};

// False when the canvas can't be started; nothing is drawn then.
bool DrawEditor(ReportEditorView& view, PageCanvas& canvas) {
  if (!BeginPageCanvas(canvas, kEditorWidth, kEditorHeight)) return false;
  DrawReportEditor(view, canvas, kEditorWidth, kEditorHeight, 1);
  EndPageCanvas(canvas);
  return true;
}

void SavePage(const host::Location& file, const ReportPage& page, const ReportRenderQueue& queue, int width,
              int height) {
  PageCanvas canvas;
  if (!BeginPageCanvas(canvas, width, height)) return;
  // The scale follows from the width alone, so the height has to match the page's proportions: 560
  // by 792 and 1120 by 1584 are the same shape, the second twice as large.
  DrawReportPage(canvas, page, PicturesOf(queue), 0, 0, width / kPageWidth);
  EndPageCanvas(canvas);
  SaveBitmapAsPng(PageCanvasBitmap(canvas), file);
}

// Blanks before it are skipped, and what follows the digits is left alone.
std::optional<std::size_t> ReadNumber(std::string_view file, std::size_t at, std::size_t length) {
  // The start is capped at the file's size because substr throws beyond it. An offset from a
  // damaged file thus gives an empty text and no number.
  std::string_view text = file.substr(std::min(at, file.size()), length);
  // If there are only blanks, find_first_not_of returns npos, and the cap then removes the whole
  // text.
  text.remove_prefix(std::min(text.find_first_not_of(" \t\r\n"), text.size()));
  std::size_t number = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  // Covers a text without digits as well as a number too large for size_t.
  if (error != std::errc()) return std::nullopt;
  return number;
}

// An offset past the end is false, not an exception.
bool StartsAt(std::string_view file, std::size_t at, std::string_view text) {
  return at <= file.size() && file.substr(at).starts_with(text);
}

}  // namespace

// Follows the file the way a reader does: from the last startxref to the table, and from each
// entry to its object. The first mismatch ends the check and is named in the detail.
PdfStructure CheckPdfStructure(std::string_view file) {
  constexpr std::string_view kStart = "startxref\n";
  constexpr std::size_t kEntry = 20;
  if (!file.starts_with("%PDF-1.4")) return {false, "no header"};
  // The last one counts, since a PDF file that was updated by appending can hold several.
  const std::size_t start = file.rfind(kStart);
  if (start == std::string_view::npos) return {false, "no startxref"};
  const auto table = ReadNumber(file, start + kStart.size(), std::string_view::npos);
  if (!table || !StartsAt(file, *table, "xref\n")) return {false, "startxref does not point at xref"};

  // "0 COUNT", then an entry of 20 bytes for each object, the first of which is free.
  const std::size_t line_end = file.find('\n', *table + 5);
  if (line_end == std::string_view::npos) return {false, "the xref table has no entry count"};
  // Seven bytes on: five for "xref" with its line break and two for "0 ". A table at 1000 has its
  // count at 1007.
  const std::size_t count_at = *table + 7;
  // The length ends at the line break, so a missing count isn't replaced by digits of the first
  // entry. A line too short for a count gives length 0 and therefore no number.
  const auto count = ReadNumber(file, count_at, line_end > count_at ? line_end - count_at : 0);
  if (!count) return {false, "the xref table has no entry count"};
  for (std::size_t i = 1; i < *count; ++i) {
    // An entry opens with an offset of ten digits. With the line break at 1009, entry 3 starts at
    // 1010 + 60 = 1070, and its offset must lead to "3 0 obj".
    const auto offset = ReadNumber(file, line_end + 1 + kEntry * i, 10);
    if (!offset || !StartsAt(file, *offset, std::to_string(i) + " 0 obj")) {
      return {false, "xref entry " + std::to_string(i) + " is off"};
    }
  }
  return {file.find("%%EOF") != std::string_view::npos, ""};
}

// Takes the document by value, so the editor is bound to a copy and the caller's report stays
// untouched. A failed canvas ends the check early, with one failed line and no files.
void CheckPdfFile(const host::Location& folder, const std::string& name, ReportDocument document,
                  const ReportScene& scene, const ReportRenderQueue& queue, SelfTestResults& results,
                  double edit_scroll, double pages_scroll) {
  // The first drawing tells the view how far it can be scrolled.
  InertHost host;
  PageCanvas canvas;
  ReportEditorView view;
  BindReportEditor(view, document, scene, queue, host);
  ComposeReportEditor(view);
  bool drawn = DrawEditor(view, canvas);
  // Set after the first drawing, when the limits are known, and shown by the second.
  view.edit_scroll = edit_scroll;
  view.pages_scroll = pages_scroll;
  drawn = drawn && DrawEditor(view, canvas);
  if (!drawn) {
    AppendCheckLine(results, false, name + ": canvas");
    return;
  }
  AppendCheckLine(results, SaveBitmapAsPng(PageCanvasBitmap(canvas), folder / (name + ".png")),
                  name + ".png written");

  // These pages also go into the PDF file below, so pictures and file show the same layout.
  const std::vector<ReportPage>& pages = view.pages.pages;
  for (std::size_t i = 0; i < pages.size(); ++i) {
    const std::string page = name + "_page" + std::to_string(i + 1);
    SavePage(folder / (page + ".png"), pages[i], queue, 560, 792);
    SavePage(folder / (page + "@2x.png"), pages[i], queue, 1120, 1584);
  }

  std::string error;
  const host::Location pdf = folder / (name + ".pdf");
  const bool written = WritePdfReport(pdf, view.pages, document, PicturesOf(queue), error);
  AppendCheckLine(results, written, name + ".pdf written " + error);
  // Stays not well formed when writing failed, so the line about the structure fails too.
  PdfStructure structure;
  if (written) {
    // A file that can't be read counts as empty and fails at the header.
    const auto bytes = host::ReadFile(pdf).value_or(std::vector<std::uint8_t>());
    structure = CheckPdfStructure({reinterpret_cast<const char*>(bytes.data()), bytes.size()});
  }
  AppendCheckLine(results, structure.well_formed, name + ".pdf well formed " + structure.detail);
  AppendNoteLine(results, name + ": " + std::to_string(pages.size()) + " page(s)");
}

// Sets the switches in the caller's document and leaves them set, so a later probe has to pass
// both again. at() throws when there is no first section or block.
RigNotes RigNoteProbe(ReportDocument& document, const ReportScene& scene, bool expand_stacks,
                      bool flag_range) {
  ReportBlock& block = document.sections.at(0).blocks.at(0);
  block.expandstacks = expand_stacks;
  block.flagrange = flag_range;
  RigNotes notes;
  for (const ReportPage& page : ComposeReportPages(document, scene).pages) {
    for (const PageItem& item : page.items) {
      if (item.kind != PageItem::kText) continue;
      const PageColour& colour = item.colour;
      // Bounds and not an exact colour: 0.8, 0.1, 0.1 counts as red, while an orange of 1, 0.5, 0
      // doesn't. Like the notes below, it stays true once a single text on any page has matched.
      notes.red_text |= colour.red > 0.6 && colour.green < 0.3 && colour.blue < 0.3;
      notes.legend |= item.text.starts_with("In red:");
      notes.machine_lines |= item.text.find("8,8") != std::string::npos;
      notes.rig_note |= item.text.find("machines") != std::string::npos;
    }
  }
  return notes;
}

}  // namespace halvo
