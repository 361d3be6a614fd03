/*
 * Computes a projector's beam once, in the constructor, and derives the outlines from that. Frame,
 * projection and distance are fixed from then on, so an object describes the projector as it was
 * when made. The engine's corners have +X to the right and pass through ToBeamFrame on their way
 * out.
 */
#include "projector/state/beam_geometry.h"

#include <algorithm>

#include "engine/lens/optics_edits.h"
#include "projector/state/aim.h"
#include "rules/projector/picture_matrix.h"
#include "rules/projector/stack_rules.h"
#include "scene/convert.h"
#include "scene/placement.h"
#include "scene/projector_values.h"

namespace halvo {
namespace {

host::Vector Mirrored(const Vector3D& v) {
  return {-v.x, v.y, v.z};
}

BeamCorners ToBeamFrame(const Corners& corners) {
  return {Mirrored(corners[0]), Mirrored(corners[1]), Mirrored(corners[2]), Mirrored(corners[3])};
}

}  // namespace

// The order of the members matters: spec_ is found from p_ and model_, so both must be declared
// before it.
BeamGeometry::BeamGeometry(ConstProjector projector)
    : p_(ReadParameters(projector->Data())),
      model_(projector.Model()),
      spec_(FoundSpec(p_, model_.spec.get())),
      screen_point_(AimPoint(projector.state.placement, projector->Data())),
      frame_(TurnOf(projector->Global()) * projector.state.rig.beam) {
  // The product above gives the axes; the origin is then set to the lens in the world.
  frame_.off = ProjectorPointInWorld(projector.state.placement, *projector);
  projection_ = {.throw_ratio = std::max(0.001, p_.throw_ratio),
                 .aspect = PictureMatrixOf(p_, spec_).Aspect(),
                 .screen_width = PositiveWidth(p_),
                 .shift_h = p_.shift_h + p_.centre_offset_h,
                 .shift_v = p_.shift_v + p_.centre_offset_v};
  // Without a screen point 0 is passed on, and the width and throw ratio are there to give a
  // distance.
  const double measured = screen_point_ ? (*screen_point_ - frame_.off).Length() : 0;
  distance_ =
      std::max(0.001, ScreenDistance(measured, projection_.screen_width, projection_.throw_ratio, 0.001));
}

BeamCorners BeamGeometry::Screen() const {
  return ToBeamFrame(ProjectedCorners(ProjectedScreenAt(projection_, distance_)));
}

BeamCorners BeamGeometry::Image() const {
  return ToBeamFrame(ProjectedCorners(ProjectedRectAt(projection_, distance_)));
}

std::vector<UnitBeam> BeamGeometry::UnitBeams() const {
  // Left in the engine's axes, because the cones are worked out there.
  const Corners shared = ProjectedCorners(ProjectedRectAt(projection_, distance_));
  std::vector<UnitBeam> units;
  for (const StackCellPlacement& cell : StackGridCells(p_, spec_, StackLayoutOf(p_, spec_))) {
    const Vector3D apex{cell.offset.x, cell.offset.y, 0};
    const bool falls_short = CellShiftClamped(cell);
    // The apex is already in the beam's frame, so its x is negated on the way in, and the corners
    // are mirrored back below. The centre offset is added to each cell's shift, just as the
    // constructor adds it for the whole picture.
    const StackUnitCone cone = ConeOfStackUnit(
        {-apex.x, apex.y, apex.z}, shared, falls_short, cell.shift.x + p_.centre_offset_h,
        cell.shift.y + p_.centre_offset_v, projection_.throw_ratio, projection_.aspect, distance_);
    units.push_back({ToHost(apex), ToBeamFrame(cone.corners), falls_short});
  }
  return units;
}

std::array<BeamCorners, 2> BeamGeometry::PicturesAtEnds(const LensReach& reach, bool holds_distance) const {
  // At a held distance of 4, a throw ratio of 1 gives a picture 4 wide and a ratio of 2 one that
  // is 2 wide.
  const LensChange change =
      LensChangeFrames(projection_, holds_distance, reach.tr_min, reach.tr_max, distance_);
  return {ToBeamFrame(ProjectedCorners(change.before)), ToBeamFrame(ProjectedCorners(change.after))};
}

}  // namespace halvo
