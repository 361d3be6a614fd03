// Where the parts of the viewport's throw-ratio scale stand. Pixels count from the top left, y downwards.
#pragma once

#include <functional>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/geometry/pixel_rect.h"
#include "engine/geometry/point2.h"
#include "engine/lens/lens_throw_windows.h"

namespace halvo {

struct ThrowRatioScaleBand {
  std::int32_t lens_id = 0;
  double minimum = 0;
  double maximum = 0;
  PixelRect rectangle;
  bool fixed = false;  // a single ratio: drawn as a disc
};

struct ScaleTick {
  double ratio = 0;
  std::string label;
  double label_width = 0;
};

// Ratios run from left to right, or upwards.
struct ThrowRatioScaleLayout {
  bool valid = false;  // there is something to draw, and to take with the mouse
  bool horizontal = true;
  bool gauge_active = false;  // the ratio can be changed here
  PixelRect rectangle;        // all of it
  PixelRect track;            // the bands
  PixelRect grip;             // to resize it
  double minimum = 0;
  double maximum = 0;
  double thickness = 4;  // of a band, and between two of them
  double gap = 2;
  double text_height = 13;
  double marker = 0;        // the current ratio along the track
  double label_offset = 0;  // of the ticks' labels across the track
  Point2 title;             // "TR"
  std::vector<ThrowRatioScaleBand> windows;
  std::vector<ScaleTick> ticks;
};

// What the user has chosen.
struct ThrowRatioScaleStyle {
  bool horizontal = true;
  double thickness = 4;
  double length = 0.9;                         // of the view
  std::optional<Point2> place = std::nullopt;  // of the view's size; none: at its edge
};

struct TextMeasure {
  double line_height = 13;
  std::function<double(std::string_view)> width;
};

// The held range is the one that a drag of the marker began with; 0 and 0 without a drag. Less than two
// lenses need no scale, and a view below 120 pixels has no room for one.
ThrowRatioScaleLayout LayoutThrowRatioScale(std::span<const LensThrowWindow> windows, bool gauge_active,
                                            const PixelRect& view, double ratio, double held_minimum,
                                            double held_maximum, const ThrowRatioScaleStyle& style,
                                            const TextMeasure& text);

// Along the track, also beyond its ends.
double ThrowRatioAxisPos(const ThrowRatioScaleLayout& layout, double ratio);

// Of the disc that stands for a lens with a single ratio.
double FixedLensRadius(double thickness);

}  // namespace halvo
