/*
 * Lays out a scale that shows the throw-ratio ranges of several lenses as bands along a
 * logarithmic axis. Sizes come first: the tick labels are measured and the bands stacked across
 * the track, which gives PlaceScale the room it must find in the view. Only when the track stands
 * can ThrowRatioAxisPos turn ratios into pixels, so bands and marker follow last. The result is
 * marked valid at the very end; each early return leaves it invalid.
 */
#include "rules/projector/throw_scale_layout.h"

#include <algorithm>
#include <cmath>

#include "engine/lens/throw_ratio_scale.h"
#include "engine/texts/axis_ticks.h"
#include "engine/texts/number_texts.h"

namespace halvo {
namespace {

constexpr double kSmallestView = 120;
constexpr double kBarBeyondDisc = 3;

// window is the index into the caller's lens windows; start is measured in pixels from the near
// edge of the track.
struct Stacked {
  std::size_t window;
  double start;
  double thickness;
};

// The bands side by side across the track, in the order in which a gauge stacks them.
std::vector<Stacked> StackBands(std::span<const LensThrowWindow> windows, double thickness, double gap) {
  std::vector<Stacked> bands;
  double start = 0;
  for (const std::int32_t index : GaugeBarIndexOrder(windows)) {
    const auto window = static_cast<std::size_t>(index);
    // A fixed lens needs room for its disc and 3 pixels on either side. At thickness 4 the radius
    // is 5, so it takes 16; with a gap of 2, a plain, a fixed and a plain band start at 0, 6 and
    // 24.
    const double own =
        ThrowWindowIsFixed(windows[window]) ? 2 * (FixedLensRadius(thickness) + kBarBeyondDisc) : thickness;
    bands.push_back({window, start, own});
    start += own + gap;
  }
  return bands;
}

struct Room {
  double title_width = 0;
  double label_width = 0;  // of the widest one
  double length = 0;       // of the track, along and across
  double across = 0;
};

void PlaceScale(ThrowRatioScaleLayout& scale, const PixelRect& view, const std::optional<Point2>& place,
                const Room& room) {
  constexpr double kEdge = 12;
  const bool horizontal = scale.horizontal;
  // The constants are the sums of the margins used further down and must change with them.
  // Horizontally, 18 is 3 before the title, 12 after it and 3 at the end; 16 is 3 above the bands,
  // 10 down to the labels and 3 below.
  const double width = horizontal ? room.length + room.title_width + 18 : room.label_width + 16 + room.across;
  const double height =
      horizontal ? room.across + scale.text_height + 16 : scale.text_height + 12 + room.length;

  double x = 0;
  double y = 0;
  if (place) {
    x = place->x * view.Width() + view.left;
    y = place->y * view.Height() + view.top;
  } else if (horizontal) {
    x = view.left + (view.Width() - width) / 2;
    y = view.bottom - kEdge - height;
  } else {
    x = view.right - kEdge - width;
    y = view.top + (view.Height() - height) / 2;
  }
  // The upper limit is applied first, so a scale larger than the view keeps its top left corner
  // inside and runs out at the other side. std::clamp would not do, as its limits could then be
  // reversed.
  x = std::max(std::min(x, view.right - width - 2), view.left + 2);
  y = std::max(std::min(y, view.bottom - height - 2), view.top + 2);
  scale.rectangle = {x, y, x + width, y + height};
  scale.grip = {x + width - 9, y + height - 9, x + width, y + height};

  const double inner_x = x + 3;
  const double inner_y = y + 3;
  if (horizontal) {
    const double start = inner_x + room.title_width + 12;
    scale.track = {start, inner_y, start + room.length, inner_y + room.across};
    scale.label_offset = inner_y + room.across + 10;
    // Centred on the bands, but text taller than them stays at least 1 pixel below the top edge.
    scale.title = {inner_x, std::max(inner_y + (room.across - scale.text_height) / 2, y + 1)};
  } else {
    const double start_x = inner_x + room.label_width + 10;
    const double start_y = inner_y + scale.text_height + 6;
    scale.track = {start_x, start_y, start_x + room.across, start_y + room.length};
    scale.label_offset = inner_x;
    scale.title = {inner_x, inner_y};
  }
}

ThrowRatioScaleBand PlaceBand(const ThrowRatioScaleLayout& scale, const LensThrowWindow& window,
                              const RatioBounds& bounds, const Stacked& band) {
  constexpr double kShortest = 3;
  double from = ThrowRatioAxisPos(scale, bounds.low);
  double to = ThrowRatioAxisPos(scale, bounds.high);
  // On a vertical track the higher ratio has the smaller y, so the ends arrive reversed.
  if (from > to) std::swap(from, to);
  // A single ratio would have no length at all. Short bands grow about their middle: 100 to 101
  // becomes 99 to 102.
  if (to - from < kShortest) {
    const double middle = (from + to) / 2;
    from = middle - kShortest / 2;
    to = middle + kShortest / 2;
  }
  const double start = (scale.horizontal ? scale.track.top : scale.track.left) + band.start;
  const double end = start + band.thickness;
  return {window.lens_id, window.minimum, window.maximum,
          scale.horizontal ? PixelRect{from, start, to, end} : PixelRect{start, from, end, to},
          ThrowWindowIsFixed(window)};
}

}  // namespace

double FixedLensRadius(double thickness) {
  return std::max(5.0, thickness / 2 + 3);
}

// Equal factors take equal distances: on a track from 0 to 300 for ratios 1 to 4, ratio 2 stands
// at 150 and ratio 8 at 450. The floor of 1e-6 keeps zero and negative ratios out of the
// logarithm, and an empty span puts every ratio at the start.
double ThrowRatioAxisPos(const ThrowRatioScaleLayout& layout, double ratio) {
  const auto log = [](double value) { return std::log(std::max(1e-6, value)); };
  const double span = log(layout.maximum) - log(layout.minimum);
  const double fraction = span > 0 ? (log(ratio) - log(layout.minimum)) / span : 0;
  const double start = layout.horizontal ? layout.track.left : layout.track.bottom;
  const double end = layout.horizontal ? layout.track.right : layout.track.top;
  return start + fraction * (end - start);
}

ThrowRatioScaleLayout LayoutThrowRatioScale(std::span<const LensThrowWindow> windows, bool gauge_active,
                                            const PixelRect& view, double ratio, double held_minimum,
                                            double held_maximum, const ThrowRatioScaleStyle& style,
                                            const TextMeasure& text) {
  ThrowRatioScaleLayout scale;
  scale.gauge_active = gauge_active;
  if (windows.size() < 2) return scale;

  // A valid held range replaces the envelope of the lenses, so the axis keeps its ends while the
  // marker is dragged.
  const bool held = held_minimum > 0 && held_minimum < held_maximum;
  const RatioBounds range =
      held ? RatioBounds{true, held_minimum, held_maximum} : ThrowRatioEnvelope(windows);
  if (!range.ok || !(range.low > 0 && range.low < range.high)) return scale;
  scale.minimum = range.low;
  scale.maximum = range.high;
  // Written as a negation so that a NaN size is turned away too. The range is already stored by
  // then.
  if (!(view.Width() >= kSmallestView && view.Height() >= kSmallestView)) return scale;

  scale.horizontal = style.horizontal;
  scale.thickness = std::max(2.0, style.thickness);
  scale.gap = scale.thickness < 6 ? 1 : 2;
  scale.text_height = std::max(10.0, text.line_height);

  Room room;
  room.title_width = text.width("TR");
  for (const double tick : LogAxisTicks(scale.minimum, scale.maximum)) {
    std::string label = FormatAdaptiveDecimals(number_style::kTick, 0, false, tick);
    const double width = text.width(label);
    room.label_width = std::max(room.label_width, width);
    scale.ticks.push_back({tick, std::move(label), width});
  }
  const std::vector<Stacked> bands = StackBands(windows, scale.thickness, scale.gap);
  room.across = bands.back().start + bands.back().thickness;
  const double side = scale.horizontal ? view.Width() : view.Height();
  // The track leaves 30 pixels of the view free but is never shorter than 60: in a view of 800, a
  // length of 0.9 gives 720 and 1.0 gives 770.
  room.length = std::max(60.0, std::min(style.length * side, std::max(side - 30, 60.0)));
  PlaceScale(scale, view, style.place, room);

  for (const Stacked& band : bands) {
    const LensThrowWindow& window = windows[band.window];
    const RatioBounds bounds = ThrowWindowBounds(window);
    // A lens without usable bounds gets no band, though its place across the track stays reserved.
    if (bounds.ok && bounds.low > 0 && bounds.high > 0) {
      scale.windows.push_back(PlaceBand(scale, window, bounds, band));
    }
  }
  if (scale.windows.empty()) return scale;

  const PixelRect& track = scale.track;
  const double position = ThrowRatioAxisPos(scale, ratio);
  // The axis position may lie beyond the track, so the marker is held at its nearer end.
  scale.marker = scale.horizontal ? std::clamp(position, track.left, track.right)
                                  : std::clamp(position, track.top, track.bottom);
  scale.valid = true;
  return scale;
}

}  // namespace halvo
