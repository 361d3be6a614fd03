// From a projector's cone in the scene (centimetres, Y up) to the beam of the light rules (metres, Z up).
#pragma once

#include <string>

#include "engine/beam/projector_cone.h"
#include "rules/light/beam_model.h"

namespace halvo {

BeamModel BeamModelFromSceneUnits(const ProjectorCone& cone, std::string name);

struct BeamWithInverse {
  BeamModel beam;
  Matrix4x4 world_to_beam;
};
// Throws when the cone's axes have no inverse.
BeamWithInverse BeamModelWithInverse(const ProjectorCone& cone);

// Point and distance are in scene units. False outside the beam, with both results 0.
bool SceneConeLuxAtPoint(const ProjectorCone& cone, const Vector3D& point, double& lux, double& distance);

// Between two points of the scene.
OcclusionSegment HostOcclusionSegment(const Vector3D& from, const Vector3D& to);

}  // namespace halvo
