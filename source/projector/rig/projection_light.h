// The light of a projector's rig, or of one machine of a stack.
#pragma once

#include <memory>
#include <vector>

#include "engine/geometry/projection_cone.h"
#include "host/object.h"
#include "projector/rig/gobo.h"

namespace halvo {

// How far before the lens the slide of a projection box stands, in centimetres.
constexpr double kSlideClearance = 5;

// Null when the host refuses it.
std::unique_ptr<host::Object> CreateProjectionLight();

// The light passes these objects by.
void SetProjectionLightExclusions(host::Object& light, const std::vector<const host::Object*>& objects);

// Aims the light below a rig's root, or below a machine, and fits the projection box around its beam. The
// direction is the projection's in the rig's axes, the clearance how far the box stands from the lens. With a
// gobo the external renderer gets a light of its own, and renders neither of the two.
void BuildProjectionLights(host::Object& machine, const host::Vector& direction, const LensImage& image,
                           double clearance, double intensity, const GoboRequest* gobo = nullptr);

}  // namespace halvo
