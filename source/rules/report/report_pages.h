// The composed report: A4 pages for paper, and one endless page for the editor.
#pragma once

#include <cstddef>
#include <string>
#include <vector>

#include "rules/report/report_strips.h"

namespace halvo {

struct ReportPage {
  std::vector<PageItem> items = {};  // in drawing order
};

struct ReportPages {
  std::vector<ReportPage> pages = {};
};

ReportPages ComposeReportPages(const ReportDocument& document, const ReportScene& scene,
                               const FrameStateLookup& states = nullptr);

// Texts of which the PDF's fonts lack a letter: a "?" is printed in its place.
std::vector<std::string> TextsWithMissingLetters(const ReportPages& pages);

// A piece of the endless page; the editor sets its bars and buttons between them.
struct FlowPart {
  enum Kind { kHeader, kSectionTitle, kBlock };
  Kind kind = kHeader;
  std::size_t section = 0;  // its place in the report
  std::size_t block = 0;
  double height = 0;
  std::vector<PageItem> items = {};  // from the part's own corner
  std::vector<FieldArea> fields = {};
};

struct ReportFlow {
  std::vector<FlowPart> parts = {};
};

ReportFlow LayoutReportFlow(const ReportDocument& document, const ReportScene& scene,
                            const FrameStateLookup& states = nullptr);

}  // namespace halvo
