// Pages and the editor's interface, drawn into a bitmap.
#pragma once

#include <array>
#include <memory>
#include <string>

#include "host/canvas.h"
#include "report/pages/pdf_report.h"
#include "rules/report/report_pages.h"

namespace halvo {

enum class CanvasFont { kInterface, kInterfaceBold, kInterfaceSmall, kPage, kPageBold };

class PageCanvas {
 public:
  // While drawing; between a successful BeginPageCanvas and EndPageCanvas.
  host::Canvas& Pen() { return *drawing_; }
  int Height() const { return height_; }
  void SetColour(const PageColour& colour);
  // Sizes are pixels.
  host::Font Font(CanvasFont role, double size) const;
  // A text of a page: set in the widths of Helvetica, so that it breaks and ends where the printed one does.
  void PageText(double x, double base_line, std::string_view text, bool bold, double size);

  const std::string& FontLog() const { return font_log_; }

 private:
  friend bool BeginPageCanvas(PageCanvas& canvas, int width, int height);
  friend void EndPageCanvas(PageCanvas& canvas);
  friend const host::Bitmap* PageCanvasBitmap(const PageCanvas& canvas);

  struct Pick {
    host::FontEntry font;
    double scale = 1;  // brings its letters to the width of the wanted font's
  };
  void PickFonts();

  std::unique_ptr<host::Canvas> drawing_;
  int height_ = 0;
  std::unique_ptr<host::Bitmap> bitmap_;
  std::array<Pick, 5> picks_;
  std::string font_log_;  // empty until the first successful begin
};

// At least 1 x 1. False when the host has no surface to give.
bool BeginPageCanvas(PageCanvas& canvas, int width, int height);
void EndPageCanvas(PageCanvas& canvas);
// None before the first drawing has ended.
const host::Bitmap* PageCanvasBitmap(const PageCanvas& canvas);

// Offsets are pixels, the scale is pixels for each point.
void DrawPageItems(PageCanvas& canvas, const std::vector<PageItem>& items, const PictureLookup& pictures,
                   double x, double y, double scale);
void DrawReportPage(PageCanvas& canvas, const ReportPage& page, const PictureLookup& pictures, double x,
                    double y, double scale);

}  // namespace halvo
