/*
 * Lays out and paints the rows and the header of a plain text list. Heights come from the font
 * with a scaled minimum, so whoever counts, places or hits rows has to use the same functions.
 * DrawListRow works inwards from both edges: the right text takes its place first, and the main
 * text gets what is left.
 */
#include "windows/panes/list_rows.h"

#include <algorithm>

namespace halvo {

int ListHeaderHeight() {
  return std::max(host::FontHeight(host::FontId::kCaption) + ScalePx(6), ScalePx(20));
}

int ListRowHeight() {
  return std::max(host::FontHeight(host::FontId::kBody) + ScalePx(9), ScalePx(26));
}

int VisibleListRows(const host::UserArea& area) {
  constexpr int kUnknown = 16, kRestOfWindow = 400;
  // An unknown or zero height gives 16 rows. A known one loses 400 scaled pixels first, so a
  // window lower than that gives 0.
  const int height = area.VisibleHeight().value_or(0);
  return height > 0 ? std::max(0, height - ScalePx(kRestOfWindow)) / ListRowHeight() : kUnknown;
}

void DrawListRow(host::Canvas& canvas, const ListColours& colours, const Box& box, const ListRow& row) {
  FillBox(canvas, box, row.selected ? colours.select_wash : row.index % 2 ? colours.faint : colours.base);
  if (row.selected) FillBox(canvas, {box.x, box.y, ScalePx(3), box.height}, colours.accent);

  const int centre_y = box.y + box.height / 2;
  int right = box.Right() - ScalePx(10);
  if (!row.right_text.empty()) {
    // This returns where the right text begins. Less 8 scaled pixels, that becomes the limit at
    // which the main text is cut.
    right = DrawTextUpTo(canvas, host::FontId::kBody, right, centre_y, row.right_text,
                         row.selected ? colours.ink_body : colours.ink_muted) -
            ScalePx(8);
  }
  const int left = box.x + ScalePx(12);
  DrawTextFrom(canvas, host::FontId::kBody, left, centre_y, row.text,
               row.selected ? colours.ink : colours.ink_body, right - left);
}

void DrawListHeader(host::Canvas& canvas, const ListColours& colours, int width, std::string_view title,
                    std::string_view right_text) {
  const int height = ListHeaderHeight(), margin = ScalePx(10);
  FillBox(canvas, {0, 0, width, height}, colours.header_band);
  const host::Font font = host::FontId::kCaption;
  DrawTextFrom(canvas, font, margin, height / 2, title, colours.ink_soft);
  DrawTextUpTo(canvas, font, width - margin, height / 2, right_text, colours.ink_muted);
}

}  // namespace halvo
