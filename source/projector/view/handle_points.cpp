/*
 * Works out where a projector's handles sit and which way they can be pulled. The beam and the
 * inverse of the projector's global matrix are taken once, in the constructor, so an object must
 * be made anew after the projector has moved. World points and directions go through that inverse,
 * while Of picks the handle and asks Ring, PictureTop or AcrossBeam for its place.
 */
#include "projector/view/handle_points.h"

#include <algorithm>

#include "engine/geometry/units.h"
#include "engine/lens/optics_edits.h"
#include "projector/state/aim.h"
#include "scene/convert.h"
#include "scene/placement.h"

namespace halvo {

HandlePoints::HandlePoints(ConstProjector projector)
    : projector_(projector), beam_(projector), to_projector_(projector->Global().Inverse()) {}

host::Vector HandlePoints::PictureTop() const {
  // Taken in the beam's own axes, where it leaves along -Z, then brought into the world by the
  // beam's frame and from there into the projector's axes.
  const Vector3D top =
      ImagePoint({}, {-1, 0, 0}, {0, 1, 0}, {0, 0, -1}, beam_.Projection(), beam_.Distance(), 0, 0.5);
  return to_projector_ * (beam_.Frame() * ToHost(top));
}

host::Vector HandlePoints::AcrossBeam() const {
  const auto& screen_point = beam_.ScreenPoint();
  const host::Vector way = screen_point ? *screen_point - beam_.Frame().off : host::Vector();
  // Seen from above, the beam has no direction when it runs straight up or down, or when there is
  // no screen point. The world's X axis then stands in.
  if (way.x * way.x + way.z * way.z < 1e-9) return to_projector_.Turn({1, 0, 0}).Normalized();
  // Level and at right angles to the way: (x, y, z) times (z, 0, -x) is always 0.
  return to_projector_.Turn({way.z, 0, -way.x}).Normalized();
}

std::optional<BankingRing> HandlePoints::Ring() const {
  const ProjectorParameters& p = beam_.Parameters();
  if (!projector_->Data().GetBool(param::kShowBankingRing) || p.free_from_target) return std::nullopt;
  const host::Matrix beam = to_projector_ * beam_.Frame();
  // The beam leaves along -Z, so its first and third axes are reversed to get the picture's right
  // and the way ahead.
  BankingRing ring{{}, -beam.v1, beam.v2, -beam.v3};
  if (ring.right == host::Vector() || ring.up == host::Vector()) return std::nullopt;
  const ProjectionParams& image = beam_.Projection();
  // A width of 200 gives 50 at an aspect of 1.6 and 25 at 0.5. The lower limit keeps the ring from
  // vanishing with a tiny picture.
  ring.radius = std::max(1.0, 0.25 * image.screen_width * std::min(image.aspect, 1.0));
  // Without a screen point the centre lies straight ahead, at the distance where the throw ratio
  // gives the picture its width.
  ring.centre =
      beam_.ScreenPoint()
          ? to_projector_ * *beam_.ScreenPoint()
          : ProjectorPoint(projector_.state.placement, *projector_) +
                ring.normal * ThrowDistanceForWidth(image.screen_width, image.throw_ratio, kCentimetres);
  return ring;
}

host::Handle HandlePoints::Of(int id) const {
  host::Handle handle;
  // These defaults are the projector's own handle; the cases below change only what differs.
  handle.kind = host::Handle::kFree;
  handle.position = ProjectorPoint(projector_.state.placement, *projector_);
  handle.direction = {0, 0, 1};
  switch (id) {
    case placement_handle::kProjector:
      break;
    case placement_handle::kScreenPoint:
      if (const auto& point = projector_.state.placement.screen_point;
          point && !beam_.Parameters().free_from_target) {
        handle.position = to_projector_ * ToHost(*point);
      } else {
        const ProjectionParams& image = beam_.Projection();
        const double distance = ThrowDistanceForWidth(image.screen_width, image.throw_ratio, kCentimetres);
        // The distance is one of the world, but the position is in the projector's axes. In a
        // projector scaled by 2, a distance of 400 is 200 along its Z axis.
        handle.position.z += distance / projector_->Global().v3.Length();
      }
      break;
    case placement_handle::kScreenWidth:
      handle.kind = host::Handle::kLinear;
      handle.position = PictureTop();
      handle.direction = AcrossBeam();
      break;
    case placement_handle::kBanking:
      // Stays invalid unless there is a ring to turn on.
      handle.kind = host::Handle::kInvalid;
      if (const auto ring = Ring()) {
        handle = {ring->Knob(), ring->normal, ring->centre, ring->radius, host::Handle::kRadial};
      }
      break;
    case placement_handle::kHalfway:
      if (const auto middle = PivotMidpoint(projector_.state.placement, PoseOf(*projector_),
                                            beam_.Parameters().free_from_target)) {
        handle.position = to_projector_ * ToHost(middle->midpoint);
      } else {
        handle.kind = host::Handle::kInvalid;
      }
      break;
    case placement_handle::kLensShift:
    case placement_handle::kScale:
    case placement_handle::kScaleMove:
    case placement_handle::kScaleResize:
      handle.direction = {1, 1, 0};
      break;
    default:
      handle.kind = host::Handle::kInvalid;
      break;
  }
  return handle;
}

}  // namespace halvo
