/*
 * Lays a report out in two ways, both from strips. ComposeReportPages stacks them on pages through
 * PageStack and then adds the footers. LayoutReportFlow joins the strips of the header, of each
 * section title and of each block into parts without pages, and title and block parts carry the
 * indices they came from. TextsWithMissingLetters goes over finished pages and collects texts that
 * lose letters in the conversion to WinAnsi.
 */
#include "rules/report/report_pages.h"

#include <algorithm>
#include <utility>

#include "rules/report/render_frames.h"
#include "rules/report/report_text.h"

namespace halvo {
namespace {

constexpr double kTop = 44;
constexpr double kBottom = kPageHeight - 58;
constexpr PagePen::Style kFooter{7, false, page_colour::kQuiet};

void CopyItems(const std::vector<PageItem>& from, double x, double y, std::vector<PageItem>& to) {
  for (PageItem item : from) {
    item.x += x;
    item.y += y;
    to.push_back(std::move(item));
  }
}

// Stacks strips, and opens a page wherever the next ones don't fit.
class PageStack {
 public:
  void OpenPage() {
    pages_.pages.emplace_back();
    y_ = kTop;
  }
  // Unless the page is still empty.
  void BreakPage() {
    if (!IsAtTop()) OpenPage();
  }

  void Add(const std::vector<Strip>& strips) {
    for (std::size_t i = 0; i < strips.size(); ++i) {
      const double needed = HeightWithNext(strips, i);
      // Place writes to the last page, so one has to be open before it. A page that is still at
      // its top isn't left for another, even when the strip is too tall for it.
      if (pages_.pages.empty() || (!IsAtTop() && y_ + needed > kBottom)) OpenPage();
      const Strip& strip = strips[i];
      // A strip that comes first on a page brings its head along, and its gap then separates the
      // two. Without a head the gap is dropped there.
      if (IsAtTop() && strip.head) Place(*strip.head);
      if (!IsAtTop()) y_ += strip.gap;
      Place(strip);
    }
  }

  ReportPages Take() { return std::move(pages_); }

 private:
  bool IsAtTop() const { return pages_.pages.empty() || y_ == kTop; }

  // Of a strip and all that must stay with it; of the strip alone when that is more than a page.
  static double HeightWithNext(const std::vector<Strip>& strips, std::size_t first) {
    double height = 0;
    std::size_t i = first;
    // At y 740 a strip of 20 that keeps a next one of 30 with a gap of 5 needs 55 and would end at
    // 795, below kBottom at 783.89, so both go to a new page. A group higher than 739.89 fits on
    // no page, and then only the strip itself counts.
    do {
      height += strips[i].gap + strips[i].height;
    } while (strips[i++].keeps_next && i < strips.size());
    return height <= kBottom - kTop ? height : strips[first].gap + strips[first].height;
  }

  void Place(const Strip& strip) {
    CopyItems(strip.items, kPageMargin, y_, pages_.pages.back().items);
    y_ += strip.height;
  }

  ReportPages pages_;
  double y_ = kTop;
};

void AddFooters(const ReportDocument& document, const ReportScene& scene, ReportPages& report) {
  std::string source = scene.document_name;
  if (!document.version.empty()) source += (source.empty() ? "" : "  \u00b7  ") + document.version;
  const double base_line = kPageHeight - 32;
  for (std::size_t i = 0; i < report.pages.size(); ++i) {
    PagePen pen(report.pages[i].items);
    const std::string number = std::to_string(i + 1) + " / " + std::to_string(report.pages.size());
    pen.Line(kPageMargin, base_line - 12, kContentWidth, page_colour::kHairline);
    pen.Text(kPageMargin, base_line, FitText(document.title, false, kFooter.size, kContentWidth * 0.45),
             kFooter);
    pen.TextToRight(kPageMargin + kContentWidth, base_line, number, kFooter);
    // Measured from the margin, the title has up to 229.6 of the 510.24 points, and the source has
    // the 214.3 that end at 470.24, so from 255.9 on. The last 40 are left to the number.
    pen.TextToRight(kPageMargin + kContentWidth - 40, base_line,
                    FitText(source, false, kFooter.size, kContentWidth * 0.42), kFooter);
  }
}

FlowPart PartOf(FlowPart part, const std::vector<Strip>& strips) {
  for (const Strip& strip : strips) {
    // No gap before the first strip, so a part begins right at its own top. Field areas move down
    // with their strip.
    if (part.height > 0) part.height += strip.gap;
    CopyItems(strip.items, 0, part.height, part.items);
    for (FieldArea field : strip.fields) {
      field.y += part.height;
      part.fields.push_back(field);
    }
    part.height += strip.height;
  }
  return part;
}

}  // namespace

ReportPages ComposeReportPages(const ReportDocument& document, const ReportScene& scene,
                               const FrameStateLookup& states) {
  const StripContext context{scene, &states, false};
  PageStack stack;
  stack.Add(HeaderStrips(document, context));
  for (const ReportSection& section : document.sections) {
    if (section.new_page) stack.BreakPage();
    // The title stays with the first block, so they are stacked as one.
    std::vector<Strip> strips = SectionTitleStrips(section, context);
    for (const ReportBlock& block : section.blocks) {
      std::vector<Strip> more = BlockStrips(block, context);
      std::move(more.begin(), more.end(), std::back_inserter(strips));
    }
    stack.Add(strips);
  }
  ReportPages report = stack.Take();
  // Only now is the number of pages known, which each footer prints.
  AddFooters(document, scene, report);
  return report;
}

std::vector<std::string> TextsWithMissingLetters(const ReportPages& pages) {
  std::vector<std::string> texts;
  for (const ReportPage& page : pages.pages) {
    for (const PageItem& item : page.items) {
      const std::string printed = WinAnsiFromUtf8(item.text);
      // More question marks after the conversion than before mean that letters were lost. A text
      // such as "Why?" has one on either side and is passed over.
      if (std::ranges::count(printed, '?') == std::ranges::count(item.text, '?')) continue;
      // A footer repeats the title, which may stand in several lines.
      const auto has_it = [&](const std::string& text) { return text.find(item.text) != std::string::npos; };
      if (std::ranges::any_of(texts, has_it)) continue;
      // A longer text replaces the shorter ones it contains, so no text in the list is part of
      // another.
      std::erase_if(texts,
                    [&](const std::string& text) { return item.text.find(text) != std::string::npos; });
      texts.push_back(item.text);
    }
  }
  return texts;
}

ReportFlow LayoutReportFlow(const ReportDocument& document, const ReportScene& scene,
                            const FrameStateLookup& states) {
  const StripContext context{scene, &states, true};
  ReportFlow flow;
  if (document.cover) flow.parts.push_back(PartOf({}, HeaderStrips(document, context)));
  for (std::size_t s = 0; s < document.sections.size(); ++s) {
    const ReportSection& section = document.sections[s];
    flow.parts.push_back(
        PartOf({.kind = FlowPart::kSectionTitle, .section = s}, SectionTitleStrips(section, context)));
    for (std::size_t b = 0; b < section.blocks.size(); ++b) {
      flow.parts.push_back(PartOf({.kind = FlowPart::kBlock, .section = s, .block = b},
                                  BlockStrips(section.blocks[b], context)));
    }
  }
  return flow;
}

}  // namespace halvo
