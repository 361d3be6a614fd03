// Shapes and texts of lists and panes. Lengths are real pixels; ScalePx makes them from those of the design.
#pragma once

#include <limits>
#include <string>
#include <string_view>

#include "host/canvas.h"

namespace halvo {

// What a length at 100 % is at the size that the user reads at.
int ScalePx(int length);

struct Box {
  int x = 0, y = 0, width = 0, height = 0;
  int Right() const { return x + width; }    // the first pixel beyond
  int Bottom() const { return y + height; }  // likewise
  bool Contains(int px, int py) const { return px >= x && px < Right() && py >= y && py < Bottom(); }
};

// Nothing when the box is empty.
void FillBox(host::Canvas& canvas, const Box& box, host::Rgb8 colour);
void FillVerticalGradient(host::Canvas& canvas, const Box& box, host::Rgb8 top, host::Rgb8 bottom);

// Without its four corner pixels.
void FillRoundedRect(host::Canvas& canvas, const Box& box, host::Rgb8 colour);
void DrawRoundedFrame(host::Canvas& canvas, const Box& box, host::Rgb8 colour);

// The radius is cut to half of the smaller side.
void FillRoundedBox(host::Canvas& canvas, const Box& box, int radius, host::Rgb8 colour);
void OutlineRoundedBox(host::Canvas& canvas, const Box& box, int radius, host::Rgb8 colour);

// Sides and corners of a frame that several panes share.
enum BoxPart : int {
  kLeftSide = 1,
  kRightSide = 2,
  kTopEdge = 4,
  kBottomEdge = 8,
  kTopLeftCorner = 16,
  kTopRightCorner = 32,
  kBottomLeftCorner = 64,
  kBottomRightCorner = 128,
};
// Along the border of the whole canvas.
void StrokeRoundedBox(host::Canvas& canvas, int parts, int radius, host::Rgb8 colour);

// One line of text. What has no room is cut and ends in "...". Three of them are centred on a height. Gives
// back where the text ends; the one that runs up to x, where it begins.
inline constexpr int kAnyWidth = std::numeric_limits<int>::max();
int DrawTextAt(host::Canvas& canvas, const host::Font& font, host::Point top_left, std::string_view text,
               host::Rgb8 colour, int room = kAnyWidth);
int DrawTextFrom(host::Canvas& canvas, const host::Font& font, int x, int centre_y, std::string_view text,
                 host::Rgb8 colour, int room = kAnyWidth);
int DrawTextUpTo(host::Canvas& canvas, const host::Font& font, int x, int centre_y, std::string_view text,
                 host::Rgb8 colour, int room = kAnyWidth);
int DrawTextAround(host::Canvas& canvas, const host::Font& font, int centre_x, int centre_y,
                   std::string_view text, host::Rgb8 colour, int room = kAnyWidth);

struct TextPill {
  host::Rgb8 fill, outline, text;
  int padding = 9;  // left and right of the text, at 100 %
  int extra = 0;    // after it, for a cross or an arrow, at 100 %
};
// Centred on y. Gives back the box that it fills.
Box DrawTextPill(host::Canvas& canvas, int x, int centre_y, std::string_view text, const TextPill& pill);

// The longest beginning that fits, followed by "..." unless it is all. "..." alone when nothing fits, and
// nothing at all without any room. A number is never cut, as another one would be left of it.
std::string ElideToWidth(std::string_view text, int width, const host::Font& font);

// Leaves letters beyond ASCII as they are.
std::string UpperAscii(std::string_view text);

}  // namespace halvo
