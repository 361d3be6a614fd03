// Looks at what the report really puts out: pictures, pages and PDF files.
#pragma once

#include <string>
#include <string_view>

#include "host/location.h"
#include "report/pages/render_queue.h"
#include "rules/report/report_document.h"
#include "rules/report/report_scene.h"
#include "selftest/results.h"

namespace halvo {

inline constexpr int kEditorWidth = 1332;
inline constexpr int kEditorHeight = 1212;

// Writes the editor, every page in two sizes and the PDF file of a report into the folder, and reads the PDF
// file back. Scroll offsets are of the editor's two modes, in pixels.
void CheckPdfFile(const host::Location& folder, const std::string& name, ReportDocument document,
                  const ReportScene& scene, const ReportRenderQueue& queue, SelfTestResults& results,
                  double edit_scroll, double pages_scroll);

// What is wrong with the structure of a PDF file; "" can also mean that its end is missing.
struct PdfStructure {
  bool well_formed = false;
  std::string detail;
};
PdfStructure CheckPdfStructure(std::string_view file);

// What the pages say about rigs when the first block of the first section has these two switches.
struct RigNotes {
  bool red_text = false;
  bool legend = false;
  bool machine_lines = false;
  bool rig_note = false;
};
RigNotes RigNoteProbe(ReportDocument& document, const ReportScene& scene, bool expand_stacks,
                      bool flag_range);

}  // namespace halvo
