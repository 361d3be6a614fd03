/*
 * Draws a projector into a viewport in two passes. DrawProjector makes a short-lived
 * ProjectorDrawing, which puts the view into the beam's space and draws the aim, the screen and
 * the beams there; the banking ring and the card follow. DrawProjectorHandles adds the handles and
 * the card's buttons. The layout of the throw scale is written to the projector's state while
 * drawing, and a pass that draws ends with the view in world space.
 */
#include "projector/view/projector_drawing.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "engine/texts/color_scales.h"
#include "host/document.h"
#include "host/viewport.h"
#include "projector/state/beam_colour.h"
#include "projector/state/beam_geometry.h"
#include "projector/view/handle_drawing.h"
#include "projector/view/shift_card_drawing.h"
#include "projector/view/throw_scale_drawing.h"
#include "projector/view/view_handles.h"
#include "projector/view/viewport_bitmaps.h"
#include "scene/convert.h"
#include "scene/luma_settings.h"
#include "scene/manager_state.h"
#include "shell/projector_prefs.h"

namespace halvo {
namespace {

constexpr host::Vector kWhite(1);

// The constructor leaves the view in the beam's space. A method that switches away, as DrawScale
// does, has to switch back before the next one draws.
class ProjectorDrawing {
 public:
  ProjectorDrawing(ConstProjector projector, host::View& view, const host::Document& document);

  void DrawAimLine();
  void DrawScreen();
  void DrawBeams();

 private:
  void DrawCones();
  void DrawVolume(const std::vector<UnitBeam>& cones);
  void DrawLensChange(const LensReach& reach, const host::Vector& colour);
  void DrawScale(const LensReach& reach);
  void DrawOutline(const BeamCorners& corners);
  void DrawDashedLine(const host::Vector& from, const host::Vector& to, double dash);

