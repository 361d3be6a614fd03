/*
 * Draws the boxes, frames and single lines of text that lists and panes are made of. Round shapes
 * are painted row by row: RowInsets says how far a row's ends are indented, and both fills and
 * outlines follow it, so they match. Texts pass through ElideToWidth before they are drawn, and
 * those that are placed by their width are cut first and measured afterwards. A box's Right() and
 * Bottom() lie one pixel beyond it, whereas the canvas takes the last pixel itself.
 */
#include "windows/panes/pane_drawing.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "text/utf8.h"
#include "windows/panes/list_colours.h"

namespace halvo {
namespace {

void FillRow(host::Canvas& canvas, int left, int right, int y) {
  canvas.FillRectangle({left, y}, {right, y});
}

// How far a round corner is indented, so many pixels from the centre of its circle.
int CornerInset(int radius, double from_centre) {
  // Half the chord of the circle at that distance, rounded to whole pixels, is taken from the
  // radius. For a radius of 4, a distance of 3.5 gives an inset of 2, and 0.5 gives 0.
  const double square = static_cast<double>(radius) * radius - from_centre * from_centre;
  return square > 0 ? radius - static_cast<int>(std::sqrt(square) + 0.5) : radius;
}

// How far the two ends of a row are indented in a box of that height. A corner that isn't round indents
// nothing.
struct Insets {
  int left = 0, right = 0;
};
Insets RowInsets(int row, int height, int radius, int parts) {
  const auto insets = [&](double from_centre, int left_corner, int right_corner) {
    const int inset = CornerInset(radius, from_centre);
    return Insets{parts & left_corner ? inset : 0, parts & right_corner ? inset : 0};
  };
  // Distances go to the middle of a pixel row, hence the half. With a radius of 4 and a height of
  // 20, rows 0 and 19 are both 3.5 from their centres, so top and bottom mirror each other.
  if (row < radius) return insets(radius - row - 0.5, kTopLeftCorner, kTopRightCorner);
  if (row >= height - radius)
    return insets(row - (height - radius) + 0.5, kBottomLeftCorner, kBottomRightCorner);
  return {};
}

// The sum of all eight BoxPart bits.
constexpr int kAllParts = 255;

bool IsDigit(std::string_view text, size_t at) {
  return at < text.size() && text[at] >= '0' && text[at] <= '9';
}

// Between two digits of one number, which may be grouped and have decimals: its first digits alone would be
// another number.
bool IsWithinNumber(std::string_view text, size_t at) {
  // A separator counts only with a digit right after it, so the full stop that ends a sentence
  // doesn't.
  const auto separates = [&](size_t i) {
    return std::string_view(" .,").find(text[i]) != std::string_view::npos && IsDigit(text, i + 1);
  };
  if (at == 0) return false;
  // In "1 250", the places 1, 2 and 3 are all within the number. In "Lamp 12", the places 4 and 5
  // are not, because no digit stands before the space.
  if (IsDigit(text, at))
    return IsDigit(text, at - 1) || (at > 1 && separates(at - 1) && IsDigit(text, at - 2));
  return separates(at) && IsDigit(text, at - 1);
}

int LimitedRadius(const Box& box, int radius) {
  // With at most half of each side, the curves of opposite corners can't overlap.
  return std::min({radius, box.height / 2, box.width / 2});
}

void StrokeBox(host::Canvas& canvas, const Box& box, int parts, int radius, host::Rgb8 colour) {
  canvas.SetColour(colour);
  const int last = box.Right() - 1;
  Insets before;
  for (int row = 0; row < box.height; ++row) {
    const Insets now = RowInsets(row, box.height, radius, parts);
    const int y = box.y + row;
    // The first row has none above it, so its sides are one pixel wide.
    if (row == 0) before = now;
    // Rows between the first and the last test against 0 and get no edge, just their sides.
    if (parts & (row == 0 ? kTopEdge : row == box.height - 1 ? kBottomEdge : 0)) {
      FillRow(canvas, box.x + now.left, last - now.right, y);
    }
    // Runs as long as the curve moved since the row above leave no gaps.
    if (parts & kLeftSide) FillRow(canvas, box.x + now.left, box.x + std::max(now.left, before.left), y);
    // The mirror of the left side: with a radius of 4 the insets begin with 2, 1, 0, so row 1
    // covers the insets 2 to 1 and row 2 covers 1 to 0.
    if (parts & kRightSide) FillRow(canvas, last - std::max(now.right, before.right), last - now.right, y);
    before = now;
  }
}

}  // namespace

int ScalePx(int length) {
  // The width of a digit in the body font stands for the user's text size, and 7 pixels is 100 %.
  // Adding 3 rounds to the nearest pixel: at a digit width of 9, a length of 10 becomes 93 / 7 =
  // 13.
  const int digit = std::max(1, host::TextWidth("0", host::FontId::kBody));
  return (length * digit + 3) / 7;
}

void FillBox(host::Canvas& canvas, const Box& box, host::Rgb8 colour) {
  if (box.width <= 0 || box.height <= 0) return;
  canvas.SetColour(colour);
  canvas.FillRectangle({box.x, box.y}, {box.Right() - 1, box.Bottom() - 1});
}

void FillVerticalGradient(host::Canvas& canvas, const Box& box, host::Rgb8 top, host::Rgb8 bottom) {
  for (int row = 0; row < box.height; ++row) {
    // Dividing by height - 1 lets the last row reach the bottom colour exactly. A single row has
    // the top colour, and the test keeps it from dividing by 0.
    const double part = box.height > 1 ? static_cast<double>(row) / (box.height - 1) : 0;
    FillBox(canvas, {box.x, box.y + row, box.width, 1}, Mix(top, bottom, part));
  }
}

void FillRoundedRect(host::Canvas& canvas, const Box& box, host::Rgb8 colour) {
  // A box this small would vanish once its corners were taken off, so it is filled whole.
  if (box.width <= 2 || box.height <= 2) return FillBox(canvas, box, colour);
  // Two overlapping boxes, one narrower and one lower by a pixel at each end, leave out just the
  // corners. For 10 by 6 they are 8 by 6 and 10 by 4.
  FillBox(canvas, {box.x + 1, box.y, box.width - 2, box.height}, colour);
  FillBox(canvas, {box.x, box.y + 1, box.width, box.height - 2}, colour);
}

void DrawRoundedFrame(host::Canvas& canvas, const Box& box, host::Rgb8 colour) {
  if (box.width < 3 || box.height < 3) return;
  for (const int y : {box.y, box.Bottom() - 1}) FillBox(canvas, {box.x + 1, y, box.width - 2, 1}, colour);
  for (const int x : {box.x, box.Right() - 1}) FillBox(canvas, {x, box.y + 1, 1, box.height - 2}, colour);
}

void FillRoundedBox(host::Canvas& canvas, const Box& box, int radius, host::Rgb8 colour) {
  if (box.width <= 0 || box.height <= 0) return;
  radius = LimitedRadius(box, radius);
  canvas.SetColour(colour);
  for (int row = 0; row < box.height; ++row) {
    const Insets insets = RowInsets(row, box.height, radius, kAllParts);
    FillRow(canvas, box.x + insets.left, box.Right() - 1 - insets.right, box.y + row);
  }
}

void OutlineRoundedBox(host::Canvas& canvas, const Box& box, int radius, host::Rgb8 colour) {
  if (box.width <= 2 || box.height <= 2) return;
  StrokeBox(canvas, box, kAllParts, LimitedRadius(box, radius), colour);
}

void StrokeRoundedBox(host::Canvas& canvas, int parts, int radius, host::Rgb8 colour) {
  const Box box{0, 0, canvas.Width(), canvas.Height()};
  if (box.width < 3 || box.height < 2) return;
  // The radius isn't limited here, so a low pane with round top corners only can curve over more
  // than half its height.
  StrokeBox(canvas, box, parts, radius, colour);
}

int DrawTextAt(host::Canvas& canvas, const host::Font& font, host::Point top_left, std::string_view text,
               host::Rgb8 colour, int room) {
  canvas.SetFont(font);
  // Measured and drawn with the same font, or the cut wouldn't fit the room.
  return canvas.DrawText(top_left, ElideToWidth(text, room, font), colour);
}

int DrawTextFrom(host::Canvas& canvas, const host::Font& font, int x, int centre_y, std::string_view text,
                 host::Rgb8 colour, int room) {
  return DrawTextAt(canvas, font, {x, centre_y - host::FontHeight(font) / 2}, text, colour, room);
}

int DrawTextUpTo(host::Canvas& canvas, const host::Font& font, int x, int centre_y, std::string_view text,
                 host::Rgb8 colour, int room) {
  // Cut before it is measured, as the left end depends on what is really shown. It is then passed
  // on without a room, so it isn't cut again.
  const std::string shown = ElideToWidth(text, room, font);
  const int left = x - host::TextWidth(shown, font);
  DrawTextFrom(canvas, font, left, centre_y, shown, colour);
  return left;
}

int DrawTextAround(host::Canvas& canvas, const host::Font& font, int centre_x, int centre_y,
                   std::string_view text, host::Rgb8 colour, int room) {
  const std::string shown = ElideToWidth(text, room, font);
  return DrawTextFrom(canvas, font, centre_x - host::TextWidth(shown, font) / 2, centre_y, shown, colour);
}

Box DrawTextPill(host::Canvas& canvas, int x, int centre_y, std::string_view text, const TextPill& pill) {
  const host::Font font = host::FontId::kBody;
  const int padding = ScalePx(pill.padding);
  const int height = host::FontHeight(font) + 2 * ScalePx(4);
  // The extra room lies to the right of the text, which itself begins right after the left
  // padding.
  const int width = host::TextWidth(text, font) + 2 * padding + ScalePx(pill.extra);
  const Box box{x, centre_y - height / 2, width, height};
  const int radius = std::min(height / 3, ScalePx(4));
  FillRoundedBox(canvas, box, radius, pill.fill);
  OutlineRoundedBox(canvas, box, radius, pill.outline);
  DrawTextAt(canvas, font, {x + padding, box.y + ScalePx(4)}, text, pill.text);
  return box;
}

std::string ElideToWidth(std::string_view text, int width, const host::Font& font) {
  if (width < 1) return "";
  if (host::TextWidth(text, font) <= width) return std::string(text);
  const auto cut = [&](size_t bytes) { return std::string(text.substr(0, bytes)) + "..."; };

  // Where the text may be cut: before each of its characters. The more is kept, the wider it gets.
  std::vector<size_t> cuts;
  for (size_t i = 0; i < text.size(); ++i) {
    // Places inside a UTF-8 character or a number are left out. "Lamp 1250" can thus become "Lamp
    // ..." but not "Lamp 12...".
    if (!quern::ContinuesCharacter(text[i]) && !IsWithinNumber(text, i)) cuts.push_back(i);
  }
  // A binary search, so a long text needs few measurements. It relies on the widths growing from
  // cut to cut.
  const auto too_wide = std::partition_point(
      cuts.begin(), cuts.end(), [&](size_t bytes) { return host::TextWidth(cut(bytes), font) <= width; });
  // The search gives the first cut that is too wide, so the one before it is the longest that
  // fits.
  return cut(too_wide == cuts.begin() ? 0 : *std::prev(too_wide));
}

std::string UpperAscii(std::string_view text) {
  std::string upper(text);
  for (char& letter : upper) {
    // The bytes of longer UTF-8 characters lie outside this range, so they stay whole.
    if (letter >= 'a' && letter <= 'z') letter = static_cast<char>(letter - 'a' + 'A');
  }
  return upper;
}

}  // namespace halvo
