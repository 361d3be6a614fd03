/*
 * Draws the pinned projectors next to each other: a title band with the differences pill, and a
 * table with a column for each model. SetCompareRows stores the table and asks for a redraw;
 * DrawPane then works out the sizes, reports them with SetContent and paints from back to front:
 * cells, labels, model headings, corner. Later paint covers what has scrolled beneath it, and
 * click zones are added in the same order.
 */
#include "windows/search/compare_panes.h"

#include <algorithm>

#include "windows/search/search_gadgets.h"

namespace halvo {
namespace {

using host::FontId;

int LabelWidth() {
  return ScalePx(132);
}
int HeaderHeight() {
  return host::FontHeight(FontId::kBody) + ScalePx(17);
}
// DrawPane and DrawLabels both step down by this height, so cells and labels stay level only while
// both use it. A throw row needs more, for a bar with its text below.
int RowHeight(const CompareRow& row) {
  return host::FontHeight(FontId::kBody) + ScalePx(row.is_throw_row ? 34 : 17);
}

}  // namespace

host::Size CompareHeaderPane::MinSize() {
  return {ScalePx(320), host::FontHeight(FontId::kBody) + ScalePx(14)};
}

void CompareHeaderPane::Show(bool differences_only) {
  differences_only_ = differences_only;
  Redraw();
}

void CompareHeaderPane::DrawPane(host::Canvas& canvas) {
  const ListColours& colours = Colours();
  FillBox(canvas, {0, 0, Width(), Height()}, colours.band);
  FillBox(canvas, {0, Height() - 1, Width(), 1}, colours.rule);
  StrokeRoundedBox(canvas, kLeftSide | kRightSide | kTopLeftCorner | kTopRightCorner, ScalePx(6),
                   pane_colour::kAccent);
  const int centre_y = Height() / 2;
  const int end = DrawTextFrom(canvas, FontId::kCaption, ScalePx(11), centre_y, "COMPARE", colours.ink_body);
  const TextPill pill = differences_only_
                            ? TextPill{colours.select_wash, pane_colour::kAccent, colours.accent_ink}
                            : TextPill{colours.band, colours.outline, colours.ink_soft};
  AddZone({DrawTextPill(canvas, end + ScalePx(12), centre_y, "Differences only", pill),
           search_action::kToggleDifferences});
}

void CompareTablePane::SetCompareRows(CompareTable table) {
  table_ = std::move(table);
  Redraw();
}

void CompareTablePane::DrawPane(host::Canvas& canvas) {
  const ListColours& colours = Colours();
  FillBox(canvas, {0, 0, Width(), Height()}, colours.base);
  // The empty content drops the scroll range of an earlier table. Returning here also keeps the
  // number of models above zero for the division below.
  if (table_.models.empty()) {
    SetContent({});
    DrawTextAt(canvas, FontId::kBody, {ScalePx(14), ScalePx(12)}, "Nothing pinned.", colours.ink_body);
    DrawTextAt(canvas, FontId::kBody, {ScalePx(14), host::FontHeight(FontId::kBody) + ScalePx(16)},
               "Click the dot at the left of a row in the Results tab.", colours.ink_soft);
    return;
  }

  // The models share the width as long as each can be read.
  const int label_width = LabelWidth(), header_height = HeaderHeight(), bar = ScalePx(12);
  int content_height = header_height + ScalePx(6);
  for (const CompareRow& row : table_.rows) content_height += RowHeight(row);
  const int models = static_cast<int>(table_.models.size());
  const int least_width = label_width + models * ScalePx(168);
  // Each scroll bar takes room from the other direction. At a scale of one, three models need at
  // least 132 + 3 * 168 = 636. In a pane 640 wide they fit, but if the rows are too tall, the
  // vertical bar makes it 648, so a horizontal bar comes too and adds 12 to the height.
  const bool too_wide = least_width + (content_height > Height() ? bar : 0) > Width();
  if (too_wide) content_height += bar;
  const int bar_room = content_height > Height() ? bar : 0;
  // Two models in a pane 1000 wide without a vertical bar get (1000 - 132) / 2 = 434 each; six
  // would get 144, so they keep 168 and the table scrolls sideways.
  const int column_width = std::max(ScalePx(168), (Width() - bar_room - label_width) / models);
  SetContent({label_width + models * column_width + bar_room, content_height}, header_height);

  const auto column_x = [&](int model) { return label_width - ScrollX() + model * column_width; };
  const auto in_sight = [&](int x) { return x < Width() && x + column_width > label_width; };
  int y = header_height - ScrollY();
  for (const CompareRow& row : table_.rows) {
    const int height = RowHeight(row);
    // The height tests stand in this condition and not before the loop, so that y still moves on
    // past a row that isn't drawn.
    for (int model = 0; model < models && y < Height() && y + height > header_height; ++model) {
      const int x = column_x(model);
      if (!in_sight(x)) continue;
      DrawCompareCell(canvas, row.cells[static_cast<size_t>(model)], {x, y, column_width, height});
      FillBox(canvas, {x, y, 1, height}, colours.rule);
    }
    y += height;
    FillBox(canvas, {label_width, y - 1, Width() - label_width, 1}, colours.rule);
  }
  // Comes after the cells to cover those scrolled to the left, and before the heading band, which
  // covers labels scrolled up.
  DrawLabels(canvas, header_height);

  FillBox(canvas, {0, 0, Width(), header_height}, colours.header_band);
  for (int model = 0; model < models; ++model) {
    const int x = column_x(model);
    if (in_sight(x)) {
      DrawModel(canvas, table_.models[static_cast<size_t>(model)], {x, 0, column_width, header_height});
    }
  }
  const Box corner{0, 0, label_width, header_height};
  FillBox(canvas, corner, colours.header_band);
  // Takes the clicks that would otherwise reach a model heading scrolled beneath the corner.
  AddZone({corner, search_action::kNothing});
  DrawTextFrom(canvas, FontId::kCaption, ScalePx(14), header_height / 2, "MODEL", colours.ink_body);
  FillBox(canvas, {0, header_height - 1, Width(), 1}, colours.rule);
  FillBox(canvas, {label_width - 1, 0, 1, header_height}, colours.rule);
}

void CompareTablePane::DrawLabels(host::Canvas& canvas, int header_height) {
  const ListColours& colours = Colours();
  const int width = LabelWidth(), x = ScalePx(14);
  int y = header_height - ScrollY();
  for (const CompareRow& row : table_.rows) {
    const Box box{0, y, width, RowHeight(row)};
    y = box.Bottom();
    if (y <= header_height || box.y >= Height()) continue;
    FillBox(canvas, box, colours.faint);
    FillBox(canvas, {0, y - 1, width, 1}, colours.rule);
    FillBox(canvas, {width - 1, box.y, 1, box.height}, colours.rule);
    const int caption = host::FontHeight(FontId::kCaption);
    const int centre_y = row.is_throw_row ? box.y + ScalePx(8) + caption / 2 : box.y + box.height / 2;
    DrawTextFrom(canvas, FontId::kCaption, x, centre_y, UpperAscii(row.label), colours.ink_soft,
                 width - ScalePx(24));
    DrawTextAt(canvas, FontId::kBody, {x, box.y + caption + ScalePx(11)}, row.sub_text, colours.ink_muted);
  }
}

void CompareTablePane::DrawModel(host::Canvas& canvas, const CompareModelHeader& model, const Box& box) {
  const ListColours& colours = Colours();
  FillBox(canvas, box, model.is_selected ? colours.select_wash : colours.header_band);
  FillBox(canvas, {box.x, 0, 1, box.height}, colours.rule);

  AddZone({box, search_action::kSelectProjector, model.id});

  const int centre_y = box.height / 2, cross_x = box.Right() - ScalePx(16);
  const int name_end = DrawTextFrom(canvas, FontId::kEmphasis, box.x + ScalePx(14), centre_y, model.name,
                                    colours.ink_strong, box.width - ScalePx(60));
  const int brand_x = name_end + ScalePx(8);
  const std::string brand = UpperAscii(model.brand);
  // At a scale of one in a column 168 wide, a name of the full 108 ends at 122. The brand would
  // start at 130 and the cross is at 152, which leaves 152 - 12 - 130 = 10, so the brand is
  // dropped unless it is that narrow.
  const int brand_room = cross_x - ScalePx(12) - brand_x;
  // A stump of a brand says nothing.
  if (brand_room >= std::min(ScalePx(30), host::TextWidth(brand, FontId::kCaption))) {
    DrawTextFrom(canvas, FontId::kCaption, brand_x, centre_y, brand, colours.ink_soft, brand_room);
  }
  DrawCross(canvas, {cross_x, centre_y}, ScalePx(4), colours.ink_soft);
  // Added after the zone of the whole heading, so that a click near the cross unpins the model
  // instead of selecting it.
  AddZone({{cross_x - ScalePx(12), 0, ScalePx(24), box.height}, search_action::kUnpin, model.id});
}

void CompareTablePane::DrawCompareCell(host::Canvas& canvas, const CompareCell& cell, const Box& box) const {
  const ListColours& colours = Colours();
  const int x = box.x + ScalePx(14), centre_y = box.y + box.height / 2;
  int room = box.width - ScalePx(28);
  if (cell.has_bar) {
    DrawThrowBar(canvas, {x, box.y + ScalePx(10), room, ScalePx(6)},
                 {cell.scale_min, cell.scale_max, cell.low, cell.high}, colours);
    DrawTextAt(canvas, FontId::kCaption, {x, box.y + ScalePx(22)}, cell.bar_text, colours.ink_soft);
    return;
  }
  if (cell.not_communicated) {
    DrawTextFrom(canvas, FontId::kBody, x, centre_y, "N.C", colours.ink_muted);
    return;
  }
  if (cell.best) {
    const int left = DrawTextUpTo(canvas, FontId::kCaption, x + room, centre_y, "BEST", colours.green);
    room = left - ScalePx(10) - x;
  }
  // Mark and unit are set aside first, so a long value is cut and not they. From a room of 140, a
  // mark 30 wide and its gap leave 100, and a unit 20 wide with its gap leaves 76.
  if (!cell.unit.empty()) room -= host::TextWidth(cell.unit, FontId::kBody) + ScalePx(4);
  const int end = DrawTextFrom(canvas, FontId::kEmphasis, x, centre_y, cell.value, colours.ink_strong, room);
  DrawTextFrom(canvas, FontId::kBody, end + ScalePx(4), centre_y, cell.unit, colours.ink_soft);
}

// Leaves out the top corners, which CompareHeaderPane strokes.
void CompareTablePane::DrawOverScrollBars(host::Canvas& canvas) {
  StrokeRoundedBox(canvas, kLeftSide | kRightSide | kBottomEdge | kBottomLeftCorner | kBottomRightCorner,
                   ScalePx(6), pane_colour::kAccent);
}

}  // namespace halvo
