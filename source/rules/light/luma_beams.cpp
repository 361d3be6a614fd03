/*
 * Adds up the light of several frustums on one point. Each beam passes through LuxFromFrustum,
 * which tests the outline, the patch size and the depth map in turn and gives 0 as soon as one of
 * them fails. The public functions differ in which beams they let through.
 */
#include "rules/light/luma_beams.h"

#include <cmath>

namespace halvo {
namespace {

double LuxFromFrustum(const ProjectorFrustum& frustum, const OcclusionDepthMap* map, const Vector3D& point) {
  if (!frustum.valid) return 0;
  const Vector3D q = frustum.world_to_beam.TransformPoint(point);
  if (!(q.z < -1e-6)) return 0;
  const double depth = -q.z;
  // The centre lies at shift_x times the depth, and q.z is the negative depth, hence the plus:
  // shift_x = 0.1 at q.z = -5 puts the centre at 0.5.
  if (std::abs(q.x + frustum.shift_x * q.z) > frustum.width_slope * depth / 2) return 0;
  if (std::abs(q.y + frustum.shift_y * q.z) > frustum.height_slope * depth / 2) return 0;

  const double width = frustum.aperture_width + depth * frustum.width_growth;
  const double height = frustum.aperture_height + depth * frustum.height_growth;
  if (!(width > 0 && height > 0 && frustum.lumens > 0)) return 0;
  // Left to the end, so the map is read just for points inside the beam.
  if (map && IsOccluded(*map, frustum, q)) return 0;
  return frustum.lumens / (width * height);
}

double LuxFromBeam(const LumaBeamSet& beams, std::size_t i, const Vector3D& point) {
  return LuxFromFrustum(beams.frustums[i], i < beams.depth_maps.size() ? beams.depth_maps[i] : nullptr,
                        point);
}

}  // namespace

double LuxFromFrustums(const LumaBeamSet& beams, const Vector3D& point) {
  double lux = 0;
  for (std::size_t i = 0; i < beams.frustums.size(); ++i) lux += LuxFromBeam(beams, i, point);
  return lux;
}

double LuxFromFrustums(const LumaBeamSet& beams, const Vector3D& point, std::span<const int> indices) {
  double lux = 0;
  for (const int i : indices) {
    // Indices out of range are skipped, but one that is listed twice adds its light twice.
    if (i >= 0 && static_cast<std::size_t>(i) < beams.frustums.size()) lux += LuxFromBeam(beams, i, point);
  }
  return lux;
}

double LuxOnFace(const LumaBeamSet& beams, const Vector3D& point, const Vector3D& normal) {
  double lux = 0;
  for (std::size_t i = 0; i < beams.frustums.size(); ++i) {
    if (LightsFace(beams.frustums[i], point, normal)) lux += LuxFromBeam(beams, i, point);
  }
  return lux;
}

}  // namespace halvo
