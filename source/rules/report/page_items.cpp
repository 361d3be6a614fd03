/*
 * Turns drawing calls into PageItem records, appended in the order of the calls to the list that
 * the pen was given. The pen holds only a reference to that list, so the list must outlive it.
 * Fields that a call doesn't set keep the defaults of PageItem.
 */
#include "rules/report/page_items.h"

#include <utility>

#include "rules/report/report_text.h"

namespace halvo {

void PagePen::Fill(double x, double y, double width, double height, PageColour colour) {
  items_.push_back(
      {.kind = PageItem::kFilled, .x = x, .y = y, .width = width, .height = height, .colour = colour});
}

void PagePen::Outline(double x, double y, double width, double height, PageColour colour, bool dashed) {
  items_.push_back({.kind = PageItem::kOutline,
                    .x = x,
                    .y = y,
                    .width = width,
                    .height = height,
                    .colour = colour,
                    .dashed = dashed});
}

void PagePen::Line(double x, double y, double width, PageColour colour, double line_width) {
  items_.push_back(
      {.kind = PageItem::kLine, .x = x, .y = y, .width = width, .colour = colour, .line_width = line_width});
}

void PagePen::Text(double x, double base_line, std::string text, const Style& style) {
  // An empty text leaves no item behind; TextToRight ends here too, so the same holds for it.
  if (text.empty()) return;
  items_.push_back({.kind = PageItem::kText,
                    .x = x,
                    .y = base_line,
                    .colour = style.colour,
                    .text = std::move(text),
                    .size = style.size,
                    .bold = style.bold});
}

void PagePen::TextToRight(double right, double base_line, std::string text, const Style& style) {
  // Measured before the text is moved on, in the size and weight it is drawn with. A width of 30
  // and a right edge of 500 give a start at 470.
  const double width = MeasureTextWidth(text, style.bold, style.size);
  Text(right - width, base_line, std::move(text), style);
}

void PagePen::Picture(double x, double y, double width, double height, std::int32_t block,
                      std::int32_t frame) {
  items_.push_back({.kind = PageItem::kPicture,
                    .x = x,
                    .y = y,
                    .width = width,
                    .height = height,
                    .block = block,
                    .frame = frame});
}

}  // namespace halvo
