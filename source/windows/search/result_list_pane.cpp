/*
 * Draws the search results as a table of groups and projectors, with a header, pins and names that
 * stay in place while the other columns scroll sideways. Every draw begins with LayOut, which sets
 * the column positions and the header height; painting reads them, and so does Input between draws
 * to find a column's border. Painting goes from back to front and click zones are added in the
 * same order, so the fixed parts cover what has scrolled beneath. Sorting, pinning, selecting and
 * folding are only tied to zones as actions, and a drag of a border ends in one too.
 */
#include "windows/search/result_list_pane.h"

#include <algorithm>
#include <cstdlib>
#include <ranges>

#include "windows/search/search_gadgets.h"

namespace halvo {
namespace {

using host::FontId;

int ColumnGap() {
  return ScalePx(10);
}
int LeftMargin() {
  return ScalePx(11);
}
int PinWidth() {
  return ScalePx(22);
}

// LayOut adds these heights up and DrawPane steps by them; both must agree, or scrolling and rows
// drift apart.
int RowHeight(const ResultListItem& item) {
  if (!item.is_group) return host::FontHeight(FontId::kBody) + ScalePx(17);
  return item.level == 0 ? host::FontHeight(FontId::kBody) + ScalePx(13)
                         : host::FontHeight(FontId::kCaption) + ScalePx(11);
}

void DrawPinDot(host::Canvas& canvas, host::Point centre, bool pinned, const ListColours& colours) {
  const double radius = std::max(ScalePx(11), 9) / 2.0;
  canvas.SetColour(pinned ? pane_colour::kAccentBright : colours.band);
  canvas.FillEllipse(centre.x, centre.y, radius, radius);
  canvas.SetColour(pinned ? pane_colour::kSelectionBar : colours.ink_muted);
  canvas.DrawEllipse(centre.x, centre.y, radius, radius);
}

}  // namespace

void ResultListPane::RevealSelected() {
  const auto& items = search_.list.items;
  const auto selected = std::ranges::find(items, true, &ResultListItem::selected);
  // The index counts groups too, as top_of does in LayOut; -1 stands for no selection.
  Reveal(selected == items.end() ? -1 : static_cast<int>(selected - items.begin()));
}

bool ResultListPane::Input(const host::InputEvent& event) {
  const int column = event.IsPress() ? BorderAt(event.x, event.y) : -1;
  if (column < 0) return SearchPane::Input(event);
  // A double click sends 0, the value that WidthOf treats as no fixed width, where the column fits
  // its text.
  const int width = event.double_click ? 0 : DragColumnWidth(column, event);
  SendPaneAction({.action = search_action::kSetColumnWidth, .value = column, .second_value = width});
  return true;
}

std::optional<host::Cursor> ResultListPane::CursorAt(int x, int y) {
  if (BorderAt(x, y) < 0) return std::nullopt;
  return host::Cursor::kResizeAcross;
}

int ResultListPane::BorderAt(int x, int y) const {
  if (y < 0 || y >= header_height_) return -1;
  for (size_t i = 0; i < columns_.size(); ++i) {
    // The border lies in the middle of the gap: a column at 400, 80 wide, with a gap of 10 and
    // scrolled by 50, has it at 400 + 80 + 5 - 50 = 435, and a press from 431 to 439 takes it.
    // Borders hidden beneath the names don't count.
    const int border = columns_[i].x + columns_[i].width + ColumnGap() / 2 - ScrollX();
    if (border > first_column_x_ && std::abs(x - border) <= ScalePx(4)) return static_cast<int>(i);
  }
  return -1;
}

int ResultListPane::DragColumnWidth(int column, const host::InputEvent& press) {
  // Read once, since a redraw rewrites columns_ with the dragged width; each step adds the whole
  // distance from the press to it.
  const int start = columns_[static_cast<size_t>(column)].width;
  resized_column_ = column;
  resized_width_ = start;
  for (host::MouseDrag drag(press); drag.Next();) {
    resized_width_ = std::max(ScalePx(40), start + drag.x - press.x);
    Redraw();
  }
  // Ends the override in WidthOf; from here the width lives on only in the action that Input
  // sends.
  resized_column_ = -1;
  return resized_width_;
}

int ResultListPane::WidthOf(size_t column) const {
  const ResultColumn& shown = search_.list.columns[column];
  // A drag in progress beats a stored width, and that beats the fit to the text.
  if (resized_column_ == static_cast<int>(column)) return resized_width_;
  if (shown.width > 0) return shown.width;
  const FontId font = shown.numeric ? FontId::kEmphasis : FontId::kBody;
  // The label is measured without its sort arrow, so sorting by a column doesn't change its width.
  return std::max(host::TextWidth(UpperAscii(shown.label), FontId::kCaption) + ScalePx(16),
                  host::TextWidth(shown.widest_text, font) + ScalePx(8));
}

void ResultListPane::LayOut() {
  const ResultList& list = search_.list;
  header_height_ = host::FontHeight(FontId::kCaption) + ScalePx(13);

  // Columns one after the other, behind pins and names.
  name_x_ = LeftMargin() + PinWidth() + ColumnGap();
  name_width_ = std::clamp(
      host::TextWidth(list.widest_name, FontId::kEmphasis) + ScalePx(list.extra_name_width) + ScalePx(18),
      ScalePx(90), ScalePx(300));
  // At a scale of one the names start at 11 + 22 + 10 = 43; with names 180 wide the first column
  // starts at 43 + 180 + 10 = 233.
  first_column_x_ = name_x_ + name_width_ + ColumnGap();
  columns_.clear();
  int x = first_column_x_;
  for (size_t i = 0; i < list.columns.size(); ++i) {
    columns_.push_back({x, WidthOf(i)});
    x += columns_.back().width + ColumnGap();
  }
  int content_width = x - ColumnGap() + ScalePx(14);

  // Rows differ in height, so the top of a row is the sum of those above it. With the number of
  // all items it gives the full height.
  const auto top_of = [&](int row) {
    int top = 0;
    for (const ResultListItem& item : list.items | std::views::take(row)) top += RowHeight(item);
    return top;
  };
  int content_height = header_height_ + top_of(static_cast<int>(list.items.size())) + ScalePx(6);

  // Neither scroll bar may hide the end of the other direction.
  const int inset = ScalePx(5), bar = ScalePx(12);
  // Height is tested first, as its bar widens the content: 590 in a pane 600 wide fits, but with 5
  // + 12 for the bar it is 607, so the horizontal bar comes too and adds 12 to the height.
  if (content_height > Height()) content_width += inset + bar;
  if (content_width > Width()) content_height += bar;
  SetContent({content_width, content_height}, header_height_, inset);
  RevealPendingRow(top_of);
  // Known only after SetContent, which settles whether there is a vertical bar.
  usable_width_ = Width() - ScrollBarRoom();
}

void ResultListPane::DrawPane(host::Canvas& canvas) {
  const ListColours& colours = Colours();
  FillBox(canvas, {0, 0, Width(), Height()}, colours.base);
  LayOut();
  AddZone({{0, 0, usable_width_, Height()}, search_action::kNothing});

  if (usable_width_ > 0) canvas.SetClip({0, 0}, {usable_width_ - 1, Height() - 1});
  int y = header_height_ - ScrollY();
  for (const ResultListItem& item : search_.list.items) {
    if (y >= Height()) break;
    const Box box{0, y, usable_width_, RowHeight(item)};
    y = box.Bottom();
    if (y <= header_height_) continue;
    item.is_group ? DrawGroup(canvas, item, box) : DrawProjector(canvas, item, box);
  }
  canvas.ClearClip();
  DrawHeader(canvas);

  const bool has_library = !search_.index->catalogue->Projectors.empty();
  if (search_.list.items.empty() && has_library) {
    DrawTextAt(canvas, FontId::kBody, {LeftMargin(), header_height_ + ScalePx(12)},
               "Nothing matches this search.", colours.ink_body);
    DrawTextAt(canvas, FontId::kBody,
               {LeftMargin(), header_height_ + host::FontHeight(FontId::kBody) + ScalePx(16)},
               "Take a filter off above, or clear the field.", colours.ink_soft);
  }
}

void ResultListPane::DrawOverScrollBars(host::Canvas& canvas) {
  DrawMarker(canvas);
  StrokeRoundedBox(canvas, kLeftSide | kBottomEdge | kBottomLeftCorner, ScalePx(6), pane_colour::kAccent);
}

std::string ResultListPane::SortArrowLabel(std::string_view label, int32_t column) const {
  const std::string caption = UpperAscii(label);
  if (column != search_.settings.sort_column) return caption;
  return caption + (search_.settings.sort_ascending ? " \u2191" : " \u2193");
}

// Numbers end where their column does.
void ResultListPane::DrawCell(host::Canvas& canvas, const host::Font& font, size_t column, int centre_y,
                              std::string_view text, host::Rgb8 ink) const {
  const auto [place, width] = columns_[column];
  const int x = place - ScrollX();
  if (search_.list.columns[column].numeric) {
    DrawTextUpTo(canvas, font, x + width, centre_y, text, ink, width);
  } else {
    DrawTextFrom(canvas, font, x, centre_y, text, ink, width);
  }
}

void ResultListPane::DrawHeader(host::Canvas& canvas) {
  const ListColours& colours = Colours();
  const int centre_y = header_height_ / 2;
  const auto draw_divider = [&](int x) { FillBox(canvas, {x, 2, 1, header_height_ - 4}, colours.rule); };
  FillBox(canvas, {0, 0, Width(), header_height_}, colours.header_band);
  AddZone({{0, 0, Width(), header_height_}, search_action::kNothing});

  for (size_t i = 0; i < columns_.size(); ++i) {
    const ResultColumn& column = search_.list.columns[i];
    const int x = columns_[i].x - ScrollX(), right = x + columns_[i].width;
    if (x > Width() || right < first_column_x_) continue;
    DrawCell(canvas, FontId::kCaption, i, centre_y, SortArrowLabel(column.label, column.id),
             colours.ink_body);
    // Sorting names the column by its id, while a width change names it by its index.
    AddZone({{x, 0, right - x, header_height_}, search_action::kSort, column.id});
    draw_divider(right + ColumnGap() / 2);
  }

  // Over what has scrolled below the names.
  const Box names{0, 0, first_column_x_, header_height_};
  FillBox(canvas, names, colours.header_band);
  // Stops clicks from reaching the sort zones of columns scrolled beneath the names; the zone for
  // the model goes on top of it.
  AddZone({names, search_action::kNothing});
  DrawTextFrom(canvas, FontId::kCaption, name_x_, centre_y, SortArrowLabel("Model", search_column::kModel),
               colours.ink_body);
  AddZone({{name_x_, 0, name_width_, header_height_}, search_action::kSort, search_column::kModel});
  draw_divider(first_column_x_ - ColumnGap() / 2);
  FillBox(canvas, {0, header_height_ - 1, Width(), 1}, colours.rule);
}

void ResultListPane::DrawGroup(host::Canvas& canvas, const ResultListItem& item, const Box& box) {
  const ListColours& colours = Colours();
  const bool outermost = item.level == 0;
  if (outermost) {
    FillBox(canvas, box, colours.band);
    FillBox(canvas, {box.x, box.Bottom() - 1, box.width, 1}, colours.rule);
  }
  const int centre_y = box.y + box.height / 2;
  // Inner levels start at 20 and go in by 13 each: 20, 33, 46.
  const int arrow_x = outermost ? ScalePx(11) : ScalePx(20) + ScalePx(13) * (item.level - 1);
  const host::Rgb8 arrow = outermost ? colours.ink_soft : colours.ink_muted;
  if (item.collapsed) {
    DrawArrowRight(canvas, arrow_x + ScalePx(2), centre_y, ScalePx(4), arrow);
  } else {
    DrawArrowDown(canvas, arrow_x + ScalePx(4), centre_y, ScalePx(5), arrow);
  }

  const FontId font = outermost ? FontId::kBody : FontId::kCaption;
  const std::string count = std::to_string(item.count);
  const int x = arrow_x + ScalePx(13), gap = ScalePx(8);
  // Space for the count is set aside, so a long label is cut before it: in a box 600 wide with x
  // at 24 and a count 15 wide, 600 - 24 - 8 - 15 - 8 = 545 is left.
  const int room = box.width - x - gap - host::TextWidth(count, font) - gap;
  const std::string label = outermost ? std::string(item.label) : UpperAscii(item.label);
  const int end =
      DrawTextFrom(canvas, font, x, centre_y, label, outermost ? colours.ink_body : colours.ink_soft, room);
  DrawTextFrom(canvas, font, end + gap, centre_y, count, outermost ? colours.ink_soft : colours.ink_muted);
  AddZone({box, search_action::kToggleGroup, item.path_index});
}

void ResultListPane::DrawProjector(host::Canvas& canvas, const ResultListItem& item, const Box& box) {
  const ListColours& colours = Colours();
  const host::Rgb8 ground = item.selected ? colours.select_wash : colours.base;
  if (item.selected) FillBox(canvas, box, ground);
  AddZone({box, search_action::kSelectProjector, item.projector_id});
  DrawCells(canvas, item, box);
  // Covers the cells that have scrolled beneath the names, so it must come after DrawCells and
  // before pin and name; in the row's own colour it doesn't show.
  FillBox(canvas, {0, box.y, first_column_x_, box.height}, ground);

  const int centre_y = box.y + box.height / 2;
  DrawPinDot(canvas, {LeftMargin() + PinWidth() / 4, centre_y}, item.pinned, colours);
  // Added after the row's zone, so a click on the dot pins and doesn't select.
  AddZone({{LeftMargin() - ScalePx(4), box.y, PinWidth(), box.height},
           search_action::kTogglePin,
           item.projector_id});

  const FontId font = item.selected ? FontId::kEmphasis : FontId::kBody;
  const int indent = ScalePx(item.indent);
  DrawTextFrom(canvas, font, name_x_ + indent, centre_y, item.name,
               item.selected ? colours.ink_strong : colours.ink_body, name_width_ - indent);
}

void ResultListPane::DrawCells(host::Canvas& canvas, const ResultListItem& item, const Box& box) const {
  const ListColours& colours = Colours();
  const int centre_y = box.y + box.height / 2;
  for (size_t i = 0; i < columns_.size(); ++i) {
    const int x = columns_[i].x - ScrollX(), right = x + columns_[i].width;
    // A column partly beneath the names is still drawn; DrawProjector paints over the hidden part.
    if (x > usable_width_ || right < first_column_x_) continue;
    const bool numeric = search_.list.columns[i].numeric;
    const bool missing = item.cells[i].empty();
    const host::Rgb8 ink = missing                    ? colours.ink_muted
                           : numeric && item.selected ? colours.ink_strong
                                                      : colours.ink_body;
    DrawCell(canvas, FontId::kBody, i, centre_y, missing ? "-" : item.cells[i], ink);
  }
}

}  // namespace halvo
