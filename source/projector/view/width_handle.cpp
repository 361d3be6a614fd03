/*
 * Takes the middle of the picture's upper edge for the handle's position, and turns a horizontal
 * line across the beam into the projector's own space for its direction.
 */
#include "projector/view/width_handle.h"

#include "projector/state/aim.h"
#include "projector/state/beam_geometry.h"
#include "scene/convert.h"

namespace halvo {
namespace {

host::Vector AcrossBeam(const host::Vector& lens, const std::optional<host::Vector>& screen_point) {
  const host::Vector way = screen_point ? *screen_point - lens : host::Vector();
  // Without a screen point, or with a beam straight up or down, there is no horizontal part to
  // turn, so the x axis stands in.
  if (way.x * way.x + way.z * way.z < 1e-9) return {1, 0, 0};
  // A quarter turn: a way of (0, -20, 100) gives (100, 0, 0).
  return {way.z, 0, -way.x};
}

}  // namespace

host::Handle ScreenWidthHandle(ProjectorState& state, const host::Object& projector) {
  const BeamGeometry beam(state, projector);
  const Vector3D top =
      ImagePoint({}, {-1, 0, 0}, {0, 1, 0}, {0, 0, -1}, beam.Projection(), beam.Distance(), 0, 0.5);
  host::Handle handle;
  handle.position =
      ProjectorPoint(state.placement, projector) + state.rig.level_beam.Turn(ToHost(top));
  const host::Vector across = AcrossBeam(beam.Frame().off, beam.ScreenPoint());
  handle.direction = projector.Global().Inverse().Turn(across).Normalized();
  handle.kind = host::Handle::kLinear;
  return handle;
}

}  // namespace halvo
