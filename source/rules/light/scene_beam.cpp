/*
 * Carries cones, points and segments between the scene's axes and units and those of the light
 * rules.
 */
#include "rules/light/scene_beam.h"

#include <utility>

#include "engine/beam/scene_axes.h"

namespace halvo {
BeamModel BeamModelFromSceneUnits(const ProjectorCone& cone, std::string name) {
  // Only lengths are scaled to metres; aspect, throw ratio, shifts and lumens pass unchanged.
  return MakeBeamModel(std::move(name), PointToEngine(cone.frame.off), -SwapYAndZ(cone.frame.v1),
                       SwapYAndZ(cone.frame.v2), -SwapYAndZ(cone.frame.v3), cone.screen_width * 0.01,
                       cone.aspect, cone.throw_ratio, cone.distance * 0.01, cone.shift_x, cone.shift_y,
                       cone.lumens, cone.aperture_width * 0.01);
}

BeamWithInverse BeamModelWithInverse(const ProjectorCone& cone) {
  BeamWithInverse result{BeamModelFromSceneUnits(cone, {}), {}};
  result.world_to_beam = result.beam.cone_world.Inverse();
  return result;
}

bool SceneConeLuxAtPoint(const ProjectorCone& cone, const Vector3D& point, double& lux, double& distance) {
  const bool hit =
      LuxAndDistanceAtPoint(BeamModelFromSceneUnits(cone, {}), PointToEngine(point), lux, distance);
  // Back to centimetres: 2.5 becomes 250, and the 0 of a miss stays 0.
  distance *= 100;
  return hit;
}

OcclusionSegment HostOcclusionSegment(const Vector3D& from, const Vector3D& to) {
  constexpr double kShortest = 1e-6;
  // Built in swapped axes, then swapped back for the scene. Nothing is scaled, so kShortest counts
  // in scene units.
  OcclusionSegment segment(SwapYAndZ(from), SwapYAndZ(to), kShortest);
  segment.origin = SwapYAndZ(segment.origin);
  segment.direction = SwapYAndZ(segment.direction);
  return segment;
}

}  // namespace halvo
