/*
 * Finds where a projector's beam goes and which way is up for it. AimOfProjector takes the way
 * from the lens to the screen point, turns it into the object's axes and builds the frame from
 * that. The framing parameters carry the last decision about up from one call to the next, so
 * asking for the aim also writes to the projector's data.
 */
#include "projector/state/aim.h"

#include "rules/projector/parameters.h"
#include "scene/convert.h"
#include "scene/placement.h"

namespace halvo {

host::Vector ProjectorPointInWorld(const PlacementState& placement, const host::Object& projector) {
  return ToHost(RigOriginInWorld(placement, PoseOf(projector)));
}

host::Vector ProjectorPoint(const PlacementState& placement, const host::Object& projector) {
  return projector.Global().Inverse() * ProjectorPointInWorld(placement, projector);
}

std::optional<host::Vector> AimPoint(const PlacementState& placement, const host::Container& data) {
  // Being free wins over a screen point that is still stored.
  if (data.GetBool(param::kFreeFromTarget) || !placement.screen_point) return std::nullopt;
  return ToHost(*placement.screen_point);
}

AimUpState FramingOverridesOf(const host::Container& data) {
  const Vector3D edge = ToEngineAxes(data.GetVector(param::kFramingOffset));
  // Valid means longer than 0.5: a stored vector of length 1 counts, a zero one doesn't.
  return {edge, data.GetBool(param::kFramingPresent), data.GetReal(param::kFramingValue),
          SquaredLength(edge) > 0.25};
}

void WriteFramingOverrides(host::Container& data, const AimUpState& state) {
  // An undecided state must not wipe out the one that was stored.
  if (!state.valid) return;
  data.Set(param::kFramingOffset, FromEngineAxes(state.edge));
  data.Set(param::kFramingPresent, state.inverted);
  data.Set(param::kFramingValue, state.sweep);
}

BeamFrame AimOfProjector(const PlacementState& placement, host::Object& projector) {
  const auto frame = [](const host::Vector& direction, const host::Vector& up, double banking) {
    return MakeBeamFrame(ToEngineAxes(direction), ToEngineAxes(up), banking);
  };
  constexpr host::Vector kAhead(0, 0, 1), kUp(0, 1, 0);
  host::Container& data = projector.Data();
  const auto screen_point = AimPoint(placement, data);
  if (!screen_point) return frame(kAhead, kUp, 0);

  const double banking = data.GetReal(param::kBanking);
  const host::Matrix turn = TurnOf(projector.Global()), to_local = turn.Inverse();
  // Only turned, not moved, since the difference of two points has no place.
  const host::Vector way = to_local.Turn(*screen_point - ProjectorPointInWorld(placement, projector));
  // With the screen point in the lens there is no direction to normalise. The stored framing stays
  // as it is.
  if (way.Length() <= 0.001) return frame(kAhead, kUp, banking);

  // What is up is decided in the world, so that pictures stay level wherever the object hangs.
  AimUpState state = FramingOverridesOf(data);
  const host::Vector in_world = turn.Turn(way).Normalized();
  const host::Vector up = FromEngineAxes(ResolveAimUp(ToEngineAxes(in_world), state));
  WriteFramingOverrides(data, state);
  return frame(way.Normalized(), to_local.Turn(up), banking);
}

BeamFrame BeamFrameOf(const host::Matrix& beam) {
  // The light leaves along -Z and +X is to the left, hence the two minus signs.
  return {-ToEngineAxes(beam.v3), -ToEngineAxes(beam.v1), ToEngineAxes(beam.v2)};
}

}  // namespace halvo
