// The light of all beams on a point, shadows included: what the luma map samples.
#pragma once

#include <span>
#include <vector>

#include "rules/light/projector_frustum.h"

namespace halvo {

struct LumaTriangle {
  Vector3D a;
  Vector3D b;
  Vector3D c;
};

// The nearest surface that a beam meets in every direction: `size` x `size` depths in metres along the beam,
// over the image and an eighth of it on every side.
struct OcclusionDepthMap {
  static constexpr float kEmpty = 1.0e9F;

  int size = 0;
  std::vector<float> depths;  // row by row
};

// Empties the map. It has at least one cell.
void ResetOcclusionDepthMap(OcclusionDepthMap& map, int size);

// May be called any number of times for one map, from one thread at a time.
void RasterizeDepthTriangles(OcclusionDepthMap& map, const ProjectorFrustum& frustum,
                             std::span<const LumaTriangle> triangles);

struct LumaBeamSet {
  std::vector<ProjectorFrustum> frustums;
  // One for each frustum, owned elsewhere. A beam whose map is null or missing casts no shadows.
  std::vector<const OcclusionDepthMap*> depth_maps;
};

// The illuminance from all beams, or from those with the given indices.
double LuxFromFrustums(const LumaBeamSet& beams, const Vector3D& point);
double LuxFromFrustums(const LumaBeamSet& beams, const Vector3D& point, std::span<const int> indices);

}  // namespace halvo
