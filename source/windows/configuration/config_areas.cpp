#include "windows/configuration/config_areas.h"

#include <algorithm>
#include <array>
#include <span>

#include "windows/configuration/visibility_keys.h"
#include "windows/panes/list_colours.h"
#include "windows/panes/pane_drawing.h"

namespace halvo {
namespace {

constexpr int kCellInset = 10;  // of the data sheet

int TextTop(int centre_y, const host::Font& font) {
  return centre_y - host::FontHeight(font) / 2;
}

// Through points at 100 %, counted from a centre.
void DrawThrough(host::Canvas& canvas, host::Point centre, std::span<const host::Point> points, int width) {
  const auto placed = [&](host::Point point) {
    const auto scaled = [](int length) { return length < 0 ? -ScalePx(-length) : ScalePx(length); };
    return host::Point{centre.x + scaled(point.x), centre.y + scaled(point.y)};
  };
  for (size_t i = 1; i < points.size(); ++i) canvas.Line(placed(points[i - 1]), placed(points[i]), width);
}

// Ends at the given x; gives back where it begins.
int DrawHeaderBadge(host::Canvas& canvas, int right, int centre_y, const std::string& text, host::Rgb8 badge,
                    const GadgetPalette& palette) {
  canvas.SetFont(host::FontId::kPlain);
  const int margin = ScalePx(7), height = host::FontHeight(host::FontId::kPlain) + ScalePx(6);
  const int width = host::TextWidth(text, host::FontId::kPlain) + 2 * margin;
  const Box box{right - width, centre_y - height / 2, width, height};
  FillRoundedRect(canvas, box, Mix(palette.background, badge, 0.22));
  canvas.DrawText({box.x + margin, TextTop(centre_y, host::FontId::kPlain)}, text,
                  Mix(badge, palette.text, 0.35));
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
  const host::Rgb8 dim = palette.Mixed(0.62);
  FillVerticalGradient(canvas, {0, 0, Width(), Height() - 1}, palette.Mixed(0.07), palette.background);
  FillBox(canvas, {0, Height() - 1, Width(), 1}, Mix(palette.background, gadget_colour::kOutline, 0.45));

  const int centre_y = Height() / 2, name_x = ScalePx(34);
  canvas.SetColour(content_.has_projector ? gadget_colour::kOutline : dim);
  const host::Point centre{ScalePx(16), centre_y};
  DrawThrough(canvas, centre, std::array<host::Point, 3>{{{-6, 6}, {0, -6}, {6, 6}}}, ScalePx(2));
  DrawThrough(canvas, centre, std::array<host::Point, 2>{{{-3, 1}, {3, 1}}}, ScalePx(2));

  if (!content_.has_projector) {
    canvas.SetFont(host::FontId::kBody);
    canvas.DrawText({name_x, TextTop(centre_y, host::FontId::kBody)}, "No projector selected", dim);
    return;
  }
  int right = Width() - ScalePx(10);
  const auto draw_badge = [&](const std::string& text, host::Rgb8 colour) {
    right = DrawHeaderBadge(canvas, right, centre_y, text, colour, palette) - ScalePx(6);
  };
  draw_badge(content_.mode, gadget_colour::kAccent);
  if (content_.selected > 1) draw_badge(std::to_string(content_.selected) + " selected", dim);
  const host::Font font = host::FontId::kEmphasis;
  canvas.SetFont(font);
  canvas.DrawText({name_x, TextTop(centre_y, font)},
                  ElideToWidth(content_.name, right - name_x - ScalePx(8), font), palette.text);
}

void ConfigSpecArea::Show(SpecSheetCells sheet) {
  const host::Size before = MinSize();
  sheet_ = std::move(sheet);
  if (MinSize() != before) LayoutChanged();
  Redraw();
}

int ConfigSpecArea::Rows() const {
  return std::max(4, (static_cast<int>(sheet_.cells.size()) + 2) / 3);
}

// Wide enough for its texts, within reason.
host::Size ConfigSpecArea::MinSize() {
  int column = 0;
  for (const SpecCell& cell : sheet_.cells) {
    column = std::max({column, host::TextWidth(cell.label, host::FontId::kPlain),
                       host::TextWidth(cell.value, host::FontId::kEmphasis)});
  }
  const int width = 3 * std::min(column + 2 * ScalePx(kCellInset), ScalePx(180));
  return {std::max(ScalePx(320), width), Rows() * ScalePx(34) + ScalePx(22)};
}

void ConfigSpecArea::Draw(host::Canvas& canvas) {
  const GadgetPalette palette = LoadGadgetPalette();
  const host::Rgb8 label = palette.Mixed(0.62), dim = palette.Mixed(0.38), grid = palette.Mixed(0.13);
  const int title_height = ScalePx(20), row_height = ScalePx(34), margin = ScalePx(12);
  FillBox(canvas, {0, 0, Width(), Height()}, palette.background);
  FillBox(canvas, {0, 0, Width(), title_height}, palette.Mixed(0.05));
  const int title_y = TextTop(title_height / 2, host::FontId::kPlain);
  canvas.SetFont(host::FontId::kPlain);
  canvas.DrawText({margin, title_y}, "SPECIFICATIONS", label);

  if (!sheet_.found || sheet_.cells.empty()) {
    canvas.SetFont(host::FontId::kBody);
    canvas.DrawText({margin, ScalePx(32)}, "No model selected", dim);
    return;
  }
  const auto missing = std::count_if(sheet_.cells.begin(), sheet_.cells.end(),
                                     [](const SpecCell& cell) { return cell.value.empty(); });
  if (missing > 0) DrawTextRight(canvas, {Width() - margin, title_y}, std::to_string(missing) + " N.C", dim);

  const int column_width = Width() / 3, inset = ScalePx(kCellInset),
            line = host::FontHeight(host::FontId::kPlain);
  for (size_t i = 0; i < sheet_.cells.size(); ++i) {
    const SpecCell& cell = sheet_.cells[i];
    const int x = static_cast<int>(i % 3) * column_width;
    const int y = title_height + static_cast<int>(i / 3) * row_height;
    if (x == 0) FillBox(canvas, {0, y, Width(), 1}, grid);
    if (x > 0) FillBox(canvas, {x, y, 1, row_height}, grid);
    const auto draw = [&](int text_y, const std::string& text, const host::Font& font, host::Rgb8 colour) {
      canvas.SetFont(font);
      canvas.DrawText({x + inset, text_y}, ElideToWidth(text, column_width - 2 * inset, font), colour);
    };
    const int label_y = y + (row_height - 2 * line) / 2;
    draw(label_y, cell.label, host::FontId::kPlain, label);
    if (cell.value.empty()) {
      draw(label_y + line, "N.C", host::FontId::kBody, dim);
    } else {
      draw(label_y + line, cell.value, host::FontId::kEmphasis, palette.Mixed(0.94));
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
  if (!AreAllShown(values_, keys_)) {
    canvas.SetColour(palette.Mixed(0.32));
    draw_lid(2, 4, 5);
    return;
  }
  canvas.SetColour(palette.Mixed(0.78));
  draw_lid(0, -2, -3);
  draw_lid(0, 2, 3);
  canvas.SetColour(palette.Mixed(0.94));
  canvas.FillEllipse(centre.x, centre.y, ScalePx(2), ScalePx(2));
}

bool VisibilityToggleArea::Input(const host::InputEvent& event) {
  if (!event.IsPress()) return false;
  SendAction(host::Container());
  return true;
}

}  // namespace halvo
