/*
 * Builds the small shapes of the search panes from lines and filled boxes, and keeps the position
 * of the marker line that a pane shows during a drag.
 */
#include "windows/search/search_drawing.h"

#include <algorithm>
#include <utility>

namespace halvo {
namespace {

constexpr host::Rgb8 kBarTrack{55, 83, 111};
constexpr host::Rgb8 kBarFill{163, 201, 239};

}  // namespace

void DrawCross(host::Canvas& canvas, host::Point centre, int reach, host::Rgb8 colour) {
  canvas.SetColour(colour);
  const auto [x, y] = centre;
  canvas.Line({x - reach, y - reach}, {x + reach, y + reach}, ScalePx(1));
  canvas.Line({x - reach, y + reach}, {x + reach, y - reach}, ScalePx(1));
}

void DrawArrowRight(host::Canvas& canvas, int x, int centre_y, int length, host::Rgb8 colour) {
  // Columns one pixel wide that shrink by two: a length of 4 gives heights of 8, 6, 4 and 2.
  for (int step = 0; step < length; ++step) {
    const int half = length - step;
    FillBox(canvas, {x + step, centre_y - half, 1, 2 * half}, colour);
  }
}

void DrawArrowDown(host::Canvas& canvas, int centre_x, int centre_y, int length, host::Rgb8 colour) {
  for (int step = 0; step < length; ++step) {
    // Odd widths keep the tip on centre_x: a length of 4 gives rows of 7, 5, 3 and 1.
    const int half = length - 1 - step;
    FillBox(canvas, {centre_x - half, centre_y - length / 2 + step, 2 * half + 1, 1}, colour);
  }
}

void DrawThrowBar(host::Canvas& canvas, const Box& box, const ThrowBar& bar, const ListColours& colours,
                  bool selected) {
  // The bar stands out from its track, and the track from the row, in either theme.
  const bool dark = colours.dark;
  FillRoundedRect(canvas, box, dark ? kBarTrack : Mix(colours.base, kBarTrack, 0.35));
  const host::Rgb8 fill = selected ? colours.accent_ink : dark ? kBarFill : pane_colour::kAccentBright;
  // Leaves the bare track for a scale without extent, which would divide by zero below, and for a
  // range without a positive end.
  if (bar.scale_min >= bar.scale_max || bar.high <= 0) return;
  const auto place = [&](double ratio) {
    // On a scale from 0.5 to 2.5 in a box 200 wide, a ratio of 1.0 is a quarter of the way and
    // lands at 50.
    const double part = (ratio - bar.scale_min) / (bar.scale_max - bar.scale_min);
    return static_cast<int>(std::clamp(part, 0.0, 1.0) * box.width);
  };
  // A fixed ratio still shows, also at the far end.
  const int least = ScalePx(2);
  // With a width of 200 and a least of 2, a fixed ratio at the far end has both places at 200;
  // left moves back to 198.
  const int left = std::min(place(bar.low), box.width - least);
  const int right = std::max(place(bar.high), left + least);
  FillBox(canvas, {box.x + left, box.y, right - left, box.height}, fill);
}

void MarkedPane::ShowMarker(int x) {
  // The same position again costs no redraw.
  if (std::exchange(marker_x_, x) != x) Redraw();
}

void MarkedPane::DrawMarker(host::Canvas& canvas) const {
  if (marker_x_ >= 0) FillBox(canvas, {marker_x_, 0, 1, Height()}, pane_colour::kAccentBright);
}

}  // namespace halvo
