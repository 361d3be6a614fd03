/*
 * Draws the guides of a projector in the viewport: the line to its screen point, the screen, the
 * light cones and the frames that a change of lens would reach. DrawProjector decides whether
 * anything is drawn and then makes a ProjectorDrawing for this one pass. Its constructor resolves
 * the model, sets up the beam frame and works out the projection and distance that all the drawing
 * methods share. It also switches the view to the beam's space, so points given to the view
 * afterwards must be in that frame and not in the world.
 */
#include "projector/projector_drawing.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "engine/color_scales.h"
#include "engine/optics_edits.h"
#include "engine/projected_rect.h"
#include "host/document.h"
#include "host/viewport.h"
#include "projector/aim.h"
#include "projector/beam_colour.h"
#include "projector/manager_state.h"
#include "projector/rules/optics/picture_matrix.h"
#include "projector/rules/stacking/stack_cells.h"
#include "projector/viewport_bitmaps.h"
#include "scene/convert.h"
#include "scene/projector_values.h"
#include "ui/projector_prefs.h"

namespace halvo {
namespace {

constexpr host::Vector kWhite(1);

using HostCorners = std::array<host::Vector, 4>;

// In the beam's own frame the light leaves along -Z, and +X is to the left.
host::Vector Mirrored(const Vector3D& v) {
  return {-v.x, v.y, v.z};
}

HostCorners ToBeamFrame(const Corners& corners) {
  return {Mirrored(corners[0]), Mirrored(corners[1]), Mirrored(corners[2]), Mirrored(corners[3])};
}

// The corners go round the picture, so that corner i and corner (i + 1) % 4 share an edge and form
// one side with the apex. Both apex and corners are in the beam frame.
struct Cone {
  host::Vector apex;
  HostCorners corners;
};

// The lens that the ratio belongs to, and how far other ratios go.
struct LensScope {
  host::Vector colour;
  // These limits stay when neither the custom fields, nor a specification, nor a resolved range
  // replaces them.
  double tr_min = 0.8;
  double tr_max = 1.5;
  bool covered = true;  // some lens makes the ratio
};

// Lives for a single draw and refers to the caller's objects, which must outlast it. Members are
// initialised in the order of their declaration, and later ones read earlier ones: model_ needs
// data_, and spec_ needs p_ and model_. Keep that order when adding fields.
class ProjectorDrawing {
 public:
  ProjectorDrawing(ProjectorGenerator& generator, const host::Object& projector, host::View& view,
                   const host::Document& document);

  void DrawAimLine();
  void DrawScreen();
  void DrawBeams();

 private:
  LensScope ScopeOfLens() const;
  std::vector<Cone> Cones() const;
  void DrawVolume(const std::vector<Cone>& cones);
  void DrawLensChange(const LensScope& scope);
  void DrawOutline(const HostCorners& corners);
  void DrawDashedLine(const host::Vector& from, const host::Vector& to, double dash);

