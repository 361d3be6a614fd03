#pragma once

#include <initializer_list>

#include "host/bitmap.h"

namespace halvo {

// How much lighter one is than the other, from 1 to 21. From 3 on, texts and marks can be read.
double Contrast(host::Rgb8 a, host::Rgb8 b);

// What every list and pane is painted with. It follows the user's theme, so it is read anew for each drawing.
struct ListColours {
  host::Rgb8 base;         // background
  host::Rgb8 ink;          // text of the selected row
  host::Rgb8 band;         // bars within a pane
  host::Rgb8 header_band;  // header of a list
  host::Rgb8 faint;        // every other row
  host::Rgb8 haze;
  host::Rgb8 rule;     // lines
  host::Rgb8 outline;  // of what can be pressed
  host::Rgb8 ink_strong;
  host::Rgb8 ink_body;
  host::Rgb8 ink_soft;
  host::Rgb8 ink_muted;    // what matters least, and the thumb of a scroll bar
  host::Rgb8 select_wash;  // background of the selected row
  host::Rgb8 accent_wash;
  host::Rgb8 accent_ink;  // text on either
  // Marks; each can be read on all of these grounds.
  host::Rgb8 accent;
  host::Rgb8 green;
  host::Rgb8 solo;
  host::Rgb8 warning;
  bool dark = true;
};

ListColours LoadListColours();

// The same in every theme.
namespace pane_colour {
inline constexpr host::Rgb8 kAccent{38, 104, 176};
inline constexpr host::Rgb8 kAccentBright{47, 127, 216};
inline constexpr host::Rgb8 kAccentDeep{28, 63, 107};
inline constexpr host::Rgb8 kAccentPale{220, 234, 251};
inline constexpr host::Rgb8 kSelectionBar{87, 165, 234};
inline constexpr host::Rgb8 kSoloOutline{201, 100, 221};
}  // namespace pane_colour

// Gadgets between the host's own: the theme's two colours, or a dark pair where it has none.
struct GadgetPalette {
  host::Rgb8 background, text;
  host::Rgb8 strong;   // values
  host::Rgb8 label;    // what stands beside them
  host::Rgb8 dim;      // what matters least, and outlines
  host::Rgb8 outline;  // of what is active
  host::Rgb8 grid;
  // Between background and text, from 0 to 1.
  host::Rgb8 Mixed(double text_part) const;
};
GadgetPalette LoadGadgetPalette();

namespace gadget_colour {
inline constexpr host::Rgb8 kAccent{84, 90, 153};
inline constexpr host::Rgb8 kOutline{127, 134, 200};
}  // namespace gadget_colour

// The colour, or the nearest to it on the way to `ink` that can be read on all of the grounds.
host::Rgb8 Readable(host::Rgb8 colour, host::Rgb8 ink, std::initializer_list<host::Rgb8> grounds);

// Parts from 0 to 1; others are cut.
host::Rgb8 ToRgb8(double red, double green, double blue);
host::Rgb8 Mix(host::Rgb8 from, host::Rgb8 to, double part);

}  // namespace halvo
