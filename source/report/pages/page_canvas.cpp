/*
 * Draws pages and the editor's interface onto a host canvas and keeps the outcome as a bitmap.
 * BeginPageCanvas makes the surface, clears it to paper and, the first time, picks the fonts;
 * drawing goes through Pen until EndPageCanvas turns the surface into the bitmap. That bitmap
 * stays available while the next one is being drawn. Page text is placed character by character by
 * the widths of the printed font, whatever font the host really has.
 */
#include "report/pages/page_canvas.h"

#include <algorithm>
#include <cmath>
#include <cstdint>

#include "rules/report/render_frames.h"
#include "rules/report/report_text.h"
#include "text/utf8.h"

namespace halvo {
namespace {

struct WantedFont {
  const char* role;
  bool bold;
  bool for_pages;
};
// In the order of CanvasFont: Font uses the role as an index into picks_, which is filled in this
// order. A new role needs a place in the enum, here and in the size of picks_.
constexpr std::array<WantedFont, 5> kWanted = {{{"interface", false, false},
                                                {"interface bold", true, false},
                                                {"interface small", false, false},
                                                {"page", false, true},
                                                {"page bold", true, true}}};
constexpr std::array<std::string_view, 3> kWantedFamilies = {"Helvetica", "Arial", "DejaVu Sans"};
constexpr std::string_view kSample = "The quick brown fox jumps over the lazy dog 0123456789";

bool IsWanted(const host::FontEntry& font) {
  return std::find(kWantedFamilies.begin(), kWantedFamilies.end(), font.family) != kWantedFamilies.end();
}

// The first wanted family that has the style, else whatever the host has.
host::FontEntry PickFont(const std::vector<host::FontEntry>& fonts, bool bold) {
  // The order of families outranks that of the host's list. Only the exact style "Bold" counts as
  // bold, so a "Bold Oblique" passes for regular if it is listed first.
  for (const std::string_view family : kWantedFamilies) {
    for (const host::FontEntry& font : fonts) {
      if (font.family == family && (font.style == "Bold") == bold) return font;
    }
  }
  return fonts.empty() ? host::FontEntry() : fonts.front();
}

}  // namespace

void PageCanvas::PickFonts() {
  const std::vector<host::FontEntry> fonts = host::ListFonts();
  for (std::size_t i = 0; i < kWanted.size(); ++i) {
    const WantedFont& wanted = kWanted[i];
    Pick& pick = picks_[i];
    pick.font = PickFont(fonts, wanted.bold);
    const host::Font measured(pick.font, 100);
    if (wanted.for_pages) {
      // If the sample is 2700 wide in the page's widths and 3000 in the picked font, the scale is
      // 0.9, and a size of 10 is drawn at 9. Interface fonts keep 1.
      pick.scale = MeasureTextWidth(kSample, wanted.bold, 100) / host::TextLength(kSample, measured);
    }
    font_log_ += std::string("font ") + wanted.role + ": family '" + pick.font.family + "' style '" +
                 pick.font.style + "' display '" + pick.font.display_name + "' scale " +
                 RbFixed(pick.scale, 3) + " ink ascent " +
                 RbFixed(host::CapitalHeight(measured) * pick.scale / 100, 3) + "\n";
  }
  for (const host::FontEntry& font : fonts) {
    if (IsWanted(font)) font_log_ += "  listed: '" + font.family + "' / '" + font.style + "'\n";
  }
  // Written even when the host lists no font, so the log is never empty after this.
  // BeginPageCanvas takes that as the sign that the fonts are picked.
  font_log_ += "  font list entries: " + std::to_string(fonts.size()) + "\n";
}

void PageCanvas::SetColour(const PageColour& colour) {
  // Parts run from 0 to 1: 0.5 becomes 127.5 and is rounded to 128. Values outside that range
  // don't fit the byte.
  const auto byte = [](double part) { return static_cast<std::uint8_t>(std::lround(part * 255)); };
  drawing_->SetColour({byte(colour.red), byte(colour.green), byte(colour.blue)});
}

host::Font PageCanvas::Font(CanvasFont role, double size) const {
  const Pick& pick = picks_[static_cast<std::size_t>(role)];
  return {pick.font, size * pick.scale};
}

void PageCanvas::PageText(double x, double base_line, std::string_view text, bool bold, double size) {
  const host::Font font = Font(bold ? CanvasFont::kPageBold : CanvasFont::kPage, size);
  drawing_->SetFont(font);
  for (std::size_t at = 0; at < text.size();) {
    const std::size_t next = quern::NextCharacter(text, at);
    const std::string_view character = text.substr(at, next - at);
    const double width = MeasureTextWidth(character, bold, size);
    // The place moves on by the printed width, and the host's letter is centred in it: one 5 wide
    // in a width of 6 starts 0.5 further right. Differences between the fonts so never add up
    // along a line.
    if (character != " ") {
      drawing_->Write(x + (width - host::TextLength(character, font)) / 2, base_line, character);
    }
    x += width;
    at = next;
  }
}

bool BeginPageCanvas(PageCanvas& canvas, int width, int height) {
  canvas.drawing_ = host::Canvas::Create(std::max(width, 1), std::max(height, 1));
  // After a failure there is no surface, so Pen mustn't be used; the bitmap of the last drawing is
  // still there.
  if (!canvas.drawing_) return false;
  canvas.height_ = std::max(height, 1);
  canvas.SetColour(page_colour::kPaper);
  canvas.drawing_->Fill({0, 0, static_cast<double>(width), static_cast<double>(height)});
  if (canvas.font_log_.empty()) canvas.PickFonts();
  return true;
}

void EndPageCanvas(PageCanvas& canvas) {
  // Without a surface the former bitmap stays as it is.
  if (canvas.drawing_) canvas.bitmap_ = canvas.drawing_->ToBitmap();
  canvas.drawing_.reset();
}

const host::Bitmap* PageCanvasBitmap(const PageCanvas& canvas) {
  return canvas.bitmap_.get();
}

void DrawPageItems(PageCanvas& canvas, const std::vector<PageItem>& items, const PictureLookup& pictures,
                   double x, double y, double scale) {
  host::Canvas& pen = canvas.Pen();
  for (const PageItem& item : items) {
    const double left = x + item.x * scale, top = y + item.y * scale;
    const double width = item.width * scale, height = item.height * scale;
    // What is scrolled out of sight costs nothing. A text reaches from above its base line to below it.
    const double reach = item.size * scale;
    // On a canvas 800 high, a text of size 12 with its base line at 805 is still drawn, as 805 -
    // 12 = 793. At 813 it is skipped. Only the height is tested, not the sides.
    if (top + height + reach < 0 || top - reach > canvas.Height()) continue;
    canvas.SetColour(item.colour);
    switch (item.kind) {
      case PageItem::kFilled:
        pen.Fill({left, top, width, height});
        break;
      case PageItem::kOutline:
        pen.Outline({left, top, width, height}, item.line_width * scale, item.dashed);
        break;
      case PageItem::kLine:
        pen.Line(left, top, left + width, top + height, item.line_width * scale);
        break;
      case PageItem::kText:
        canvas.PageText(left, top, item.text, item.bold, item.size * scale);
        break;
      case PageItem::kPicture:
        // Neither an empty lookup nor a picture that isn't there yet is an error: the spot keeps
        // what was drawn before.
        if (const host::Bitmap* picture = pictures ? pictures(item.block, item.frame) : nullptr) {
          pen.DrawBitmap(*picture, {left, top, width, height});
        }
        break;
    }
  }
}

void DrawReportPage(PageCanvas& canvas, const ReportPage& page, const PictureLookup& pictures, double x,
                    double y, double scale) {
  // The paper has to come first, since the items are painted over it in their order.
  canvas.SetColour(page_colour::kPaper);
  canvas.Pen().Fill({x, y, kPageWidth * scale, kPageHeight * scale});
  DrawPageItems(canvas, page.items, pictures, x, y, scale);
}

}  // namespace halvo
