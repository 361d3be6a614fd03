/*
 * Shows the throw ratio on a logarithmic scale with the reach of the lenses, and lets the user
 * drag the marker or type a number. Both ways end in SetRatio, which enters the whole record
 * again, and drawing reads it back from there. PlaceOf and RatioAt are opposite conversions over
 * the same axis and track, so bands, marker, ticks and mouse agree. While the selected projectors
 * differ, only typing can set a ratio.
 */
#include "windows/gadgets/throw_scale_gadget.h"

#include <algorithm>
#include <cmath>
#include <span>

#include "engine/lens/optics_edits.h"
#include "engine/texts/number_texts.h"
#include "host/interface_colours.h"
#include "rules/windows/throw_scale_texts.h"
#include "text/numbers.h"
#include "windows/panes/list_colours.h"

namespace halvo {
namespace {

// Keeps zero and negative ratios away from the logarithm.
constexpr double kLowestRatio = 1e-6;

// Logarithms of both ends.
struct Axis {
  double low, high;
};
Axis AxisOf(const TrScaleData& scale) {
  const double low = std::log(std::max(kLowestRatio, scale.scale_min));
  // The upper end is kept a little above the lower one. Where both still fall on the lowest ratio,
  // the next line parts them by 0.001, so that nobody divides by a length of zero.
  const double high = std::log(std::max({kLowestRatio, scale.scale_max, 1.0001 * scale.scale_min}));
  return {low, high > low ? high : low + 0.001};
}

// What a lens reaches; one end may be missing.
struct Reach {
  double low, high;
  bool exists;
};
Reach ReachOf(const TrScaleBand& band) {
  // A missing end takes the value of the other: 0 and 1.8 give a reach from 1.8 to 1.8. Ends in
  // reverse order are swapped, and with neither end positive there is no reach.
  const double a = band.tr_min > 0 ? band.tr_min : band.tr_max;
  const double b = band.tr_max > 0 ? band.tr_max : a;
  return {std::min(a, b), std::max(a, b), a > 0};
}

host::Rgb8 Grey(host::Rgb8 colour) {
  // The weights add up to 1, so the level still fits into a byte.
  const double light = 0.3 * colour.r + 0.59 * colour.g + 0.11 * colour.b;
  const auto level = static_cast<std::uint8_t>(light);
  return Mix(colour, {level, level, level}, 0.85);
}

std::span<const TrScaleBand> BandsOf(const TrScaleData& scale) {
  // A view into the record's own bands, not a copy, so the record has to outlive it.
  return std::span(scale.bands).first(std::min<std::size_t>(scale.bands.size(), kMostScaleBands));
}

}  // namespace

void ThrowScaleGadget::SetRatio(double ratio, bool in_drag) {
  // The whole record is sent back, so it starts as a copy in which only the ratio changes.
  TrScaleData scale = Shown();
  scale.ratio = FloorThrowRatioInput(ratio);
  Enter(std::move(scale), in_drag);
}

host::Size ThrowScaleArea::MinSize() {
  return {ScalePx(150), ScalePx(72)};
}

Box ThrowScaleArea::Field() const {
  return {Width() - ScalePx(86), ScalePx(2), ScalePx(76), ScalePx(20)};
}

Box ThrowScaleArea::Track() const {
  const int margin = ScalePx(10);
  // At least one pixel wide, because RatioAt divides by the width.
  return {margin, ScalePx(32), std::max(1, Width() - 2 * margin), ScalePx(18)};
}

int ThrowScaleArea::PlaceOf(double ratio) const {
  const Axis axis = AxisOf(gadget_.Shown());
  // Equal factors take equal distances: on a scale from 1 to 4, a ratio of 2 gives ln 2 / ln 4 =
  // 0.5, the middle of the track. Ratios beyond the scale land on its nearer end.
  const double part = (std::log(std::max(kLowestRatio, ratio)) - axis.low) / (axis.high - axis.low);
  return Track().x + static_cast<int>(Track().width * std::clamp(part, 0.0, 1.0));
}

double ThrowScaleArea::RatioAt(int x) const {
  const TrScaleData& scale = gadget_.Shown();
  const Axis axis = AxisOf(scale);
  const double part = std::clamp(double(x - Track().x) / Track().width, 0.0, 1.0);
  // Undoes PlaceOf: the middle of a scale from 1 to 4 gives exp(0.5 * ln 4) = 2.
  const double ratio = std::exp(axis.low + part * (axis.high - axis.low));
  // The axis can be wider than the scale, and exp can miss an end by rounding, so the result is
  // held to the real limits.
  return std::max(scale.scale_min, std::min(ratio, scale.scale_max));
}

void ThrowScaleArea::Draw(host::Canvas& canvas) {
  const GadgetPalette palette = LoadGadgetPalette();
  FillBox(canvas, {0, 0, Width(), Height()}, palette.background);
  DrawTitle(canvas);
  const Box track = Track();
  FillBox(canvas, track, palette.Mixed(0.07));
  FillBox(canvas, {track.x, track.y + track.height / 2, track.width, 1}, palette.dim);
  // The bands and the ratio would be those of the first projector only, so the track stays bare.
  if (gadget_.IsMixed()) return;
  DrawBands(canvas);
  DrawMarker(canvas);
  DrawGraduation(canvas);
}

void ThrowScaleArea::DrawTitle(host::Canvas& canvas) {
  using namespace host::interface_colour;
  const GadgetPalette palette = LoadGadgetPalette();
  const TrScaleData& scale = gadget_.Shown();
  const host::Font strong = host::FontId::kEmphasis;
  const host::Rgb8 ink = scale.editable ? palette.strong : palette.dim;
  const int centre_y = ScalePx(12);
  const int title_end = DrawTextFrom(canvas, strong, ScalePx(10), centre_y, "Throw Ratio", ink);

  const Box field = Field();
  // An open field is still drawn if the record stops being editable while the user types.
  if (scale.editable || field_.IsOpen()) {
    const host::Rgb8 background = host::InterfaceColour(kEditField).value_or(host::Rgb8{8, 8, 10});
    const host::Rgb8 text = host::InterfaceColour(kEditText).value_or(palette.strong);
    FillBox(canvas, field, background);
    if (field_.IsOpen()) {
      field_.Draw(canvas, field,
                  {.font = strong,
                   .text = text,
                   .selection = Mix(background, gadget_colour::kOutline, 0.55),
                   .selected_text = text,
                   .right_aligned = true});
    }
    DrawRoundedFrame(canvas, field, palette.outline);
  }
  if (!field_.IsOpen()) {
    const int right = field.Right() - ScalePx(6);
    if (gadget_.IsMixed()) {
      DrawTextUpTo(canvas, host::FontId::kBody, right, centre_y, "Mixed", palette.dim);
    } else {
      DrawTextUpTo(canvas, strong, right, centre_y,
                   FormatAdaptiveDecimals(number_style::kField, 2, false, scale.ratio), ink);
    }
  }
  if (gadget_.IsMixed()) return;

  const int lens_x = title_end + ScalePx(16);
  DrawTextFrom(canvas, host::FontId::kCaption, lens_x, centre_y, scale.lens_name, palette.label,
               field.x - ScalePx(6) - lens_x);
}

void ThrowScaleArea::DrawBands(host::Canvas& canvas) const {
  constexpr host::Rgb8 kOnlyBand{163, 201, 240};
  const TrScaleData& scale = gadget_.Shown();
  const std::span<const TrScaleBand> bands = BandsOf(scale);
  const GadgetPalette palette = LoadGadgetPalette();
  const Box track = Track();
  const auto box_of = [&](const Reach& reach, int least) {
    int left = PlaceOf(reach.low), right = PlaceOf(reach.high);
    // Narrow reaches are widened about their middle, so that one with a single end can be seen: at
    // place 100 and a least width of 6, the box runs from 97 to 103.
    if (right - left < least) {
      left = (left + right - least) / 2;
      right = left + least;
    }
    return Box{left, track.y + ScalePx(3), right - left, track.height - 2 * ScalePx(3)};
  };
  for (const TrScaleBand& band : bands) {
    const Reach reach = ReachOf(band);
    if (!reach.exists) continue;
    const host::Rgb8 colour =
        bands.size() == 1 ? kOnlyBand : ToRgb8(band.colour.x, band.colour.y, band.colour.z);
    // The background handed to Readable is the fill that Draw gives the track; the two have to
    // change together.
    FillBox(canvas, box_of(reach, ScalePx(2)),
            Readable(scale.editable ? colour : Grey(colour), palette.text, {palette.Mixed(0.07)}));
  }

  // Only a choice of lenses needs to say which one is built.
  const auto current = std::ranges::find_if(bands, &TrScaleBand::current);
  if (bands.size() < 2 || current == bands.end() || !ReachOf(*current).exists) return;
  // Wider than the least width of the bands, so that the frame stays visible around a very narrow
  // one.
  const Box inner = box_of(ReachOf(*current), ScalePx(6));
  DrawRoundedFrame(canvas, {inner.x - 1, track.y - 1, inner.width + 2, track.height + 2},
                   scale.editable ? palette.text : palette.label);
}

void ThrowScaleArea::DrawMarker(host::Canvas& canvas) const {
  const GadgetPalette palette = LoadGadgetPalette();
  const host::Rgb8 colour = gadget_.Shown().editable ? palette.text : palette.label;
  // PlaceOf holds the marker on the track even when the ratio lies outside the scale.
  const int x = PlaceOf(gadget_.Shown().ratio), stem = ScalePx(2), cap = ScalePx(8);
  FillBox(canvas, {x - stem / 2, ScalePx(26), stem, ScalePx(26)}, colour);
  FillBox(canvas, {x - cap / 2, ScalePx(25), cap, ScalePx(2)}, colour);
}

void ThrowScaleArea::DrawGraduation(host::Canvas& canvas) const {
  const GadgetPalette palette = LoadGadgetPalette();
  const TrScaleData& scale = gadget_.Shown();
  const ScaleGraduation graduation = TrScaleGraduation(scale.scale_min, scale.scale_max);
  // A round tick can fall on an end of the scale.
  std::vector<std::size_t> ticks;
  for (std::size_t i = 0; i < graduation.ticks.size(); ++i) {
    // Of two nearly equal ticks the first stays. Indices are kept rather than ratios, because the
    // labels are found by the same index.
    if (i == 0 || graduation.ticks[i] > 1.0001 * graduation.ticks[i - 1]) ticks.push_back(i);
  }
  if (ticks.empty()) return;

  const host::Font font = host::FontId::kCaption;
  // Room for the last label, which is drawn in any case. In an area 150 wide, with 20 reserved and
  // a gap of 4, an inner label has to end before 126.
  const int gap = ScalePx(4), reserved = host::TextWidth(graduation.labels.back(), font);
  int last_right = -gap - 1;
  for (const std::size_t i : ticks) {
    const double ratio = graduation.ticks[i];
    const int x = PlaceOf(ratio);
    FillBox(canvas, {x, ScalePx(51), 1, ScalePx(4)}, palette.label);
    const std::string& label = graduation.labels[i];
    const int width = host::TextWidth(label, font);
    // Centred on its tick, but pushed inwards at the edges. A label wider than the area starts at
    // 0.
    const int left = std::max(0, std::min(x - width / 2, Width() - width));
    const bool is_end = i == ticks.front() || i == ticks.back();
    // The tick line is already drawn, so only the label is left out.
    if (!is_end && (left <= last_right + gap || left + width + gap >= Width() - reserved)) continue;
    // Powers of ten stand out: 0.1, 1 and 10 have whole logarithms. The 0.5 lies farthest from a
    // whole number, so a ratio of zero or less never counts as one.
    const double decades = ratio > 0 ? std::log10(ratio) : 0.5;
    const bool is_decade = std::abs(decades - std::round(decades)) <= 0.02;
    DrawTextAt(canvas, font, {left, ScalePx(55)}, label, is_decade ? palette.strong : palette.dim);
    last_right = left + width;
  }
}

bool ThrowScaleArea::Input(const host::InputEvent& event) {
  if (event.kind == host::InputEvent::kKey) return field_.Key(event);
  if (!event.IsPress() || !gadget_.Shown().editable) return false;

  if (Field().Contains(event.x, event.y)) {
    // A field that is already open is not started again, since that would begin from the record's
    // ratio instead of the typed text.
    if (!field_.IsOpen()) StartTyping();
    if (event.double_click) {
      field_.SelectAll();
    } else {
      field_.Press(event);
    }
    return true;
  }
  // A press elsewhere finishes the typing first. This has to come before the ratio is read below,
  // so that an escaped drag returns to the number just typed.
  field_.Enter();
  // The strip that can be dragged; CursorAt tests the same heights.
  if (gadget_.IsMixed() || event.y < ScalePx(28) || event.y >= ScalePx(55)) return false;
  if (event.double_click) {
    StartTyping();
    return true;
  }
  const double before = gadget_.Shown().ratio;
  int last = event.x;
  gadget_.SetRatio(RatioAt(last), true);
  host::MouseDrag drag(event);
  while (drag.Next()) {
    // Movement straight up or down leaves the ratio alone and sends nothing.
    if (drag.x == last) continue;
    last = drag.x;
    gadget_.SetRatio(RatioAt(last), true);
  }
  // Sent even if the mouse never moved, because the calls above were all marked as part of a drag
  // and this one closes it. Escape puts the earlier ratio back.
  gadget_.SetRatio(drag.escaped ? before : RatioAt(last), false);
  return true;
}

void ThrowScaleArea::StartTyping() {
  field_.Start(gadget_.IsMixed() ? "" : quern::FixedText(gadget_.Shown().ratio, 3));
}

void ThrowScaleArea::EnterTyped(double ratio) {
  // Put as a negation so that NaN is turned away along with zero and negative numbers.
  if (!(ratio > 0)) return;
  // With limits of 1.2 and 1.8, a typed 3 is entered as 1.8.
  const TrScaleData& scale = gadget_.Shown();
  // Projectors that differ have scales of their own.
  gadget_.SetRatio(gadget_.IsMixed() ? ratio : std::max(scale.scale_min, std::min(ratio, scale.scale_max)),
                   false);
}

std::optional<host::Cursor> ThrowScaleArea::CursorAt(int, int y) {
  // The cursor promises a drag only under the conditions in which Input would start one, and not
  // while the field is open.
  const bool drags = !gadget_.IsMixed() && gadget_.Shown().editable && !field_.IsOpen() && y >= ScalePx(28) &&
                     y < ScalePx(55);
  return drags ? std::optional(host::Cursor::kResizeAcross) : std::nullopt;
}

}  // namespace halvo
