/*
 * Draws the manager's small signs from boxes, discs and strokes, scaled from a common grid to the
 * size asked for. Minimum lengths keep them readable when small. The parameter icons are
 * different: ParameterIcons::Draw prefers a recoloured picture, which it keeps for each size and
 * colour, and turns to a drawn glyph when there is none.
 */
#include "windows/manager/manager_glyphs.h"

#include <algorithm>
#include <cstdlib>

#include "drawing/white_icon.h"
#include "windows/panes/pane_drawing.h"

namespace halvo {
namespace {

// The signs are designed in a square of 13 units; lengths are whole pixels.
struct Unit {
  int size;
  // Multiplies before dividing, and cuts off the rest: at size 11, 5 units are 55 / 13 = 4 pixels.
  int operator()(int units) const { return units * size / 13; }
  // For parts that would otherwise shrink away: at size 11, 2 units give 1 pixel, which a least of
  // 2 raises to 2.
  int AtLeast(int least, int units) const { return std::max(least, (*this)(units)); }
};

void FillDisc(host::Canvas& canvas, host::Point centre, double radius, host::Rgb8 colour) {
  canvas.SetColour(colour);
  canvas.FillEllipse(centre.x, centre.y, radius, radius);
}

// With a square pen.
void Stroke(host::Canvas& canvas, host::Point from, host::Point to, int pen, host::Rgb8 colour) {
  const int across = to.x - from.x, down = to.y - from.y;
  // One step per pixel of the longer direction leaves no gaps. The 1 keeps a stroke whose ends
  // coincide from dividing by zero; it draws its square at that spot.
  const int steps = std::max({std::abs(across), std::abs(down), 1});
  for (int step = 0; step <= steps; ++step) {
    const int x = from.x + step * across / steps, y = from.y + step * down / steps;
    FillBox(canvas, {x - pen / 2, y - pen / 2, pen, pen}, colour);
  }
}

void DrawWidthGlyph(host::Canvas& canvas, host::Point centre, int size, host::Rgb8 colour) {
  const int width = std::max(9, size), height = Unit{size}.AtLeast(6, 9);
  const int left = centre.x - width / 2;
  DrawRoundedFrame(canvas, {left, centre.y - height / 2, width, height}, colour);
  FillBox(canvas, {left + 2, centre.y, width - 4, 1}, colour);
  // The end ticks sit on the first and last pixel of the bar: with a width of 13 and left at 0,
  // the bar covers 2 to 10 and the ticks stand at 2 and 10.
  for (const int x : {left + 2, left + width - 3}) FillBox(canvas, {x, centre.y - 1, 1, 3}, colour);
}

void DrawScreenPointGlyph(host::Canvas& canvas, host::Point centre, int size, host::Rgb8 colour,
                          host::Rgb8 background) {
  const Unit unit{size};
  const int circle = unit.AtLeast(7, 9), tick = unit.AtLeast(2, 2), reach = circle / 2;
  // The background disc has to come first, as it covers whatever lies below; the ring, dot and
  // four outer ticks go over it.
  FillDisc(canvas, centre, circle / 2.0, background);
  canvas.SetColour(colour);
  canvas.DrawEllipse(centre.x, centre.y, circle / 2.0, circle / 2.0);
  FillDisc(canvas, centre, unit.AtLeast(2, 3) / 2.0, colour);
  FillBox(canvas, {centre.x - reach - tick, centre.y, tick, 1}, colour);
  FillBox(canvas, {centre.x + reach, centre.y, tick, 1}, colour);
  FillBox(canvas, {centre.x, centre.y - reach - tick, 1, tick}, colour);
  FillBox(canvas, {centre.x, centre.y + reach, 1, tick}, colour);
}

void DrawBankingGlyph(host::Canvas& canvas, host::Point centre, int size, host::Rgb8 colour) {
  const Unit unit{size};
  const int reach = unit.AtLeast(4, 5);
  Stroke(canvas, {centre.x - reach, centre.y}, {centre.x + reach, centre.y}, unit.AtLeast(2, 2), colour);
  FillDisc(canvas, centre, unit.AtLeast(3, 4) / 2.0, colour);
}

std::unique_ptr<host::Bitmap> IconIn(host::Rgb8 colour, ParameterIcon icon, int size) {
  auto picture = MakeWhiteIcon(ProjectorUiIcon(static_cast<std::size_t>(icon)).get(), size);
  // A missing picture skips the loop and is returned as null, which makes Draw fall back to a
  // glyph.
  for (int y = 0; picture && y < picture->Height(); ++y) {
    for (int x = 0; x < picture->Width(); ++x) picture->SetPixel(x, y, colour);
  }
  return picture;
}

}  // namespace

void DrawCheckMark(host::Canvas& canvas, host::Point centre, int size, host::Rgb8 colour) {
  const Unit unit{size};
  const int left = centre.x - size / 2, top = centre.y - size / 2, pen = unit.AtLeast(2, 2);
  // At size 11 the mark runs from (1, 5) down to (4, 8) and up to (9, 2), counted from its top
  // left. Both strokes share this point, so they join.
  const host::Point bottom{left + unit(5), top + unit(10)};
  Stroke(canvas, {left + unit(2), top + unit(7)}, bottom, pen, colour);
  Stroke(canvas, bottom, {left + unit(11), top + unit(3)}, pen, colour);
}

void DrawLampGlyph(host::Canvas& canvas, host::Point centre, int size, host::Rgb8 colour) {
  const Unit unit{size};
  const int bulb = unit.AtLeast(5, 8), x = centre.x, y = centre.y;
  FillDisc(canvas, {x, y - unit(2)}, bulb / 2.0, colour);
  // Twice the half width plus one is always odd, which keeps the parts centred under the bulb.
  const auto fill = [&](int half_width, int top, int height) {
    FillBox(canvas, {x - half_width, top, 2 * half_width + 1, height}, colour);
  };
  fill(bulb / 3, y + unit(1), unit.AtLeast(2, 3));
  fill(bulb / 3, y + unit(5), 1);
  fill(bulb / 4, y + unit(7), 1);
}

void DrawCameraGlyph(host::Canvas& canvas, host::Point centre, int size, host::Rgb8 colour, host::Rgb8 lens) {
  const Unit unit{size};
  const int height = unit.AtLeast(6, 8), width = unit.AtLeast(9, 12), finder = unit.AtLeast(1, 2);
  const int left = centre.x - width / 2, top = centre.y - height / 2;
  // The finder's last row is just above the body, which starts at top + 1, so the two touch
  // without a gap at any finder height.
  FillBox(canvas, {left + width / 4, top - finder + 1, width / 3, finder}, colour);
  FillBox(canvas, {left, top + 1, width, height}, colour);
  // The first division is whole, the second is not: a height of 7 gives 3 and a radius of 1.5.
  FillDisc(canvas, {centre.x, centre.y + 1}, height / 2 / 2.0, lens);
}

void DrawLockGlyph(host::Canvas& canvas, host::Point centre, int size, host::Rgb8 colour, host::Rgb8 body) {
  const Unit unit{size};
  const int height = unit.AtLeast(4, 8), width = unit.AtLeast(7, 10), shackle = size - height;
  const int left = centre.x - width / 2, top = centre.y - size / 2, line = std::max(1, size / 11);
  // At tiny sizes the body's least height uses up the room: size 5 leaves a shackle of 1, and only
  // the body is drawn.
  if (shackle > 1) {
    const int from = left + width / 6, to = left + width - width / 6;
    for (const int x : {from, to - line}) FillBox(canvas, {x, top + line, line, shackle - line}, colour);
    // The bar lies between the posts, which begin one line lower, so the corners stay open and
    // look rounded. At size 13 it is 6 wide, between posts at left + 1 and left + 8.
    FillBox(canvas, {from + line, top, to - from - 2 * line, line}, colour);
  }
  const Box box{left, top + shackle, width, height};
  FillBox(canvas, box, body);
  DrawRoundedFrame(canvas, box, colour);
}

void ParameterIcons::Draw(host::Canvas& canvas, ParameterIcon icon, host::Point centre, int size,
                          host::Rgb8 colour, host::Rgb8 background) {
  const auto kind = static_cast<std::size_t>(icon);
  auto& made = entries_[kind];
  auto entry = std::find_if(made.begin(), made.end(),
                            [&](const Entry& each) { return each.size == size && each.colour == colour; });
  if (entry == made.end()) {
    // Not found: the slots of this kind are filled in turn, so the one made longest ago is
    // replaced. More sizes and colours in use than slots would rebuild pictures at every draw.
    entry = made.begin() + static_cast<std::ptrdiff_t>(next_[kind]);
    next_[kind] = (next_[kind] + 1) % made.size();
    *entry = {size, colour, IconIn(colour, icon, size)};
  }
  // An entry without a picture is kept as well, so a failed icon isn't tried again while its slot
  // lasts.
  if (entry->picture) {
    canvas.DrawBitmap(*entry->picture, {centre.x - size / 2, centre.y - size / 2}, {size, size});
  } else if (icon == ParameterIcon::kScreenWidth) {
    DrawWidthGlyph(canvas, centre, size, colour);
  } else if (icon == ParameterIcon::kScreenPoint) {
    DrawScreenPointGlyph(canvas, centre, size, colour, background);
  } else {
    DrawBankingGlyph(canvas, centre, size, colour);
  }
}

}  // namespace halvo
