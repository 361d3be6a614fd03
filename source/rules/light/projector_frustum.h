// A beam, flattened for tests of very many points. Engine space: metres, Z up.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/geometry/matrix4x4.h"
#include "rules/light/beam_model.h"

namespace halvo {

struct ProjectorFrustum {
  bool valid = false;  // the beam has a size
  Matrix4x4 world_to_beam;
  Vector3D apex;  // the lens, in the world
  // Per metre of depth, the depth being -z in the beam's own space:
  double shift_x = 0;  // the image's centre
  double shift_y = 0;
  double aperture_width = 0;  // the lit patch, by which the light is spread, at depth 0 ...
  double width_growth = 0;    // ... and its growth
  double aperture_height = 0;
  double height_growth = 0;
  double width_slope = 0;  // the image, which decides what is lit
  double height_slope = 0;
  double lumens = 0;
};

// Throws when the beam's frame has no inverse.
ProjectorFrustum MakeProjectorFrustum(const BeamModel& beam);

// False when all points lie beyond one side of the beam, so that nothing between them is lit.
bool FrustumMayTouchPoints(const ProjectorFrustum& frustum, std::span<const Vector3D> points);
bool FrustumMayTouchBox(const ProjectorFrustum& frustum, const Vector3D& box_min, const Vector3D& box_max);

// The indices of the frustums that the box may touch; replaces what the list held.
void FrustumsTouchingBox(std::span<const ProjectorFrustum> frustums, const Vector3D& box_min,
                         const Vector3D& box_max, std::vector<int>& touching);

// Changes with anything that changes the light of the beam.
std::uint64_t FrustumHash(const ProjectorFrustum& frustum);

}  // namespace halvo
