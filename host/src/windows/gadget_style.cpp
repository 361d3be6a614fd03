/*
 * Gives gadgets their common look: sizes scaled to the interface, colours from the theme with
 * fallbacks, and the drawing of boxes, icons and labels. Drawing goes straight to the canvas and
 * leaves its colour or font changed, so callers set their own afterwards.
 */
#include "windows/gadget_style.h"

#include <cmath>

#include "headless/program.h"
#include "host/ids.h"
#include "host/interface_colours.h"
#include "host/registration.h"
#include "values/utf8.h"

namespace host {

// Rounds to the nearest pixel, halves away from zero: 1 at a scale of 1.5 gives 2.
int ScaledPixels(int at_100_percent) {
  return static_cast<int>(std::lround(at_100_percent * InterfaceScale()));
}

Rgb8 Mix(Rgb8 first, Rgb8 second, double part) {
  const auto mix = [&](uint8_t a, uint8_t b) {
    // The bytes are subtracted as int, so a darker second colour works too. From 43 to 218 with
    // part 0.45 gives 121.75, thus 122. A part outside 0 to 1 could leave the range of a byte.
    return static_cast<uint8_t>(std::lround(a + (b - a) * part));
  };
  return {mix(first.r, second.r), mix(first.g, second.g), mix(first.b, second.b)};
}

GadgetColours CurrentColours() {
  const auto of_theme = [](int32_t id, Rgb8 fallback) { return InterfaceColour(id).value_or(fallback); };
  GadgetColours colours;
  // Background and text come first, because later colours fall back to them or are mixed from
  // them.
  colours.background = of_theme(interface_colour::kBackground, {43, 43, 45});
  colours.text = of_theme(interface_colour::kText, {218, 218, 220});
  colours.field = of_theme(interface_colour::kEditField, colours.background);
  colours.field_text = of_theme(interface_colour::kEditText, colours.text);
  colours.selection = of_theme(interface_colour::kSelection, {47, 100, 160});
  colours.selected_text = of_theme(interface_colour::kSelectedText, colours.text);
  colours.edge = Mix(colours.background, colours.text, 0.22);
  colours.raised = Mix(colours.background, colours.text, 0.1);
  colours.accent = {74, 144, 217};
  colours.faded = Mix(colours.background, colours.text, 0.45);
  return colours;
}

void FillRounded(Canvas& canvas, const Rectangle& box, int radius, Rgb8 colour) {
  if (box.IsEmpty()) return;
  canvas.SetColour(colour);
  // At most half of each side, so that opposite corners don't overlap.
  radius = std::min({radius, box.width / 2, box.height / 2});
  const int right = box.Right() - 1, bottom = box.Bottom() - 1;
  if (radius < 1) return canvas.FillRectangle({box.x, box.y}, {right, bottom});
  canvas.FillRectangle({box.x + radius, box.y}, {right - radius, bottom});
  canvas.FillRectangle({box.x, box.y + radius}, {right, bottom - radius});
  // Centres lie half a pixel inwards so that the circles end at the box's outer pixels. With
  // radius 3 and pixels 0 to 9 they are at 2.5 and 6.5.
  const double inset = radius - 0.5;
  for (const double x : {box.x + inset, right - inset}) {
    for (const double y : {box.y + inset, bottom - inset}) canvas.FillEllipse(x, y, radius, radius);
  }
}

void DrawBox(Canvas& canvas, const Rectangle& frame, Rgb8 fill, Rgb8 edge) {
  const int line = ScaledPixels(1), radius = ScaledPixels(3);
  FillRounded(canvas, frame, radius, edge);
  // The smaller radius keeps the edge evenly wide around the corners.
  FillRounded(canvas, frame.Inside(line, line, line, line), radius - line, fill);
}

void DrawIcon(Canvas& canvas, const Rectangle& frame, int32_t icon, Rgb8 colour) {
  // Only the padlocks use the colour; other icons are bitmaps stretched to the frame, and one
  // without a bitmap draws nothing.
  if (icon != icon::kLocked && icon != icon::kUnlocked) {
    if (const auto bitmap = IconOf(icon)) {
      canvas.DrawBitmap(*bitmap, {frame.x, frame.y}, {frame.width, frame.height});
    }
    return;
  }
  // A padlock. The shackle of an open one hangs beside the body.
  const double left = icon == icon::kLocked ? 0.25 : 0.55, right = left + 0.4;
  const int line = std::max(frame.width / 7, 1);
  canvas.SetColour(colour);
  canvas.FillRectangle(frame.At(0.1, 0.5), frame.At(0.8, 0.95));
  canvas.Line(frame.At(left, 0.5), frame.At(left, 0.2), line);
  canvas.Line(frame.At(left, 0.15), frame.At(right, 0.15), line);
  // The open shackle's right leg stops at 0.35, above the body's top at 0.5.
  canvas.Line(frame.At(right, 0.2), frame.At(right, icon == icon::kLocked ? 0.5 : 0.35), line);
}

void DrawLabel(Canvas& canvas, const Rectangle& frame, std::string_view text, Rgb8 colour, bool centred) {
  const Font font = FontId::kPlain;
  std::string shown(text);
  int width = TextWidth(shown, font);
  // Cuts whole characters from the original text, so no UTF-8 sequence is split and the dots don't
  // pile up. If even the dots are too wide, kept reaches 0 and they are drawn anyway.
  for (size_t kept = text.size(); width > frame.width && kept > 0; width = TextWidth(shown, font)) {
    kept = PreviousCharacter(text, kept);
    shown = std::string(text.substr(0, kept)) + "\u2026";
  }
  canvas.SetFont(font);
  canvas.DrawText(
      {frame.x + (centred ? (frame.width - width) / 2 : 0), frame.y + (frame.height - FontHeight(font)) / 2},
      shown, colour);
}

}  // namespace host
