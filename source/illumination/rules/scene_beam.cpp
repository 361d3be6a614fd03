/*
 * Turns a projector's cone from scene units into a beam model in engine units, and measures lux
 * through it.
 */
#include "illumination/rules/scene_beam.h"

#include <utility>

namespace halvo {
namespace {

Vector3D ToEngineAxes(const Vector3D& v) {
  return {v.x, v.z, v.y};
}

Vector3D ToEnginePoint(const Vector3D& point) {
  // 100, 200, 300 becomes 1, 3, 2.
  return ToEngineAxes(point) * 0.01;
}

}  // namespace

BeamModel BeamModelFromSceneUnits(const ProjectorCone& cone, std::string name) {
  // Lengths are scaled by 0.01; aspect, throw ratio, shifts and lumens have no length in them and
  // pass unchanged.
  return MakeBeamModel(std::move(name), ToEnginePoint(cone.frame.off), -ToEngineAxes(cone.frame.v1),
                       ToEngineAxes(cone.frame.v2), -ToEngineAxes(cone.frame.v3), cone.screenWidth * 0.01,
                       cone.aspect, cone.throwRatio, cone.distance * 0.01, cone.shiftX, cone.shiftY,
                       cone.lumens, cone.apertureWidth * 0.01);
}

BeamWithInverse BeamModelWithInverse(const ProjectorCone& cone) {
  BeamWithInverse result{BeamModelFromSceneUnits(cone, {}), {}};
  result.world_to_beam = result.beam.coneWorld.Inverse();
  return result;
}

bool SceneConeLuxAtPoint(const ProjectorCone& cone, const Vector3D& point, double& lux, double& distance) {
  const bool hit =
      LuxAndDistanceAtPoint(BeamModelFromSceneUnits(cone, {}), ToEnginePoint(point), lux, distance);
  // Back to scene units, after a miss as well.
  distance *= 100;
  return hit;
}

}  // namespace halvo
