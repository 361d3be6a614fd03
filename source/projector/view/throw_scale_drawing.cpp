/*
 * Lays out and paints the scale of throw ratios over the viewport. LayoutThrowRatioScale gathers
 * the user's settings and the text sizes and leaves the geometry to a longer overload;
 * DrawThrowRatioScale paints a finished layout without changing it. ScalePainter works with
 * positions along and across the track, so that the same methods serve a horizontal and a vertical
 * scale.
 */
#include "projector/view/throw_scale_drawing.h"

#include <array>
#include <cmath>
#include <numbers>

#include "drawing/hud_panel.h"
#include "engine/lens/throw_ratio_scale.h"
#include "engine/texts/color_scales.h"
#include "host/canvas.h"
#include "rules/projector/optics_input.h"
#include "scene/convert.h"
#include "shell/projector_prefs.h"

namespace halvo {
namespace {

// Draws along and across the track, whichever way it runs.
class ScalePainter {
 public:
  ScalePainter(host::View& view, const ThrowRatioScaleLayout& scale) : view_(view), scale_(scale) {}

  void DrawTicks();
  void DrawBand(const ThrowRatioScaleBand& band, const host::Vector& colour);
  void DrawMarker();

 private:
  host::Vector At(double along, double across) const {
    // Along is x on a horizontal scale and y on a vertical one.
    return scale_.horizontal ? host::Vector(along, across, 0) : host::Vector(across, along, 0);
  }
  void LineAcross(double along, double from, double to) { view_.Line(At(along, from), At(along, to)); }
  // First and Last are the edges across the track: top and bottom, or left and right when it is
  // vertical.
  double First() const { return scale_.horizontal ? scale_.track.top : scale_.track.left; }
  double Last() const { return scale_.horizontal ? scale_.track.bottom : scale_.track.right; }

  host::View& view_;
  // A reference, so the layout has to outlive the painter.
  const ThrowRatioScaleLayout& scale_;
};

void ScalePainter::DrawTicks() {
  constexpr host::Vector kGrid(0.24, 0.24, 0.28);
  constexpr host::Vector kMark(0.55, 0.55, 0.6);
  constexpr double kMarkLength = 4;
  // Far off the track, so that the first tick gets its label.
  double last_label = -1e9;
  for (const ScaleTick& tick : scale_.ticks) {
    const double along = ThrowRatioAxisPos(scale_, tick.ratio);
    view_.SetPen(kGrid);
    LineAcross(along, First(), Last());
    view_.SetPen(kMark);
    // The marks stick out below a horizontal track and to the left of a vertical one.
    if (scale_.horizontal) {
      LineAcross(along, Last(), Last() + kMarkLength);
    } else {
      LineAcross(along, First(), First() - kMarkLength);
    }

    const double room = scale_.horizontal ? tick.label_width + 3 : scale_.text_height + 2;
    // A label too close to the last one written is left out, though its tick stays. Labels 20 wide
    // need 23 pixels: of ticks at 100, 115 and 130, the first and the last are labelled.
    if (std::abs(along - last_label) < room) continue;
    last_label = along;
    // Half the label's extent along the track is taken off, which centres it on the tick.
    const host::Vector corner =
        At(along - (scale_.horizontal ? tick.label_width : scale_.text_height) / 2, scale_.label_offset);
    view_.Text(static_cast<int>(std::lround(corner.x)), static_cast<int>(std::lround(corner.y)), tick.label);
  }
}

void ScalePainter::DrawBand(const ThrowRatioScaleBand& band, const host::Vector& colour) {
  const PixelRect& r = band.rectangle;
  view_.SetPen(colour);
  if (!band.fixed) {
    view_.Polygon(std::array{host::Vector(r.left, r.top, 0), host::Vector(r.right, r.top, 0),
                             host::Vector(r.right, r.bottom, 0), host::Vector(r.left, r.bottom, 0)});
    return;
  }
  // A fixed lens doesn't fill its rectangle: a disc with a line through it stands at the middle
  // instead.
  const double radius = FixedLensRadius(scale_.thickness);
  const host::Vector centre((r.left + r.right) / 2, (r.top + r.bottom) / 2, 0);
  std::array<host::Vector, 20> disc;
  for (std::size_t i = 0; i < disc.size(); ++i) {
    const double angle = 2 * std::numbers::pi * static_cast<double>(i) / disc.size();
    disc[i] = centre + host::Vector(std::cos(angle), std::sin(angle), 0) * radius;
  }
  view_.Polygon(disc);
  const double along = scale_.horizontal ? centre.x : centre.y;
  const double across = scale_.horizontal ? centre.y : centre.x;
  // The second line, one pixel on, doubles the width. Both reach 3 pixels beyond the disc.
  for (const double offset : {0, 1}) LineAcross(along + offset, across - radius - 3, across + radius + 3);
}

void ScalePainter::DrawMarker() {
  constexpr double kBeyondTrack = 5;
  // Bright and two pixels wide where the ratio can be changed on the scale, otherwise grey and one
  // pixel wide.
  view_.SetPen(scale_.gauge_active ? host::Vector(1) : host::Vector(0.62, 0.62, 0.66));
  LineAcross(scale_.marker, First() - kBeyondTrack, Last() + kBeyondTrack);
  if (scale_.gauge_active) LineAcross(scale_.marker + 1, First() - kBeyondTrack, Last() + kBeyondTrack);
}

}  // namespace

ThrowRatioScaleLayout LayoutThrowRatioScale(const std::vector<LensThrowWindow>& windows, bool gauge_active,
                                            const PixelRect& view, double ratio, double held_minimum,
                                            double held_maximum) {
  ThrowRatioScaleStyle style{.horizontal = ThrowScaleIsHorizontal(),
                             .thickness = ThrowScaleThickness(),
                             .length = ThrowScaleLength()};
  // The style's place stays unset unless a stored one can be read.
  if (Point2 place; ReadThrowScalePlace(place.x, place.y)) style.place = place;
  const TextMeasure text{static_cast<double>(host::Canvas::TextHeight()), host::Canvas::TextWidth};
  // The two extra arguments pick another overload, so this isn't a call to itself.
  return LayoutThrowRatioScale(windows, gauge_active, view, ratio, held_minimum, held_maximum, style, text);
}

bool ViewportGaugeOf(const ProjectorParameters& p) {
  constexpr std::int32_t kViewportGauge = 0;
  return GaugeModeApplies(static_cast<std::uint32_t>(EngineMode(p.optics_mode)), kViewportGauge);
}

void DrawThrowRatioScale(host::View& view, const ThrowRatioScaleLayout& scale, std::int32_t lens_id) {
  if (!scale.valid) return;
  const PixelRect& all = scale.rectangle;
  DrawHudPanel(view, all.left, all.top, all.right, all.bottom);
  // What is drawn later lies on top, so the marker stays in sight over the ticks and the bands.
  ScalePainter painter(view, scale);
  painter.DrawTicks();
  view.Text(static_cast<int>(std::lround(scale.title.x)), static_cast<int>(std::lround(scale.title.y)), "TR");
  for (const ThrowRatioScaleBand& band : scale.windows) {
    painter.DrawBand(band, ToHost(LensWindowSpectralColor(band.lens_id == lens_id, band.fixed, band.minimum,
                                                          band.maximum, FillOpacity())));
  }
  painter.DrawMarker();
  DrawResizeGrip(view, all.right, all.bottom);
}

}  // namespace halvo
