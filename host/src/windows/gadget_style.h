// What the host's own gadgets look like.
#pragma once

#include "host/canvas.h"
#include "windows/rectangle.h"

namespace host {

// Pixels of the screen for pixels at 100 %.
int ScaledPixels(int at_100_percent);

struct GadgetColours {
  Rgb8 background, text, field, field_text, selection, selected_text;
  Rgb8 edge;    // around fields and groups
  Rgb8 raised;  // buttons and combos
  Rgb8 accent;  // what is on, and what has the focus
  Rgb8 faded;   // texts that can't be used
};
GadgetColours CurrentColours();

// 0: only the first.
Rgb8 Mix(Rgb8 first, Rgb8 second, double part);

inline constexpr int kControlHeight = 22;
inline constexpr int kFieldInset = 6;

void FillRounded(Canvas& canvas, const Rectangle& box, int radius, Rgb8 colour);
// A rounded box with an edge.
void DrawBox(Canvas& canvas, const Rectangle& frame, Rgb8 fill, Rgb8 edge);
// One of the host's own (icon::*) in that colour, or a registered one.
void DrawIcon(Canvas& canvas, const Rectangle& frame, int32_t icon, Rgb8 colour);
// One line, in the middle of the frame's height. A text that is too long ends in dots.
void DrawLabel(Canvas& canvas, const Rectangle& frame, std::string_view text, Rgb8 colour,
               bool centred = false);

}  // namespace host
