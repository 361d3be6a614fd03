// The light of all beams on a point, shadows included: what the luma map samples.
#pragma once

#include <span>
#include <vector>

#include "rules/light/occlusion_map.h"

namespace halvo {

struct LumaBeamSet {
  std::vector<ProjectorFrustum> frustums;
  // One for each frustum, owned elsewhere. A beam whose map is null or missing casts no shadows.
  std::vector<const OcclusionDepthMap*> depth_maps;
};

// Whether the light reaches the face of a surface that looks along the normal. The other face stays dark.
inline bool LightsFace(const ProjectorFrustum& frustum, const Vector3D& point, const Vector3D& normal) {
  return Dot(frustum.apex - point, normal) > 0;
}

// The illuminance from all beams, or from those with the given indices.
double LuxFromFrustums(const LumaBeamSet& beams, const Vector3D& point);
double LuxFromFrustums(const LumaBeamSet& beams, const Vector3D& point, std::span<const int> indices);
// Of one face of a surface.
double LuxOnFace(const LumaBeamSet& beams, const Vector3D& point, const Vector3D& normal);

}  // namespace halvo