  const host::Object& projector_;
  const host::Container& data_;
  host::View& view_;
  const host::Document& document_;
  const ProjectorParameters p_;
  const ResolvedModel model_;
  // May be null, so it is tested before its fields are read.
  const ProjectorSpec* const spec_;
  const bool emits_;
  // In world coordinates, and empty when the projector has no point to aim at.
  const std::optional<host::Vector> screen_point_;
  host::Matrix frame_;  // of the beam, in the world
  ProjectionParams projection_;
  double distance_ = 0;
};

ProjectorDrawing::ProjectorDrawing(ProjectorGenerator& generator, const host::Object& projector,
                                   host::View& view, const host::Document& document)
    : projector_(projector),
      data_(projector.Data()),
      view_(view),
      document_(document),
      p_(ReadParameters(data_)),
      model_(generator.model.Resolve(data_)),
      spec_(FoundSpec(p_, model_.spec.get())),
      emits_(ProjectorEmits(projector)),
      screen_point_(AimPoint(generator.placement, data_)),
      frame_(projector.Global() * generator.rig.beam) {
  // The product above supplies the directions. Its origin is replaced by the projector's own
  // point, from which the distance below is measured and the aim line starts.
  frame_.off = ProjectorPointInWorld(generator.placement, projector);

  const PictureMatrix matrix = PictureMatrixOf(p_, spec_);
  // The ratio is held at 0.001 or more, so that a stored zero doesn't reach the geometry. The
  // shifts already include the offset of the optical centre.
  projection_ = {.throw_ratio = std::max(0.001, p_.throw_ratio),
                 .aspect = matrix.Aspect(),
                 .screen_width = PositiveWidth(p_),
                 .shift_h = p_.shift_h + p_.centre_offset_h,
                 .shift_v = p_.shift_v + p_.centre_offset_v};
  // Without a screen point the measured length is 0, and ScreenDistance has the width and the
  // ratio to go by. The result is again held at 0.001 or more.
  const double measured = screen_point_ ? (*screen_point_ - frame_.off).Length() : 0;
  distance_ =
      std::max(0.001, ScreenDistance(measured, projection_.screen_width, projection_.throw_ratio, 0.001));
  view_.DrawInSpace(frame_);
}

void ProjectorDrawing::DrawAimLine() {
  if (!screen_point_) return;
  view_.SetPen(kWhite);
  // The point is taken from the world into the beam frame, where the line starts at the origin,
  // which is the projector's point.
  view_.Line({}, frame_.Inverse() * *screen_point_);
}

// The fill needs a projector that emits and a tile that could be had. The outline is drawn in any
// case, and after the fill, so that it isn't covered.
void ProjectorDrawing::DrawScreen() {
  const HostCorners corners = ToBeamFrame(ProjectedCorners(ProjectedScreenAt(projection_, distance_)));
  if (const auto tile = emits_ ? ScreenFillTile() : nullptr) {
    constexpr std::array kWholeTile{host::Vector(0, 0, 0), host::Vector(1, 0, 0), host::Vector(1, 1, 0),
                                    host::Vector(0, 1, 0)};
    view_.Polygon(corners, kWholeTile, tile, BeamColour(projector_));
  }
  view_.SetPen(kWhite);
  DrawOutline(corners);
}

void ProjectorDrawing::DrawBeams() {
  const LensScope scope = ScopeOfLens();
  // When no lens makes the ratio, cones and lens frames are both left out, whatever their switches
  // say.
  if (!scope.covered) return;
  view_.SetPen(scope.colour);
  if (data_.GetBool(param::kShowCones)) {
    const std::vector<Cone> cones = Cones();
    // The translucent sides are drawn before the edge lines, which then stay visible on top.
    if (emits_ && PrefBool1030()) DrawVolume(cones);
    for (const Cone& cone : cones) {
      for (const host::Vector& corner : cone.corners) view_.Line(cone.apex, corner);
    }
  }
  if (data_.GetBool(param::kShowThrowScale)) DrawLensChange(scope);
}

// Narrows the range in steps, each replacing the one before if it has something to offer: the
// defaults, then the custom fields or the specification, then the resolved optics range, then the
// window of the chosen lens. The last step also decides the colour and whether some lens covers
// the ratio at all.
LensScope ProjectorDrawing::ScopeOfLens() const {
  LensScope scope{.colour = ScreenColour(projector_)};
  if (IsCustom(p_)) {
    scope.tr_min = std::max(0.01, p_.throw_ratio_min);
    scope.tr_max = std::max(0.01, p_.throw_ratio_max);
  } else if (spec_) {
    scope.tr_min = spec_->tr_min;
    scope.tr_max = spec_->tr_max;
  }
  const auto range = ResolveOpticsRange(p_, model_.Sources(), projection_.screen_width);
  if (range.valid) {
    scope.tr_min = range.minimum;
    scope.tr_max = range.maximum;
  }
  // Custom projectors and locked lenses skip the comparison with other lenses. They keep the
  // screen colour and count as covered.
  if (IsCustom(p_) || p_.lens_lock) return scope;

  const PictureMatrix matrix = PictureMatrixOf(p_, spec_);
  const auto windows =
      NodeLensThrowWindows(p_, model_.relations, matrix.h, matrix.v, projection_.screen_width);
  const LensThrowWindow* window = FindLensWindow(windows, p_.lens_id);
  if (!window) return scope;
  scope.colour = ToHost(ThrowRatioSpectralColor(LensWindowMidTr(window->minimum, window->maximum)));
  scope.covered = CountLensesCovering(windows, projection_.throw_ratio) > 0;
  // A window with an end at zero or below is not used, and the range found so far stays. The upper
  // end is kept from falling below the lower one: 2.0 and 1.5 would give 2.0 to 2.0.
  if (window->minimum > 0 && window->maximum > 0) {
    scope.tr_min = window->minimum;
    scope.tr_max = std::max(window->minimum, window->maximum);
  }
  return scope;
}

// One cone for each unit of the stack when these are shown, or else a single one from the origin
// to the shared picture. The result is therefore never empty.
std::vector<Cone> ProjectorDrawing::Cones() const {
  const Corners shared = ProjectedCorners(ProjectedRectAt(projection_, distance_));
  std::vector<Cone> cones;
  if (data_.GetBool(param::kShowStackUnits)) {
    const StackLayout layout = StackLayoutOf(p_, spec_);
    for (const StackCellPlacement& cell : StackGridCells(p_, spec_, layout)) {
      const host::Vector apex(cell.offset.x, cell.offset.y, 0);
      // The unit's position changes the sign of x on its way into the engine's axes, just as
      // ToBeamFrame does on the way back. Without it, units left and right of the middle would aim
      // across each other.
      const StackUnitCone unit =
          ConeOfStackUnit(FromHost(host::Vector(-apex.x, apex.y, apex.z)), shared, CellShiftClamped(cell),
                          cell.shift.x + p_.centre_offset_h, cell.shift.y + p_.centre_offset_v,
                          projection_.throw_ratio, projection_.aspect, distance_);
      cones.push_back({apex, ToBeamFrame(unit.corners)});
    }
  }
  if (cones.empty()) cones.push_back({{}, ToBeamFrame(shared)});
  return cones;
}

// Translucent, so the farthest side comes first.
void ProjectorDrawing::DrawVolume(const std::vector<Cone>& cones) {
  const auto ramp = BeamFadeRamp(document_, SlideIntensity(projector_));
  // Without a ramp there is no volume, but DrawBeams still draws the edges.
  if (!ramp) return;
  struct Side {
    double squared_distance;
    std::array<host::Vector, 3> corners;
  };
  std::vector<Side> sides;
  // The camera is brought into the beam frame, because the corners it is compared with are given
  // there.
  const host::Vector eye = frame_.Inverse() * view_.CameraMatrix().off;
  for (const Cone& cone : cones) {
    for (size_t i = 0; i < 4; ++i) {
      const std::array corners{cone.apex, cone.corners[i], cone.corners[(i + 1) % 4]};
      const host::Vector centre = (corners[0] + corners[1] + corners[2]) * (1.0 / 3);
      sides.push_back({(centre - eye).SquaredLength(), corners});
    }
  }
  // Squared lengths sort in the same order as lengths and spare the root. Sides at equal distance
  // keep the order in which they were added.
  std::stable_sort(sides.begin(), sides.end(),
                   [](const Side& a, const Side& b) { return a.squared_distance > b.squared_distance; });
  // The apex lies in the middle of the ramp's edge at v = 0 and the two corners at the ends of the
  // edge at v = 1, so the ramp runs along the beam.
  constexpr std::array kRamp{host::Vector(0.5, 0, 0), host::Vector(1, 1, 0), host::Vector(0, 1, 0)};
  for (const Side& side : sides) view_.Polygon(side.corners, kRamp, ramp, BeamColour(projector_));
}

void ProjectorDrawing::DrawLensChange(const LensScope& scope) {
  // Dimmer than the cones, with a grey floor that keeps dark colours visible: white becomes about
  // (0.496, 0.496, 0.51), black stays at (0.196, 0.196, 0.21).
  view_.SetPen(scope.colour * 0.3 + host::Vector(0.196, 0.196, 0.21));
  const bool holds_distance = EngineMode(p_.optics_mode) == kDistanceMode;
  const LensChange change =
      LensChangeFrames(projection_, holds_distance, scope.tr_min, scope.tr_max, distance_);
  for (const ProjectedRect& rect : {change.before, change.after}) {
    const HostCorners corners = ToBeamFrame(ProjectedCorners(rect));
    // A fifth of the picture's first edge, used for all four edges so that the dashes match: 60
    // for an edge of 300, and at least 1 for a tiny picture.
    const double dash = std::max(1.0, 0.2 * (corners[1] - corners[0]).Length());
    for (size_t i = 0; i < 4; ++i) DrawDashedLine(corners[i], corners[(i + 1) % 4], dash);
  }
}

void ProjectorDrawing::DrawOutline(const HostCorners& corners) {
  for (size_t i = 0; i < 4; ++i) view_.Line(corners[i], corners[(i + 1) % 4]);
}

// Fits whole dashes so that the line begins and ends with one. For a length of 300 and a dash of
// 60, 300 / 108 rounds to 3 dashes, the gap is (300 - 180) / 2 = 60, and they start at 0, 120 and
// 240. With room for one dash or none, the gap is 0 and the line is drawn solid. Lengths under
// 0.0001 are skipped, as they give no direction.
void ProjectorDrawing::DrawDashedLine(const host::Vector& from, const host::Vector& to, double dash) {
  const double length = (to - from).Length();
  if (length < 0.0001) return;
  const double count = std::round(length / (1.8 * dash));
  const double gap = count > 1 ? (length - count * dash) / (count - 1) : 0;
  if (gap <= 0) return view_.Line(from, to);
  const host::Vector along = (to - from) * (1 / length);
  for (double start = 0, k = 0; k < count; ++k, start = k * (dash + gap)) {
    view_.Line(from + along * start, from + along * (start + dash));
  }
}

}  // namespace

// False means that nothing was drawn, which is so for an inactive projector and for one that is
// neither selected nor set to be drawn unselected.
bool DrawProjector(ProjectorGenerator& generator, const host::Object& projector, host::View& view,
                   const host::Document& document) {
  const host::Container& data = projector.Data();
  const bool shown = data.GetBool(param::kDrawUnselected) || projector.HasBits(host::bit::kSelected);
  if (!shown || !ProjectorActive(projector)) return false;

  ProjectorDrawing drawing(generator, projector, view, document);
  drawing.DrawAimLine();
  if (data.GetBool(param::kShowScreen)) drawing.DrawScreen();
  if (data.GetBool(param::kShowCones) || data.GetBool(param::kShowThrowScale)) drawing.DrawBeams();
  return true;
}

}  // namespace halvo
