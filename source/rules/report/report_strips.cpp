/*
 * Turns the header, section titles and blocks of a report into strips, with drawing items measured
 * from each strip's own corner. SetText does the common work: it wraps and draws a text, records
 * it as a field and returns the height by which the caller moves on. The editing flag decides the
 * shape: the editor gets long texts in one piece and a place for empty ones, while paper gets long
 * texts line by line and no empty ones. The first strip of a title or block carries the gap above
 * the whole.
 */
#include "rules/report/report_strips.h"

#include <algorithm>
#include <array>

#include "rules/report/render_frames.h"
#include "rules/report/report_text.h"
#include "rules/report/table_strips.h"

namespace halvo {
namespace {

using Style = PagePen::Style;

constexpr Style kOverline{7.5, true, page_colour::kAccent};
constexpr Style kTitle{26, true, page_colour::kInk};
constexpr Style kLabel{7, true, page_colour::kQuiet};
constexpr Style kFact{9.5, false, page_colour::kInk};
constexpr Style kSummary{11, false, page_colour::kInk};
constexpr Style kSectionTitle{15, true, page_colour::kInk};
constexpr Style kText{9.5, false, page_colour::kInk};
constexpr Style kCaption{8.5, true, page_colour::kInk};
constexpr Style kTag{6.5, false, page_colour::kQuiet};
// Room kept below a picture for its label, whose base line lies 7.8 down.
constexpr double kTagHeight = 10;

struct FieldPlace {
  ReportField field;
  std::int32_t owner;
  double x;
  double y;
  double width;
};

// Writes a wrapped text, makes it a field, and returns its height.
double SetText(Strip& strip, const std::string& text, const Style& style, double line_height,
               const FieldPlace& place) {
  const std::vector<std::string> lines = RbWrap(text, style.bold, style.size, place.width);
  PagePen pen(strip.items);
  // Puts a band of 0.72 of the type size in the middle of the line. For size 9.5 and line height
  // 13.5 the base line lies at (13.5 + 6.84) / 2 = 10.17, which leaves 3.33 above the band and
  // 3.33 below it.
  double base_line = place.y + (line_height + style.size * 0.72) / 2;
  for (const std::string& line : lines) {
    pen.Text(place.x, base_line, line, style);
    base_line += line_height;
  }
  const double height = static_cast<double>(lines.size()) * line_height;
  strip.fields.push_back(
      {place.field, place.owner, place.x, place.y, place.width, height, style, line_height});
  return height;
}

// A long text is a strip for each line, so that pages can break within it.
std::vector<Strip> LineStrips(const std::string& text, const Style& style, double line_height) {
  std::vector<Strip> strips;
  for (const std::string& line : RbWrap(text, style.bold, style.size, kContentWidth)) {
    Strip strip{.height = line_height};
    PagePen(strip.items).Text(0, (line_height + style.size * 0.72) / 2, line, style);
    strips.push_back(std::move(strip));
  }
  // No line of a paragraph stands alone on a page.
  if (strips.size() > 1) {
    // Ties the first line to the second and the last but one to the last. Of five lines, a page
    // can break after the second or third; three lines stay together, and with two both marks fall
    // on the same strip.
    strips.front().keeps_next = true;
    strips[strips.size() - 2].keeps_next = true;
  }
  return strips;
}

// The editor wants it in one piece.
std::vector<Strip> TextStrips(const ReportBlock& block, const StripContext& context) {
  constexpr double kLine = 13.5;
  if (!context.editing) return LineStrips(block.text, kText, kLine);
  Strip strip;
  strip.height =
      SetText(strip, block.text, kText, kLine, {ReportField::kText, block.id, 0, 0, kContentWidth});
  return {strip};
}

// Takes the frame's place relative to the strip, not to the block; FrameStrips has shifted it.
void DrawFrame(Strip& strip, const FrameRectangle& at, const ReportBlock& block, std::int32_t frame,
               const StripContext& context) {
  PagePen pen(strip.items);
  const std::string key = FrameSourceKey(block, context.scene, frame);
  const ReportCameraChoice* const camera = FindCamera(context.scene, key);
  // Both the pointer and the function behind it may be empty; calling an empty std::function would
  // throw.
  const int state = context.states && *context.states ? (*context.states)(block.id, frame) : kNoPicture;
  if (state == kRendered) {
    pen.Picture(at.x, at.y, at.width, at.height, block.id, frame);
    pen.Outline(at.x, at.y, at.width, at.height, page_colour::kHairline);
  } else {
    pen.Fill(at.x, at.y, at.width, at.height, page_colour::kTint);
    pen.Outline(at.x, at.y, at.width, at.height, page_colour::kQuiet, true);
    const Style style{8, false, page_colour::kQuiet};
    // A missing camera comes before the state: a frame that is still queued then says "No
    // picture", not that it is rendering.
    const char* const reason = !camera            ? "No picture"
                               : state == kQueued ? "Rendering\u2026"
                                                  : "Not rendered yet";
    const std::string text = FitText(reason, false, style.size, at.width - 8);
    pen.Text(at.x + (at.width - MeasureTextWidth(text, false, style.size)) / 2, at.y + at.height / 2 + 3,
             text, style);
  }

  // What it shows stands below it, in the gap to the next one.
  const std::string label = FrameLabel(block, context.scene, frame);
  pen.Text(at.x, at.y + at.height + 7.8, FitText(label, kTag.bold, kTag.size, at.width), kTag);
}

// A strip for each row of pictures that begin at one height, with those that stand beside them.
std::vector<Strip> FrameStrips(const ReportBlock& block, const StripContext& context) {
  const std::vector<FrameRectangle> frames = LayoutRenderFrames(block, context.scene);
  std::vector<Strip> strips;
  double top = 0, bottom = 0;
  for (std::size_t i = 0; i < frames.size(); ++i) {
    // A frame that begins above the bottom of the current strip joins it, so pictures side by side
    // are never parted. The bottom includes the label: a frame 100 high at 0 ends at 110, so one
    // at 50 joins it, and one at 120 opens a new strip with a gap of 10.
    if (strips.empty() || frames[i].y >= bottom) {
      const double gap = strips.empty() ? 0 : frames[i].y - bottom;
      strips.push_back({.gap = gap});
      top = frames[i].y;
    }
    FrameRectangle at = frames[i];
    at.y -= top;
    DrawFrame(strips.back(), at, block, static_cast<std::int32_t>(i), context);
    strips.back().height = std::max(strips.back().height, at.y + at.height + kTagHeight);
    bottom = top + strips.back().height;
  }
  return strips;
}

void Append(std::vector<Strip>& strips, std::vector<Strip> more) {
  std::move(more.begin(), more.end(), std::back_inserter(strips));
}

}  // namespace

std::vector<Strip> HeaderStrips(const ReportDocument& document, const StripContext& context) {
  // Without a cover the editor gets no header either, so its texts have no fields there.
  if (!document.cover) return {};
  Strip strip;
  PagePen pen(strip.items);
  pen.Fill(0, 0, 34, 3, page_colour::kAccent);
  pen.Text(0, 19, "INSTALLATION REPORT", kOverline);
  double y = 28;
  y += SetText(strip, document.title, kTitle, 31, {ReportField::kTitle, 0, 0, y, kContentWidth}) + 10;

  struct Fact {
    ReportField field;
    const char* label;
    const std::string& text;
  };
  const std::array<Fact, 4> facts = {{{ReportField::kPlace, "Place", document.place},
                                      {ReportField::kClient, "Client", document.client},
                                      {ReportField::kDates, "Dates", document.dates},
                                      {ReportField::kVersion, "Version", document.version}}};
  // Four columns with three gaps of 14 between them fill the width.
  constexpr double kColumn = (kContentWidth - 3 * 14) / 4;
  double x = 0, tallest = 0;
  for (const Fact& fact : facts) {
    // On paper an empty fact takes no column, and those after it move to the left.
    if (fact.text.empty() && !context.editing) continue;
    pen.Line(x, y, kColumn, page_colour::kHairline);
    pen.Text(x, y + 11, fact.label, kLabel);
    tallest = std::max(tallest, SetText(strip, fact.text, kFact, 13, {fact.field, 0, x, y + 14, kColumn}));
    x += kColumn + 14;
  }
  // x has moved only if a fact was drawn; otherwise the row takes no height at all.
  if (x > 0) y += 14 + tallest + 12;
  constexpr double kLine = 16;
  if (context.editing) {
    // In the editor the summary belongs to the header's strip; on paper it follows as strips of
    // its own, so that a long one can run on to the next page.
    y += SetText(strip, document.summary, kSummary, kLine, {ReportField::kSummary, 0, 0, y, kContentWidth}) +
         4;
  }
  strip.height = y;
  std::vector<Strip> strips = {std::move(strip)};
  if (!context.editing && !document.summary.empty())
    Append(strips, LineStrips(document.summary, kSummary, kLine));
  return strips;
}

std::vector<Strip> SectionTitleStrips(const ReportSection& section, const StripContext& context) {
  if (section.title.empty() && !context.editing) return {};
  Strip strip{.gap = 24, .keeps_next = true};
  PagePen(strip.items).Line(0, 0, kContentWidth, page_colour::kInk, 0.8);
  // The text begins 6 below the line, so a title of one line makes a strip 26 high.
  strip.height = 6 + SetText(strip, section.title, kSectionTitle, 20,
                             {ReportField::kSection, section.id, 0, 6, kContentWidth});
  return {strip};
}

std::vector<Strip> BlockStrips(const ReportBlock& block, const StripContext& context) {
  std::vector<Strip> strips;
  if (block.kind == BlockKind::kText) {
    if (block.text.empty() && !context.editing) return {};
    strips = TextStrips(block, context);
    strips.front().gap = 8;
    return strips;
  }

  // The caption stands above what it names. A table without one is named after what it lists.
  const bool is_table = block.kind == BlockKind::kTable;
  const ReportTable table = is_table ? MakeReportTable(block, context.scene) : ReportTable();
  // Refers to the table's or the block's own text without a copy, so the table has to outlive it.
  const std::string& caption = block.caption.empty() && is_table ? table.title : block.caption;
  if (!caption.empty() || context.editing) {
    Strip strip{.keeps_next = true};
    strip.height =
        SetText(strip, caption, kCaption, 12, {ReportField::kCaption, block.id, 0, 0, kContentWidth}) + 4;
    strips.push_back(std::move(strip));
  }
  Append(strips, is_table ? TableStrips(table) : FrameStrips(block, context));
  // Goes to the caption if there is one, and otherwise replaces the gap of the first table or
  // picture strip.
  if (!strips.empty()) strips.front().gap = 14;
  return strips;
}

}  // namespace halvo
