/*
 * Draws what is known of the selected projector: a title band, a scrolling list of specifications
 * and a table of its lenses. In both lists Show replaces the content and asks for a redraw; the
 * draw reports the content's size first and then paints only the rows in sight. In the lens list,
 * LayOut must run before rows and header, which read the column positions it leaves in members. A
 * drag at a side of the specification list sends widths out as actions; the pane itself takes a
 * width only through SetOwnWidth.
 */
#include "windows/search/detail_panes.h"

#include <algorithm>

#include "engine/texts/number_texts.h"
#include "shell/projector_prefs.h"
#include "text/numbers.h"

namespace halvo {
namespace {

using host::FontId;

constexpr const char* kLossTitle = "LUMINOSITY LOSS";

// The parts add up as DrawRow places them: 4 above the caption, 2 between it and the value, 5
// below. DrawPane steps by this height and DrawRow puts the rule on its last pixel.
int DetailRowHeight() {
  return host::FontHeight(FontId::kBody) + host::FontHeight(FontId::kCaption) + ScalePx(11);
}

// Also for a lens whose loss isn't published.
std::string LossText(double percent) {
  // A negative loss means it is unknown and gives "-", which DrawLensLoss tests for; 0 is a real
  // loss and shows as a number.
  return percent >= 0 ? quern::FixedText(percent, 1) + " %" : "-";
}

}  // namespace

host::Size SpecificationsBand::MinSize() {
  return {ScalePx(320), host::FontHeight(FontId::kBody) + ScalePx(13)};
}

void SpecificationsBand::DrawPane(host::Canvas& canvas) {
  const ListColours& colours = Colours();
  FillBox(canvas, {0, 0, Width(), Height()}, colours.band);
  FillBox(canvas, {0, Height() - 1, Width(), 1}, colours.rule);
  FillBox(canvas, {0, 0, 1, Height()}, colours.rule);
  DrawTextFrom(canvas, FontId::kCaption, ScalePx(14), Height() / 2, "SPECIFICATIONS", colours.ink_body);
  StrokeRoundedBox(canvas, kRightSide, ScalePx(6), pane_colour::kAccent);
}

host::Size SpecDetailPane::MinSize() {
  return {own_width_ > 0 ? own_width_ : ScalePx(212), ScalePx(200)};
}

void SpecDetailPane::Show(std::vector<SpecDetailRow> rows, bool from_top) {
  rows_ = std::move(rows);
  if (from_top) ScrollTo({});
  Redraw();
}

// In a pane 212 wide with a reach of 4, x from 0 to 4 is the left edge and from 207 to 211 the
// right. The left edge wins where both would match.
std::optional<DetailEdge> SpecDetailPane::EdgeAt(int x) const {
  const int reach = ScalePx(4);
  if (x <= reach) return DetailEdge::kLeft;
  if (x >= Width() - 1 - reach) return DetailEdge::kRight;
  return std::nullopt;
}

// A press on an edge stays here and never reaches the base class. DragEdge has its own loop, so
// this returns only after the drag has ended.
bool SpecDetailPane::Input(const host::InputEvent& event) {
  const auto edge = event.IsPress() ? EdgeAt(event.x) : std::nullopt;
  if (!edge) return SearchPane::Input(event);
  DragEdge(*edge, event);
  return true;
}

std::optional<host::Cursor> SpecDetailPane::CursorAt(int x, int) {
  if (!EdgeAt(x)) return std::nullopt;
  return host::Cursor::kResizeAcross;
}

void SpecDetailPane::DragEdge(DetailEdge edge, const host::InputEvent& press) {
  const auto send = [&](search_action::Id action, int width) {
    SendPaneAction({.action = action, .value = static_cast<int32_t>(edge), .second_value = width});
  };
  // Kept from before the first preview, since Width() may change while the drag goes on; every
  // step is measured from it.
  const int start = Width();
  int width = start;
  for (host::MouseDrag drag(press); drag.Next();) {
    const int moved = drag.x - press.x;
    // Pulling the left edge outwards means a negative distance, hence the sign: from 212, a move
    // of 30 to the left gives 242 at the left edge and 182 at the right.
    const int asked = std::max(ScalePx(120), edge == DetailEdge::kRight ? start + moved : start - moved);
    // The exchange stores the new width and returns the one before, so a preview goes out only on
    // a change, and none while the mouse moves on beyond the minimum.
    if (std::exchange(width, asked) != asked) send(search_action::kPreviewDetailWidth, width);
  }
  // Sent even if the mouse never moved, then with the starting width.
  send(search_action::kResizeDetail, width);
}

void SpecDetailPane::DrawPane(host::Canvas& canvas) {
  const ListColours& colours = Colours();
  FillBox(canvas, {0, 0, Width(), Height()}, colours.base);
  for (const int x : {0, Width() - 1}) FillBox(canvas, {x, 0, 1, Height()}, colours.rule);

  const int row_height = DetailRowHeight();
  SetContent({0, row_height * static_cast<int>(rows_.size())}, 0, ScalePx(5));
  if (rows_.empty()) {
    DrawTextAt(canvas, FontId::kBody, {ScalePx(10), ScalePx(8)}, "Select a projector.", colours.ink_body);
    DrawTextAt(canvas, FontId::kBody, {ScalePx(10), host::FontHeight(FontId::kBody) + ScalePx(12)},
               "Double click one to add it.", colours.ink_soft);
    return;
  }
  const auto [first, end] = RowsInSight(row_height, static_cast<int>(rows_.size()));
  for (int row = first; row < end; ++row) {
    DrawRow(canvas, rows_[static_cast<size_t>(row)], row * row_height - ScrollY(),
            Width() - 1 - ScrollBarRoom());
  }
}

void SpecDetailPane::DrawRow(host::Canvas& canvas, const SpecDetailRow& row, int top, int width) const {
  const ListColours& colours = Colours();
  const int x = ScalePx(10), room = width - 2 * x;
  DrawTextAt(canvas, FontId::kCaption, {x, top + ScalePx(4)}, UpperAscii(row.label), colours.ink_soft, room);

  const int value_y = top + host::FontHeight(FontId::kCaption) + ScalePx(6);
  if (row.NotCommunicated()) {
    DrawTextAt(canvas, FontId::kBody, {x, value_y}, "N.C", colours.ink_muted);
  } else {
    const int unit_room = row.unit.empty() ? 0 : host::TextWidth(row.unit, FontId::kBody) + ScalePx(4);
    const int value_end =
        DrawTextAt(canvas, FontId::kEmphasis, {x, value_y}, row.value, colours.ink_strong, room - unit_room);
    DrawTextAt(canvas, FontId::kBody, {value_end + ScalePx(4), value_y}, row.unit, colours.ink_soft);
  }
  FillBox(canvas, {0, top + DetailRowHeight() - 1, width, 1}, colours.rule);
}

void SpecDetailPane::DrawOverScrollBars(host::Canvas& canvas) {
  if (!rows_.empty()) {
    // Short grips in the middle of both edges, drawn after the scroll bars so that a bar can't
    // cover the right one.
    const int length = ScalePx(32);
    for (const int x : {0, Width() - 1}) {
      FillBox(canvas, {x, (Height() - length) / 2, 1, length}, Colours().ink_soft);
    }
  }
  DrawMarker(canvas);
  FillBox(canvas, {0, Height() - 1, Width(), 1}, pane_colour::kAccent);
}

host::Size LensListPane::MinSize() {
  const int width = ScalePx(340) + (CountsLensLightLoss() ? ScalePx(130) : 0);
  return {own_width_ > 0 ? own_width_ : width, ScalePx(200)};
}

void LensListPane::Show(LensPaneContent content, bool from_top) {
  content_ = std::move(content);
  if (from_top) ScrollTo({});
  Redraw();
}

// Names on the left, throw ratios and losses on the right; the bars get what is between them.
void LensListPane::LayOut(int width) {
  const int margin = ScalePx(14), gap = ScalePx(10);
  int name_width = ScalePx(96);
  for (const SearchLensRow& row : content_.rows) {
    // Measured in the font of the selected row, so a selection doesn't shift the columns.
    name_width = std::max(name_width, host::TextWidth(row.name, FontId::kEmphasis) + ScalePx(8));
  }
  loss_width_ = 0;
  if (CountsLensLightLoss()) {
    // Wide enough for the title or for two losses next to each other, whichever is wider: with 45
    // for "100.0 %" and a gap of 10, two need 110.
    loss_width_ = std::max(host::TextWidth(kLossTitle, FontId::kCaption) + ScalePx(6),
                           2 * (host::TextWidth("100.0 %", FontId::kBody) + gap));
  }
  const int loss_room = loss_width_ > 0 ? loss_width_ + gap : 0;
  loss_x_ = width - loss_width_ - margin;
  range_right_ = width - margin - loss_room;
  bar_x_ = margin + gap + std::min(2 * width / 5, name_width);
  const int range_width = host::TextWidth("00.00 - 00.00", FontId::kBody);
  // With a width of 500, a loss column of 110 and names of 120, the bars start at 14 + 10 + 120 =
  // 144 and the ranges end at 500 - 14 - 120 = 366. If a range takes 80, the bars get 366 - 80 - 6
  // - 144 - 10 = 126.
  bar_width_ = std::max(ScalePx(40), range_right_ - range_width - ScalePx(6) - bar_x_ - gap);
}

void LensListPane::DrawPane(host::Canvas& canvas) {
  const ListColours& colours = Colours();
  FillBox(canvas, {0, 0, Width(), Height()}, colours.base);

  // Two rows of header, and one for the hint below the lenses.
  const int row_height = host::FontHeight(FontId::kBody) + ScalePx(13), header = 2 * row_height;
  const int count = static_cast<int>(content_.rows.size());
  // Must come before ScrollBarRoom, which depends on whether the content is too high for the pane.
  SetContent({0, header + row_height * (count + 1)}, header);
  const int width = Width() - ScrollBarRoom();
  LayOut(width);

  const auto [first, end] = RowsInSight(row_height, count);
  for (int row = first; row < end; ++row) {
    DrawLensRow(canvas, content_.rows[static_cast<size_t>(row)], row,
                {0, header + row * row_height - ScrollY(), width, row_height});
  }
  const int hint_y = header + count * row_height - ScrollY() + row_height / 2;
  const bool empty = count == 0;
  const char* hint =
      empty ? "No compatible lens recorded." : "Double click a lens to add the projector with it.";
  DrawTextFrom(canvas, FontId::kBody, ScalePx(14), hint_y, hint, empty ? colours.ink_body : colours.ink_soft,
               width - 2 * ScalePx(14));
  // Painted last to cover the lenses that have scrolled up beneath it; its zone also keeps clicks
  // from reaching them.
  DrawHeader(canvas, width, row_height);
}

void LensListPane::DrawHeader(host::Canvas& canvas, int width, int row_height) {
  const ListColours& colours = Colours();
  const int margin = ScalePx(14);
  FillBox(canvas, {0, 0, Width(), row_height}, colours.band);
  FillBox(canvas, {0, row_height - 1, Width(), 1}, colours.rule);
  AddZone({{0, 0, Width(), 2 * row_height}, search_action::kNothing});
  int centre_y = row_height / 2;
  const int title_end = DrawTextFrom(canvas, FontId::kCaption, margin, centre_y, "LENSES", colours.ink_body);
  DrawTextFrom(canvas, FontId::kBody, title_end + ScalePx(8), centre_y, std::to_string(content_.rows.size()),
               colours.ink_strong);
  DrawTextUpTo(canvas, FontId::kBody, width - margin, centre_y, content_.range_text, colours.ink_body);

  FillBox(canvas, {0, row_height, Width(), row_height}, colours.header_band);
  FillBox(canvas, {0, 2 * row_height - 1, Width(), 1}, colours.rule);
  centre_y += row_height;
  const auto draw = [&](int x, const std::string& text) {
    return DrawTextFrom(canvas, FontId::kCaption, x, centre_y, text, colours.ink_body);
  };
  draw(margin, "MODEL");
  // The scale has ends only when a lens has a throw ratio.
  const auto ratio_text = [&](double ratio) {
    return content_.scale_min > 0 ? FormatAdaptiveDecimals(number_style::kField, 0, false, ratio) : "";
  };
  const int scale_start = draw(bar_x_, ratio_text(content_.scale_min));
  const int scale_end = DrawTextUpTo(canvas, FontId::kCaption, bar_x_ + bar_width_, centre_y,
                                     ratio_text(content_.scale_max), colours.ink_body);
  const std::string title = "THROW RATIO";
  // Left out when the two end numbers crowd it: in a bar of 126 with numbers 20 wide, 86 is free,
  // and a title 75 wide would leave 11.
  if (scale_end - scale_start - host::TextWidth(title, FontId::kCaption) > ScalePx(16)) {
    DrawTextAround(canvas, FontId::kCaption, bar_x_ + bar_width_ / 2, centre_y, title, colours.ink_body);
  }
  DrawTextUpTo(canvas, FontId::kCaption, range_right_, centre_y, "RANGE", colours.ink_body);
  if (loss_width_ > 0) {
    DrawTextAround(canvas, FontId::kCaption, loss_x_ + loss_width_ / 2, centre_y, kLossTitle,
                   colours.ink_body);
  }
}

void LensListPane::DrawLensRow(host::Canvas& canvas, const SearchLensRow& row, int index, const Box& box) {
  const ListColours& colours = Colours();
  // Stripes follow the index in the list and not the place on screen, so they move with the rows.
  FillBox(canvas, box, row.is_selected ? colours.select_wash : index % 2 ? colours.faint : colours.base);
  if (row.is_selected) FillBox(canvas, {0, box.y, ScalePx(2), box.height}, pane_colour::kAccentBright);
  AddZone({box, search_action::kSelectLens, row.lens_id});

  const int centre_y = box.y + box.height / 2;
  const FontId font = row.is_selected ? FontId::kEmphasis : FontId::kBody;
  // The name starts at 14 and so ends at the latest 16 before the bar, which leaves space for the
  // default lens's dot, centred 8 before it.
  DrawTextFrom(canvas, font, ScalePx(14), centre_y, row.name,
               row.is_selected ? colours.ink_strong : colours.ink_body, bar_x_ - ScalePx(30));
  DrawTextUpTo(canvas, FontId::kBody, range_right_, centre_y, row.throw_text, colours.ink_soft);
  if (loss_width_ > 0) DrawLensLoss(canvas, row, centre_y);

  DrawThrowBar(canvas, {bar_x_, centre_y - ScalePx(3), bar_width_, ScalePx(6)},
               {content_.scale_min, content_.scale_max, row.throw_min, row.throw_max}, colours,
               row.is_selected);
  if (row.is_default) {
    const double radius = ScalePx(5) / 2.0;
    canvas.SetColour(pane_colour::kAccentBright);
    canvas.FillEllipse(bar_x_ - ScalePx(8), centre_y, radius, radius);
  }
}

// At its widest and at its longest; once where both are the same.
void LensListPane::DrawLensLoss(host::Canvas& canvas, const SearchLensRow& row, int centre_y) const {
  const auto draw_in = [&](int x, int width, const std::string& text) {
    DrawTextAround(canvas, FontId::kBody, x + width / 2, centre_y, text,
                   text == "-" ? Colours().ink_soft : Colours().ink_body);
  };
  const std::string wide = LossText(row.loss_wide), tele = LossText(row.loss_tele);
  // Compares the rounded texts, not the numbers: 3.21 and 3.24 both read "3.2 %" and appear once
  // in the middle, as do two unknown losses.
  if (wide == tele) return draw_in(loss_x_, loss_width_, wide);
  const int half = loss_width_ / 2;
  draw_in(loss_x_, half, wide);
  draw_in(loss_x_ + half, half, tele);
}

void LensListPane::DrawOverScrollBars(host::Canvas& canvas) {
  DrawMarker(canvas);
  StrokeRoundedBox(canvas, kRightSide | kBottomEdge | kBottomRightCorner, ScalePx(6), pane_colour::kAccent);
}

}  // namespace halvo