  const ConstProjector projector_;
  const host::Container& data_;
  host::View& view_;
  const host::Document& document_;
  const BeamGeometry beam_;
  // When false, fills and volumes are left out and the lines stay.
  const bool shows_light_;
};

ProjectorDrawing::ProjectorDrawing(ConstProjector projector, host::View& view, const host::Document& document)
    : projector_(projector),
      data_(projector->Data()),
      view_(view),
      document_(document),
      beam_(projector),
      shows_light_(ProjectorEmits(*projector) && !LumaOverlayShownFor(document, view)) {
  view_.DrawInSpace(beam_.Frame());
}

void ProjectorDrawing::DrawAimLine() {
  if (!beam_.ScreenPoint()) return;
  view_.SetPen(kWhite);
  // The screen point comes in world space, hence the inverse. The line starts at the frame's
  // origin.
  view_.Line({}, beam_.Frame().Inverse() * *beam_.ScreenPoint());
}

void ProjectorDrawing::DrawScreen() {
  const BeamCorners corners = beam_.Screen();
  // No light or no tile means no fill; the outline below is drawn either way.
  if (const auto tile = shows_light_ ? ScreenFillTile() : nullptr) {
    constexpr std::array kWholeTile{host::Vector(0, 0, 0), host::Vector(1, 0, 0), host::Vector(1, 1, 0),
                                    host::Vector(0, 1, 0)};
    view_.Polygon(corners, kWholeTile, tile, BeamColour(*projector_));
  }
  view_.SetPen(kWhite);
  DrawOutline(corners);
}

void ProjectorDrawing::DrawBeams() {
  const LensReach reach = beam_.Reach();
  host::Vector colour = ScreenColour(*projector_);
  bool covered = true;  // some lens makes the ratio
  if (reach.lens) {
    colour = ToHost(ThrowRatioSpectralColor(LensWindowMidTr(reach.lens->minimum, reach.lens->maximum)));
    // A ratio outside the windows can't be made by these lenses, so the cones and the lens change
    // are left out. The scale can still show where the ratio stands.
    covered = CountLensesCovering(reach.windows, beam_.Projection().throw_ratio) > 0;
  }
  view_.SetPen(colour);
  if (covered && data_.GetBool(param::kShowCones)) DrawCones();
  if (!data_.GetBool(param::kShowThrowScale)) return;
  if (covered) DrawLensChange(reach, colour);
  DrawScale(reach);
}

void ProjectorDrawing::DrawCones() {
  std::vector<UnitBeam> cones;
  if (data_.GetBool(param::kShowStackUnits)) cones = beam_.UnitBeams();
  // Without units to show, one cone runs from the frame's origin to the corners of the whole
  // image.
  if (cones.empty()) cones.push_back({{}, beam_.Image()});
  if (shows_light_ && BeamHasRamp()) DrawVolume(cones);
  for (const UnitBeam& cone : cones) {
    for (const host::Vector& corner : cone.corners) view_.Line(cone.apex, corner);
  }
}

// Translucent, so the farthest side comes first.
void ProjectorDrawing::DrawVolume(const std::vector<UnitBeam>& cones) {
  const auto ramp = BeamFadeRamp(document_, SlideIntensity(*projector_));
  if (!ramp) return;
  struct Side {
    double squared_distance;
    std::array<host::Vector, 3> corners;
  };
  std::vector<Side> sides;
  // The eye is brought into the beam's space, where the corners of the cones are; distances would
  // mean nothing across two spaces.
  const host::Vector eye = beam_.Frame().Inverse() * view_.CameraMatrix().off;
  for (const UnitBeam& cone : cones) {
    for (size_t i = 0; i < 4; ++i) {
      const std::array corners{cone.apex, cone.corners[i], cone.corners[(i + 1) % 4]};
      const host::Vector centre = (corners[0] + corners[1] + corners[2]) * (1.0 / 3);
      sides.push_back({(centre - eye).SquaredLength(), corners});
    }
  }
  // Sides equally far away keep their order, so they don't swap from one redraw to the next.
  std::stable_sort(sides.begin(), sides.end(),
                   [](const Side& a, const Side& b) { return a.squared_distance > b.squared_distance; });
  // In the order of a side's corners: the apex takes the ramp at 0 and both far corners at 1, so
  // the ramp runs along the beam.
  constexpr std::array kRamp{host::Vector(0.5, 0, 0), host::Vector(1, 1, 0), host::Vector(0, 1, 0)};
  for (const Side& side : sides) view_.Polygon(side.corners, kRamp, ramp, BeamColour(*projector_));
}

void ProjectorDrawing::DrawLensChange(const LensReach& reach, const host::Vector& colour) {
  view_.SetPen(colour * 0.3 + host::Vector(0.196, 0.196, 0.21));
  const bool holds_distance = EngineMode(beam_.Parameters().optics_mode) == kDistanceMode;
  for (const BeamCorners& corners : beam_.PicturesAtEnds(reach, holds_distance)) {
    // A fifth of the picture's first edge, but at least 1, so that a tiny picture still gets a
    // usable dash.
    const double dash = std::max(1.0, 0.2 * (corners[1] - corners[0]).Length());
    for (size_t i = 0; i < 4; ++i) DrawDashedLine(corners[i], corners[(i + 1) % 4], dash);
  }
}

// The mouse finds the scale where the active view showed it last.
void ProjectorDrawing::DrawScale(const LensReach& reach) {
  // Asked first, as the document has to look for its active object.
  const bool is_selected = projector_->HasBits(host::bit::kSelected);
  if (!reach.lens || !is_selected || document_.ActiveObject() != &projector_.object) {
    // Marks the stored layout as gone, so that the mouse doesn't find a scale that is no longer
    // drawn.
    projector_.state.throw_scale.valid = false;
    return;
  }
  // Another view returns without touching the stored layout, which belongs to the active one.
  if (&document_.ActiveView() != &view_) return;
  const ProjectorParameters& p = beam_.Parameters();
  const host::View::Frame& frame = view_.frame;
  const PixelRect room{static_cast<double>(frame.left), static_cast<double>(frame.top),
                       static_cast<double>(frame.right), static_cast<double>(frame.bottom)};
  // The scale doesn't slip away from the mouse that holds it.
  const bool held = projector_.state.drag && projector_.state.drag->scale;
  // While the scale is held, the minimum and maximum of the layout kept with the drag go into the
  // new one.
  const ThrowRatioScaleLayout taken = held ? projector_.state.drag->scale->layout : ThrowRatioScaleLayout();
  projector_.state.throw_scale = LayoutThrowRatioScale(
      reach.windows, ViewportGaugeOf(p), room, beam_.Projection().throw_ratio, taken.minimum, taken.maximum);
  DrawThrowRatioScale(view_, projector_.state.throw_scale, p.lens_id);
  view_.DrawInSpace(beam_.Frame());
}

void ProjectorDrawing::DrawOutline(const BeamCorners& corners) {
  for (size_t i = 0; i < 4; ++i) view_.Line(corners[i], corners[(i + 1) % 4]);
}

// Spaces the dashes so that the first begins at one end and the last stops at the other. A line of
// 200 with dashes of 40 gives round(2.78) = 3 dashes and gaps of (200 - 120) / 2 = 40, so they
// start at 0, 80 and 160.
void ProjectorDrawing::DrawDashedLine(const host::Vector& from, const host::Vector& to, double dash) {
  const double length = (to - from).Length();
  if (length < 0.0001) return;
  constexpr double kMostDashes = 1000;  // a picture can be a million times as high as it is wide
  // Longer dashes on a very long line keep the count at 1000 or below.
  dash = std::max(dash, length / (1.8 * kMostDashes));
  const double count = std::round(length / (1.8 * dash));
  const double gap = count > 1 ? (length - count * dash) / (count - 1) : 0;
  // Below 2.7 dash lengths the count rounds to 1 or 0, the gap is 0 and the line is drawn solid.
  if (gap <= 0) return view_.Line(from, to);
  const host::Vector along = (to - from) * (1 / length);
  for (double start = 0, k = 0; k < count; ++k, start = k * (dash + gap)) {
    view_.Line(from + along * start, from + along * (start + dash));
  }
}

}  // namespace

bool DrawProjector(ConstProjector projector, host::View& view, const host::DrawContext& context) {
  const host::Document& document = *context.document;
  const host::Container& data = projector->Data();
  // Leaves before the view is touched, so there is no space to restore.
  if (!IsDrawn(*projector)) return false;

  ProjectorDrawing drawing(projector, view, document);
  drawing.DrawAimLine();
  if (data.GetBool(param::kShowScreen)) drawing.DrawScreen();
  if (data.GetBool(param::kShowCones) || data.GetBool(param::kShowThrowScale)) drawing.DrawBeams();
  const bool banks = context.highlighted && projector.state.TakenHandle() == placement_handle::kBanking;
  DrawBankingRing(HandlePoints(projector), *projector, view, banks);
  if (data.GetBool(param::kShowCard) && &document.ActiveView() == &view) {
    DrawShiftCard(projector, view);
  }
  // The view may still be in the beam's space, or on the screen after the card.
  view.DrawInWorld();
  return true;
}

bool DrawProjectorHandles(ConstProjector projector, host::View& view, const host::DrawContext& context) {
  if (!IsDrawn(*projector)) return false;
  DrawHandles(HandlePoints(projector), *projector, view);
  if (projector->Data().GetBool(param::kShowCard) && &context.document->ActiveView() == &view) {
    DrawShiftCardButtons(projector, view, context.highlighted);
  }
  view.DrawInWorld();
  return true;
}

}  // namespace halvo
