/*
 * Paints the panel's header bar, its three-column data sheet and its eye toggles. Each Draw loads
 * the palette anew and works out positions from the area's present size, with lengths given at 100
 * % and passed through ScalePx. The header and the sheet keep the content last given to Show,
 * which also asks for a redraw. The eye keeps just its keys and looks their state up in a
 * container it refers to, so it has no state of its own to fall out of step.
 */
#include "windows/configuration/config_areas.h"

#include <algorithm>
#include <array>
#include <span>

#include "windows/configuration/visibility_eyes.h"
#include "windows/panes/list_colours.h"
#include "windows/panes/pane_drawing.h"

namespace halvo {
namespace {

constexpr int kCellInset = 10;  // of the data sheet

// Through points at 100 %, counted from a centre.
void DrawThrough(host::Canvas& canvas, host::Point centre, std::span<const host::Point> points, int width) {
  const auto placed = [&](host::Point point) {
    // The sign is taken off before scaling and put back after, so -6 and 6 land equally far from
    // the centre however ScalePx rounds.
    const auto scaled = [](int length) { return length < 0 ? -ScalePx(-length) : ScalePx(length); };
    return host::Point{centre.x + scaled(point.x), centre.y + scaled(point.y)};
  };
  // Joins neighbours, so five points give four lines, and a single point or none gives nothing.
  for (size_t i = 1; i < points.size(); ++i) canvas.Line(placed(points[i - 1]), placed(points[i]), width);
}

// Ends at the given x; gives back where it begins.
int DrawHeaderBadge(host::Canvas& canvas, int right, int centre_y, const std::string& text, host::Rgb8 badge,
                    const GadgetPalette& palette) {
  const int margin = ScalePx(7), height = host::FontHeight(host::FontId::kPlain) + ScalePx(6);
  const int width = host::TextWidth(text, host::FontId::kPlain) + 2 * margin;
  // The right edge is fixed and a longer text pushes the left edge out, which lets the caller line
  // badges up from the right.
  const Box box{right - width, centre_y - height / 2, width, height};
  FillRoundedRect(canvas, box, Mix(palette.background, badge, 0.22));
  DrawTextFrom(canvas, host::FontId::kPlain, box.x + margin, centre_y, text, Mix(badge, palette.text, 0.35));
  return box.x;
}

}  // namespace

void ConfigHeaderArea::Show(Content content) {
  content_ = std::move(content);
  Redraw();
}

host::Size ConfigHeaderArea::MinSize() {
  return {ScalePx(320), ScalePx(40)};
}

void ConfigHeaderArea::Draw(host::Canvas& canvas) {
  const GadgetPalette palette = LoadGadgetPalette();
  // Stops one pixel short of the bottom, which is left for the dividing line.
  FillVerticalGradient(canvas, {0, 0, Width(), Height() - 1}, palette.Mixed(0.07), palette.background);
  FillBox(canvas, {0, Height() - 1, Width(), 1}, Mix(palette.background, gadget_colour::kOutline, 0.45));

  const int centre_y = Height() / 2, name_x = ScalePx(34);
  canvas.SetColour(content_.has_projector ? palette.outline : palette.label);
  const host::Point centre{ScalePx(16), centre_y};
  // Two legs that meet 6 above the centre; the next call lays a bar across them, so the mark reads
  // as an A.
  DrawThrough(canvas, centre, std::array<host::Point, 3>{{{-6, 6}, {0, -6}, {6, 6}}}, ScalePx(2));
  DrawThrough(canvas, centre, std::array<host::Point, 2>{{{-3, 1}, {3, 1}}}, ScalePx(2));

  if (!content_.has_projector) {
    DrawTextFrom(canvas, host::FontId::kBody, name_x, centre_y, "No projector selected", palette.label);
    return;
  }
  // Each badge moves this edge left, and the name gets what remains. At 100 % and 320 wide it
  // starts at 310; a badge 60 wide begins at 250 and leaves the edge at 244, so the name has 244 -
  // 34 - 8 = 202.
  int right = Width() - ScalePx(10);
  const auto draw_badge = [&](const std::string& text, host::Rgb8 colour) {
    right = DrawHeaderBadge(canvas, right, centre_y, text, colour, palette) - ScalePx(6);
  };
  draw_badge(content_.mode, gadget_colour::kAccent);
  if (content_.selected > 1) draw_badge(std::to_string(content_.selected) + " selected", palette.label);
  DrawTextFrom(canvas, host::FontId::kEmphasis, name_x, centre_y, content_.name, palette.text,
               right - name_x - ScalePx(8));
}

// The size depends on the texts and the row count, so it is measured before and after the swap,
// and the layout is redone just when it differs.
void ConfigSpecArea::Show(SpecSheetCells sheet) {
  const host::Size before = MinSize();
  sheet_ = std::move(sheet);
  if (MinSize() != before) LayoutChanged();
  Redraw();
}

int ConfigSpecArea::Rows() const {
  // Rounds up to whole rows: 13 cells need 5. Four is the least, so an empty sheet keeps its
  // height.
  return std::max(4, (static_cast<int>(sheet_.cells.size()) + 2) / 3);
}

// Wide enough for its texts, within reason.
host::Size ConfigSpecArea::MinSize() {
  int column = 0;
  for (const SpecCell& cell : sheet_.cells) {
    column = std::max({column, host::TextWidth(cell.label, host::FontId::kPlain),
                       host::TextWidth(cell.value, host::FontId::kEmphasis)});
  }
  // At 100 % a widest text of 100 makes columns of 120 and a sheet of 360. Columns stop at 180,
  // and the sheet never asks for less than 320.
  const int width = 3 * std::min(column + 2 * ScalePx(kCellInset), ScalePx(180));
  return {std::max(ScalePx(320), width), Rows() * ScalePx(34) + ScalePx(22)};
}

void ConfigSpecArea::Draw(host::Canvas& canvas) {
  const GadgetPalette palette = LoadGadgetPalette();
  const int title_height = ScalePx(20), row_height = ScalePx(34), margin = ScalePx(12);
  FillBox(canvas, {0, 0, Width(), Height()}, palette.background);
  FillBox(canvas, {0, 0, Width(), title_height}, palette.Mixed(0.05));
  DrawTextFrom(canvas, host::FontId::kPlain, margin, title_height / 2, "SPECIFICATIONS", palette.label);

  if (!sheet_.found || sheet_.cells.empty()) {
    DrawTextAt(canvas, host::FontId::kBody, {margin, ScalePx(32)}, "No model selected", palette.dim);
    return;
  }
  const auto missing = std::count_if(sheet_.cells.begin(), sheet_.cells.end(),
                                     [](const SpecCell& cell) { return cell.value.empty(); });
  if (missing > 0) {
    DrawTextUpTo(canvas, host::FontId::kPlain, Width() - margin, title_height / 2,
                 std::to_string(missing) + " N.C", palette.dim);
  }

  const int column_width = Width() / 3, inset = ScalePx(kCellInset),
            line = host::FontHeight(host::FontId::kPlain);
  for (size_t i = 0; i < sheet_.cells.size(); ++i) {
    const SpecCell& cell = sheet_.cells[i];
    // Cells run left to right, then down: cell 4 lies in column 1 of row 1, whose top is at 20 +
    // 34 = 54 at 100 %.
    const int x = static_cast<int>(i % 3) * column_width;
    const int y = title_height + static_cast<int>(i / 3) * row_height;
    // The first cell of a row draws the line across the full width; the other two each draw the
    // divider on their left.
    if (x == 0) FillBox(canvas, {0, y, Width(), 1}, palette.grid);
    if (x > 0) FillBox(canvas, {x, y, 1, row_height}, palette.grid);
    const host::Point place{x + inset, y + (row_height - 2 * line) / 2}, below{place.x, place.y + line};
    const int room = column_width - 2 * inset;
    DrawTextAt(canvas, host::FontId::kPlain, place, cell.label, palette.label, room);
    if (cell.value.empty()) {
      DrawTextAt(canvas, host::FontId::kBody, below, "N.C", palette.dim, room);
    } else {
      DrawTextAt(canvas, host::FontId::kEmphasis, below, cell.value, palette.strong, room);
    }
  }
}

host::Size VisibilityToggleArea::MinSize() {
  return {ScalePx(20), ScalePx(16)};
}

void VisibilityToggleArea::Draw(host::Canvas& canvas) {
  const GadgetPalette palette = LoadGadgetPalette();
  const host::Point centre{Width() / 2, Height() / 2};
  // How low its corners, its sides and its middle lie.
  const auto draw_lid = [&](int corner, int side, int middle) {
    const host::Point lid[] = {{-6, corner}, {-3, side}, {0, middle}, {3, side}, {6, corner}};
    DrawThrough(canvas, centre, lid, ScalePx(1));
  };
  // One hidden key is enough to close the eye. The closed lid is a single curve that sags below
  // the centre.
  if (!AreAllShown(values_, keys_)) {
    canvas.SetColour(palette.dim);
    draw_lid(2, 4, 5);
    return;
  }
  canvas.SetColour(palette.strong);
  // Both lids share their corners at height 0 and bow 3 up and 3 down, which closes the outline
  // around the pupil.
  draw_lid(0, -2, -3);
  draw_lid(0, 2, 3);
  canvas.FillEllipse(centre.x, centre.y, ScalePx(2), ScalePx(2));
}

// Changes no key itself: it sends the gadget's action and leaves the values to whoever handles
// that. Events other than a press are passed on as unhandled.
bool VisibilityToggleArea::Input(const host::InputEvent& event) {
  if (!event.IsPress()) return false;
  SendAction(host::Container());
  return true;
}

}  // namespace halvo
