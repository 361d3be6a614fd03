/*
 * Decides where a projector's axis goes when a handle is taken, while the rig's origin and the
 * screen point keep their places in the world. SolvePlacement does the main work on
 * PlacementState; the distance and midpoint functions read the same state through
 * RigOriginInWorld. That origin comes from the held point if there is one, otherwise from the axis
 * offset and the object's pose. The results are only points, so the object must be moved to them
 * before its pose is passed in again.
 */
#include "engine/beam/placement.h"

#include <algorithm>

#include "engine/geometry/units.h"
#include "engine/lens/optics_edits.h"

namespace halvo {
namespace {

constexpr double kSmallest = 0.001;

bool HoldsRigOrigin(std::int32_t handle) {
  return handle == placement_handle::kScreenPoint || handle == placement_handle::kHalfway;
}

bool LeavesRigAlone(std::int32_t handle) {
  // Relies on the numbering of the handles: one added between these two falls into this group
  // unless it is excluded like kHalfway.
  return handle >= placement_handle::kScreenWidth && handle <= placement_handle::kScaleResize &&
         handle != placement_handle::kHalfway;
}

void RecordStart(PlacementState& state, const PlacementInputs& inputs) {
  state.start_width = std::max(kSmallest, inputs.width);
  state.start_throw_distance =
      ThrowDistanceForWidth(state.start_width, std::max(kSmallest, inputs.throw_ratio), kCentimetres);
}

// The place that a handle gives the axis, in the object's axes.
Vector3D AxisPlace(const PlacementState& state, const Pose& object, const PlacementInputs& inputs,
                   std::int32_t handle) {
  // The place counts from the present axis, so the offset it already has comes off. With a depth
  // of 110 the first call gives -55 along Z, and a second one gives zero: the axis stays.
  if (handle == placement_handle::kBodyBack)
    return Vector3D{0, 0, -inputs.body_depth / 2} - state.axis_offset;
  if (handle == placement_handle::kScreenPoint && state.screen_point) {
    return ToLocal(object, *state.screen_point);
  }
  if (handle == placement_handle::kHalfway) {
    if (const auto middle = PivotMidpoint(state, object, inputs.free_from_target)) {
      return ToLocal(object, middle->midpoint);
    }
  }
  return {};
}

}  // namespace

Vector3D RigOriginInWorld(const PlacementState& state, const Pose& object) {
  return state.held_rig_origin.value_or(ToWorld(object, -state.axis_offset));
}

Vector3D PivotOffset(const PlacementState& state, const Pose& object) {
  // A held origin is measured afresh against the pose, so the result also fits an object that has
  // moved or turned since the handle was taken.
  return state.held_rig_origin ? -ToLocal(object, *state.held_rig_origin) : state.axis_offset;
}

std::optional<Midpoint> PivotMidpoint(const PlacementState& state, const Pose& object,
                                      bool free_from_target) {
  if (!state.screen_point || free_from_target) return std::nullopt;
  const Vector3D origin = RigOriginInWorld(state, object);
  const Vector3D way = *state.screen_point - origin;
  if (SquaredLength(way) < 1e-6) return std::nullopt;
  return Midpoint{(*state.screen_point + origin) * 0.5, origin};
}

std::optional<Vector3D> RestorePivotToRigOrigin(PlacementState& state) {
  const std::optional<Vector3D> origin = state.held_rig_origin;
  if (origin) {
    state.held_rig_origin.reset();
    // The axis is about to stand on the rig's origin itself, so an offset left here would count
    // twice in RigOriginInWorld.
    state.axis_offset = {};
  }
  return origin;
}

PlacementMove SolvePlacement(PlacementState& state, const Pose& object, const PlacementInputs& inputs,
                             std::int32_t handle) {
  PlacementMove move;
  Pose placed = object;
  // Changes the working pose as well, because the steps below measure from the axis in its new
  // place.
  const auto put_axis = [&](const Vector3D& place) {
    move.axis = place;
    placed.off = place;
  };
  const auto restore_axis = [&] {
    if (const auto origin = RestorePivotToRigOrigin(state)) put_axis(*origin);
  };

  if (LeavesRigAlone(handle)) {
    if (handle == placement_handle::kScreenWidth) {
      RecordStart(state, inputs);
    } else {
      restore_axis();
    }
    state.handle = handle;
    return move;
  }

  // Going from the screen point to halfway, or back, starts from the rig again, so that the new
  // offset doesn't build on the old one.
  if (HoldsRigOrigin(handle)) restore_axis();
  // Set only once: a width of 200 and a throw ratio of 1.5 put it 300 in front of the rig's
  // origin. Later changes of width don't move it here.
  if (!state.screen_point && inputs.width > kSmallest && inputs.throw_ratio > kSmallest) {
    state.screen_point =
        ToWorld(placed, Vector3D{0, 0, inputs.width * inputs.throw_ratio} - state.axis_offset);
  }
  if (handle == placement_handle::kProjector) restore_axis();
  const Vector3D place = AxisPlace(state, placed, inputs, handle);
  // Must be read before the axis and its offset change below: between those two steps they don't
  // belong together and would give a shifted origin.
  const Vector3D rig_origin = RigOriginInWorld(state, placed);
  if (place != Vector3D{}) put_axis(ToWorld(placed, place));
  state.axis_offset = state.axis_offset + place;
  state.handle = handle;
  // For the other handles the offset alone now leads back to the rig's origin.
  state.held_rig_origin.reset();
  if (HoldsRigOrigin(handle)) state.held_rig_origin = rig_origin;
  state.last_axis = placed.off;
  move.store = true;
  return move;
}

std::optional<double> DistanceToScreenPoint(const PlacementState& state, const Pose& object) {
  if (!state.screen_point) return std::nullopt;
  const double distance = (*state.screen_point - RigOriginInWorld(state, object)).Length();
  // Written this way round so that a distance that isn't a number also gives nothing.
  if (!(distance >= kSmallest)) return std::nullopt;
  return distance;
}

std::optional<Vector3D> MoveToScreenDistance(PlacementState& state, const Pose& object, double distance) {
  if (!state.screen_point) return std::nullopt;
  const Vector3D way = *state.screen_point - RigOriginInWorld(state, object);
  const DistanceStep step = TargetDistanceStep(true, distance, way.Length(), kCentimetres);
  if (!step.changed) return std::nullopt;
  // A relative change of 0.25 moves the axis by a quarter of the way. A held rig origin isn't
  // moved along, which is why the axis has to be back on the rig before.
  state.last_axis = object.off + way * step.relative_change;
  return state.last_axis;
}

}  // namespace halvo
