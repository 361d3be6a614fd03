/*
 * Derives the colours of lists and gadgets from the background and text colours of the host's
 * theme, with fixed ones where the host gives none. Shades are blended as fractions and rounded to
 * bytes by ToRgb8. Readable then pulls colours that are too faint towards the ink, judged by
 * Contrast against the grounds they may stand on.
 */
#include "windows/panes/list_colours.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "host/interface_colours.h"
#include "rules/pictures/colour.h"

namespace halvo {
namespace {

Colour FromRgb8(host::Rgb8 colour) {
  return {colour.r / 255.0, colour.g / 255.0, colour.b / 255.0};
}

host::Rgb8 ToRgb8(const Colour& colour) {
  // The halvo:: is needed: inside the unnamed namespace the plain name finds only this function
  // and hides the one that takes three numbers.
  return halvo::ToRgb8(colour[0], colour[1], colour[2]);
}

// a x times, and b y times.
Colour Blend(const Colour& a, double x, const Colour& b, double y) {
  // The weights need not add up to 1, so a part can pass 1 until ToRgb8 clamps it.
  return {a[0] * x + b[0] * y, a[1] * x + b[1] * y, a[2] * x + b[2] * y};
}

double Luminance(host::Rgb8 colour) {
  const auto [red, green, blue] = FromRgb8(colour);
  // The weights hold for linear light, so each part is converted first.
  return 0.2126 * SRGBToLinear(red) + 0.7152 * SRGBToLinear(green) + 0.0722 * SRGBToLinear(blue);
}

}  // namespace

double Contrast(host::Rgb8 a, host::Rgb8 b) {
  // The braces matter: this form returns values, while minmax(a, b) would return references to
  // temporaries that are gone by the next line.
  const auto [darker, lighter] = std::minmax({Luminance(a), Luminance(b)});
  // Runs from 1 for equal colours to 1.05 / 0.05 = 21 for black and white, in either order.
  return (lighter + 0.05) / (darker + 0.05);
}

host::Rgb8 Readable(host::Rgb8 colour, host::Rgb8 ink, std::initializer_list<host::Rgb8> grounds) {
  // kSteps is a double so that step / kSteps keeps its fraction. The tries go 0, 0.04, 0.08 up to
  // 0.96, so a colour that already reads well comes back unchanged, and the ink itself is the last
  // resort.
  constexpr double kLeast = 3, kSteps = 25;
  for (int step = 0; step < kSteps; ++step) {
    const host::Rgb8 mixed = Mix(colour, ink, step / kSteps);
    if (std::ranges::all_of(grounds, [&](host::Rgb8 ground) { return Contrast(mixed, ground) >= kLeast; })) {
      return mixed;
    }
  }
  return ink;
}

host::Rgb8 ToRgb8(double red, double green, double blue) {
  const auto byte = [](double part) {
    return static_cast<uint8_t>(std::lround(std::clamp(part, 0.0, 1.0) * 255));
  };
  return {byte(red), byte(green), byte(blue)};
}

host::Rgb8 Mix(host::Rgb8 from, host::Rgb8 to, double part) {
  return ToRgb8(Blend(FromRgb8(from), 1 - part, FromRgb8(to), part));
}

host::Rgb8 GadgetPalette::Mixed(double text_part) const {
  return Mix(background, text, text_part);
}

GadgetPalette LoadGadgetPalette() {
  GadgetPalette palette;
  palette.background =
      host::InterfaceColour(host::interface_colour::kBackground).value_or(host::Rgb8{22, 24, 38});
  palette.text = host::InterfaceColour(host::interface_colour::kText).value_or(host::Rgb8{233, 233, 237});
  const auto readable = [&](host::Rgb8 colour) {
    // The second ground is slightly tinted: with the fallback colours its red is 22 * 0.91 + 233 *
    // 0.09, about 41. Background and text must be set before this is called.
    return Readable(colour, palette.text, {palette.background, palette.Mixed(0.09)});
  };
  palette.strong = palette.Mixed(0.95);
  palette.label = readable(palette.Mixed(0.6));
  palette.dim = readable(palette.Mixed(0.38));
  palette.outline = readable(gadget_colour::kOutline);
  palette.grid = palette.Mixed(0.15);
  return palette;
}

ListColours LoadListColours() {
  const auto background = host::InterfaceColour(host::interface_colour::kBackground);
  const Colour base = background ? FromRgb8(*background) : Colour{0.145, 0.145, 0.145};
  // Dark means that the three parts average below one half; the fallback adds up to 0.435.
  const bool dark = base[0] + base[1] + base[2] < 1.5;

  // Half of the theme's text colour; on dark ground lifted towards white.
  const auto text = host::InterfaceColour(host::interface_colour::kText);
  Colour ink = text ? Blend(FromRgb8(*text), 0.5, {}, 0) : Colour{0.447, 0.447, 0.451};
  // A text part of 0.9 is halved to 0.45 and lifted to 0.95 here. On light ground it stays at
  // 0.45.
  if (dark) ink = Blend(ink, 1, {0.5, 0.5, 0.5}, 1);

  const auto towards_ink = [&](double part) { return ToRgb8(Blend(base, 1 - part, ink, part)); };
  const auto towards_accent = [&](double part) {
    return ToRgb8(Blend(base, 1 - part, {0.184, 0.498, 0.847}, part));
  };
  // The two bands scale the ground towards black, while most other shades move from it towards ink
  // or accent.
  ListColours colours{
      .base = ToRgb8(base),
      .ink = ToRgb8(ink),
      .band = ToRgb8(Blend(base, dark ? 0.8 : 0.91, {}, 0)),
      .header_band = ToRgb8(Blend(base, dark ? 0.6 : 0.83, {}, 0)),
      .faint = towards_ink(0.05),
      .haze = towards_ink(0.11),
      .rule = towards_ink(0.13),
      .outline = towards_ink(0.3),
      .ink_strong = towards_ink(0.96),
      .ink_body = towards_ink(0.88),
      .ink_soft = towards_ink(0.75),
      .ink_muted = towards_ink(0.42),
      .select_wash = towards_accent(0.2),
      .accent_wash = towards_accent(0.1),
      .accent_ink = dark ? pane_colour::kAccentPale : pane_colour::kAccentDeep,
      .accent = pane_colour::kSelectionBar,
      .green = {127, 191, 106},
      .solo = {177, 63, 200},
      .warning = {208, 90, 90},
      .dark = dark,
  };
  // Fixed colours such as green cannot suit each theme, so these marks are tested on four grounds
  // and shifted where needed.
  for (host::Rgb8* mark :
       {&colours.ink_muted, &colours.accent, &colours.green, &colours.solo, &colours.warning}) {
    *mark =
        Readable(*mark, colours.ink, {colours.base, colours.header_band, colours.haze, colours.select_wash});
  }
  colours.outline = Readable(colours.outline, colours.ink, {colours.base, colours.band});
  return colours;
}

}  // namespace halvo
