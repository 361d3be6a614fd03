/*
 * Lets the user work the throw-ratio scale in the view. ScaleHandleAt tells which part is under
 * the mouse, TakeScale starts the drag with a copy of the layout, and DragScale moves the marker,
 * the scale or its size. A click on a lens bar chooses that lens at once. Marker and lens change
 * the projector's data, while place and size of the scale go to the stored preferences.
 */
#include "projector/handles/scale_drag.h"

#include <algorithm>
#include <cmath>

#include "engine/geometry/units.h"
#include "engine/lens/optics_edits.h"
#include "engine/lens/throw_ratio_scale.h"
#include "host/document.h"
#include "projector/handles/drag_start.h"
#include "projector/state/projector_update.h"
#include "projector/view/view_handles.h"
#include "scene/projector_name.h"
#include "shell/projector_prefs.h"

namespace halvo {
namespace {

bool Contains(const PixelRect& r, double x, double y) {
  return x >= r.left && x <= r.right && y >= r.top && y <= r.bottom;
}

// The ends of the track: of the smallest ratio, and of the largest.
struct Track {
  double first;
  double last;

  explicit Track(const ThrowRatioScaleLayout& scale)
      : first(scale.horizontal ? scale.track.left : scale.track.bottom),
        last(scale.horizontal ? scale.track.right : scale.track.top) {}
  double Hold(double along) const {
    // On a vertical scale the smallest ratio is at the bottom, where y is larger, so first can
    // exceed last. The clamp needs its bounds in order.
    const auto [low, high] = std::minmax(first, last);
    return std::clamp(along, low, high);
  }
};

// The bar under the mouse, with some room around it.
const ThrowRatioScaleBand* PickLensWindowOnScale(const ThrowRatioScaleLayout& scale, double x, double y) {
  const double along = scale.horizontal ? x : y, across = scale.horizontal ? y : x;
  const ThrowRatioScaleBand* picked = nullptr;
  double nearest = 1e9;
  for (const ThrowRatioScaleBand& band : scale.windows) {
    const PixelRect& r = band.rectangle;
    const double start = scale.horizontal ? r.left : r.top, end = scale.horizontal ? r.right : r.bottom;
    const double upper = scale.horizontal ? r.top : r.left, lower = scale.horizontal ? r.bottom : r.right;
    // The bar of a fixed lens can be hit from 5 pixels beyond its ends, the others from 1.
    const double beside = band.fixed ? 5 : 1;
    const double distance = std::abs(across - (upper + lower) / 2);
    // Across the scale each bar reaches half a gap beyond its edges: one 8 thick with a gap of 4
    // is hit up to 6 pixels from its middle.
    const bool under_mouse =
        along >= start - beside && along <= end + beside && distance <= (lower - upper + scale.gap) / 2;
    // Where bars compete the nearest middle wins, and of two equally near the later one.
    if (!under_mouse || distance > nearest) continue;
    picked = &band;
    nearest = distance;
  }
  return picked;
}

// The scale is logarithmic, so equal ways multiply the ratio equally: on a scale from 0.5 to 8 the
// middle is 2, not 4.25. Places beyond the ends give the end ratios, and a track without length
// gives the minimum. The floors keep the logarithms finite.
double ThrowRatioAtScalePosition(const ThrowRatioScaleLayout& scale, double along) {
  const Track track(scale);
  const double way = track.last - track.first;
  const double part = std::abs(way) > 1e-6 ? std::clamp((along - track.first) / way, 0.0, 1.0) : 0;
  const double low = std::log(std::max(scale.minimum, 1e-6)), high = std::log(std::max(scale.maximum, 1e-6));
  return std::exp(low + part * (high - low));
}

double SnapScaleRatioToFixedLens(const ThrowRatioScaleLayout& scale, double ratio) {
  constexpr double kSnapPixels = 6;
  const Track track(scale);
  std::vector<LensThrowWindow> windows;
  for (const ThrowRatioScaleBand& band : scale.windows) {
    windows.push_back({.lens_id = band.lens_id, .minimum = band.minimum, .maximum = band.maximum});
  }
  // The reach is given in pixels of the track, so snapping feels the same whatever range of ratios
  // the scale spans.
  return SnapToFixedLensOnScale(windows, ratio, scale.minimum, scale.maximum,
                                std::abs(track.last - track.first), kSnapPixels);
}

// The projector stays where it is, so the image changes its width; unless the user gives the distance, that
// is left to the solve.
void ApplyThrowRatioFromScale(Projector projector, double ratio) {
  const bool changed = ApplyRule(projector->Data(), [&](ProjectorParameters& p) {
    const std::int32_t mode = EngineMode(p.optics_mode);
    if (!ThrowRatioEditDiffers(mode, ratio, p.throw_ratio)) return false;
    if (mode != kDistanceMode) {
      // The distance is worked out with the old width and ratio, before either is replaced. A
      // projector free from its target has no measured distance to use, so 0 is passed for it.
      const double distance = ScreenDistance(p.free_from_target ? 0 : p.measured_distance, PositiveWidth(p),
                                             std::max(kNoRatio, p.throw_ratio), kNoRatio);
      // With the distance kept, a larger ratio means a narrower image: at 300, a ratio of 1.5
      // belongs to a width of 200, and a ratio of 2 to 150.
      const ThrowGeometry geometry =
          ThrowGeometryFromDistance(kDistanceMode, distance, PositiveWidth(p), ratio, kCentimetres);
      // Nothing has been assigned yet, so an impossible geometry leaves the settings as they were.
      if (!geometry.valid || geometry.width <= 0.001) return false;
      p.asked_width = p.screen_width = geometry.width;
    }
    p.throw_ratio = ratio;
    return true;
  });
  if (!changed) return;
  SettleOptics(projector);
}

void SelectLensFromScale(Projector projector, const ThrowRatioScaleBand& band) {
  // Lens ids start at 1; a bar with a lower one stands for no lens that could be chosen.
  if (band.lens_id < 1) return;
  host::Container& data = projector->Data();
  const LensThrowWindow window{.lens_id = band.lens_id, .minimum = band.minimum, .maximum = band.maximum};
  // Worked out before anything is changed, as it depends on the lens and ratio that the projector
  // has now.
  const LensScaleMark mark =
      CurrentLensScaleMark(window, data.GetInt(param::kLensId), data.GetReal(param::kThrowRatio));
  if (mark.shown) ApplyThrowRatioFromScale(projector, mark.mid_ratio);
  ChooseLens(projector, band.lens_id);
  ApplyAutoName(*projector, false);
}

void MoveMarker(Projector projector, const HandleDrag::Scale& start, double along) {
  // Measured from the marker in the layout kept at the start. The drawn scale may change during
  // the drag, and adding the whole way to its current marker would count it twice.
  const double ratio = ThrowRatioAtScalePosition(start.layout, start.layout.marker + along);
  ApplyThrowRatioFromScale(projector, SnapScaleRatioToFixedLens(start.layout, ratio));
  ApplyAutoName(*projector, false);
}

}  // namespace

std::optional<int> ScaleHandleAt(ConstProjector projector, const host::View& view, double x, double y,
                                 bool ctrl) {
  const ThrowRatioScaleLayout& scale = projector.state.throw_scale;
  const host::Document& document = view.GetDocument();
  // The layout is that of the last drawing, and may have gone since.
  const bool shown = scale.valid && IsDrawn(*projector) &&
                     projector->Data().GetBool(param::kShowThrowScale) && &document.ActiveView() == &view &&
                     document.ActiveObject() == &projector.object;
  if (!shown || !Contains(scale.rectangle, x, y)) return std::nullopt;
  // Ctrl handles the scale itself: the grip resizes it, the rest moves it.
  if (ctrl) {
    return Contains(scale.grip, x, y) ? placement_handle::kScaleResize : placement_handle::kScaleMove;
  }
  // An inactive gauge doesn't catch the mouse, so what lies under it can be taken.
  if (!scale.gauge_active) return std::nullopt;
  return placement_handle::kScale;
}

void TakeScale(Projector projector, const host::View& view, int handle, double x, double y) {
  // Has to come first: it makes the drag that the scale's start is put into below, and would
  // replace one made earlier.
  TakeHandle(projector, view, handle, x, y);
  const host::View::Frame& frame = view.frame;
  ThrowRatioScaleLayout layout = projector.state.throw_scale;
  if (handle == placement_handle::kScale) {
    if (const auto* band = PickLensWindowOnScale(layout, x, y)) {
      SelectLensFromScale(projector, *band);
      const double ratio = std::max(kNoRatio, projector->Data().GetReal(param::kThrowRatio));
      // Choosing a lens may have changed the ratio. The marker in the copied layout is moved along
      // with it, or the first step would jump back to the old ratio.
      layout.marker = Track(layout).Hold(ThrowRatioAxisPos(layout, ratio));
    }
  }
  const Point2 origin{layout.rectangle.left - frame.left, layout.rectangle.top - frame.top};
  // The view's sizes are kept at 1 or more because the steps divide by them.
  projector.state.drag->scale = {std::move(layout),
                                 std::max(1.0, frame.right - frame.left + 0.0),
                                 std::max(1.0, frame.bottom - frame.top + 0.0),
                                 origin,
                                 ThrowScaleLength(),
                                 ThrowScaleThickness()};
}

void DragScale(Projector projector, int handle, double x, double y) {
  // A drag that was started with TakeHandle alone has no scale noted, and there is nothing to
  // measure from.
  if (!projector.state.drag || !projector.state.drag->scale) return;
  const HandleDrag::Scale& start = *projector.state.drag->scale;
  const Point2 way{x - projector.state.drag->x, y - projector.state.drag->y};
  const bool horizontal = start.layout.horizontal;
  const double along = horizontal ? way.x : way.y, across = horizontal ? way.y : way.x;
  switch (handle) {
    case placement_handle::kScaleMove:
      // The place is stored as a part of the view: an origin at 100 moved by 50 in a view 1000
      // wide becomes 0.15. Clamping keeps the corner inside the view.
      StoreThrowScalePlace(std::clamp((start.origin.x + way.x) / start.view_width, 0.0, 1.0),
                           std::clamp((start.origin.y + way.y) / start.view_height, 0.0, 1.0));
      break;
    case placement_handle::kScaleResize: {
      const double room = horizontal ? start.view_width : start.view_height;
      // The mouse's way across is shared among the bars, so the edge keeps up with the mouse: with
      // 4 lenses, 8 pixels make each bar 2 thicker. At least one is counted, to avoid dividing by
      // zero.
      const double lenses = std::max<double>(1, start.layout.windows.size());
      // The length is a part of the view along the scale: 0.4 and a drag of 100 pixels in 1000
      // give 0.5.
      StoreThrowScaleSize(std::clamp(start.length + along / room, 0.1, 1.0),
                          std::clamp(start.thickness + across / lenses, 2.0, 24.0));
      break;
    }
    default:
      MoveMarker(projector, start, along);
      break;
  }
  projector->MarkChanged(host::change::kData);
}

}  // namespace halvo
