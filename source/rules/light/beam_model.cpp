/*
 * Works out the light that projector beams put on single points. A point is carried into the
 * beam's own space, where depth counts along negative z, and is tested there against the outline
 * of the image at that depth; then the flux is divided by the area of the lit patch.
 * LuxContributionsAtPoint does this for a list of beams, leaves out those that the caller's
 * function reports as blocked and sorts the rest. OcclusionSegment prepares the shortened ray for
 * a shadow test.
 */
#include "rules/light/beam_model.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace halvo {

BeamModel MakeBeamModel(std::string name, const Vector3D& apex, const Vector3D& right, const Vector3D& up,
                        const Vector3D& forward, double screen_width, double aspect, double throw_ratio,
                        double screen_distance, double lens_shift_h, double lens_shift_v, double lumens,
                        double aperture_width) {
  BeamModel beam;
  beam.name = std::move(name);
  beam.cone_world = Matrix4x4::FromFrame(apex, -right, up, -forward);
  beam.screen_width = screen_width;
  beam.aspect = aspect;
  beam.nominal_distance = throw_ratio * screen_width;
  beam.screen_distance = screen_distance;
  beam.lens_shift_h = lens_shift_h;
  beam.lens_shift_v = lens_shift_v;
  beam.lumens = lumens;
  beam.aperture_width = aperture_width;
  return beam;
}

bool LuxAtPoint(const BeamModel& beam, const Matrix4x4& world_to_beam, const Vector3D& point, double& lux) {
  lux = 0;
  if (!beam.IsSized()) return false;
  const Vector3D q = world_to_beam.TransformPoint(point);
  if (q.z >= -1e-6) return false;

  // The image at this depth: its scale, and where the lens shift puts its centre.
  const double depth = -q.z;
  const double width = beam.screen_width;
  const double height = beam.ImageHeight();
  const double scale = depth / beam.screen_distance;
  double centre_x = 0;
  double centre_y = 0;
  if (beam.nominal_distance > 1e-6) {
    // The shift grows in proportion to the depth. With width 4, throw ratio 1.5 and a horizontal
    // shift of 0.2, the nominal distance is 6; at depth 3, k is 0.5 and the centre lies at x =
    // -0.4, negative because +x is the picture's left.
    const double k = depth / beam.nominal_distance;
    centre_x = -k * width * beam.lens_shift_h / beam.matrix_width;
    centre_y = k * beam.VerticalShiftBase() * beam.lens_shift_v / beam.matrix_width;
  }
  if (std::abs(q.x - centre_x) > width * scale * 0.5) return false;
  if (std::abs(q.y - centre_y) > height * scale * 0.5) return false;

  // The flux spreads evenly over a patch that grows from the aperture to the image.
  const double aperture = std::max(beam.aperture_width, 0.0);
  // The border test above takes the beam as coming from a point; the aperture counts for the
  // brightness alone. Width 4 and aperture 0.1 at half the screen distance give 3.9 * 0.5 + 0.1 =
  // 2.05. An aperture larger than the image makes the patch shrink with depth, hence the tests for
  // zero.
  const double patch_width = (width - aperture) * scale + aperture;
  if (patch_width <= 0) return false;
  const double patch_height = (height - aperture) * scale + aperture;
  if (patch_height <= 0) return false;
  if (beam.lumens > 0) lux = beam.lumens / (patch_width * patch_height);
  return true;
}

bool LuxAndDistanceAtPoint(const BeamModel& beam, const Vector3D& point, double& lux, double& distance) {
  lux = 0;
  distance = 0;
  if (!beam.IsSized()) return false;
  if (!LuxAtPoint(beam, beam.cone_world.Inverse(), point, lux)) return false;
  distance = (point - beam.cone_world.Translation()).Length();
  return true;
}

double PixelSizeMmAtPoint(const BeamModel& beam, const Vector3D& point, std::int32_t columns) {
  if (columns <= 0 || !(beam.screen_distance > 0)) return 0;
  const Vector3D q = beam.cone_world.Inverse().TransformPoint(point);
  const double aperture = std::max(beam.aperture_width, 0.0);
  // q.z is negative in front of the lens, so the subtraction widens the beam with depth, by the
  // same rule as patch_width in LuxAtPoint.
  const double width = aperture - q.z / beam.screen_distance * (beam.screen_width - aperture);
  return width > 0 ? width * 1000 / columns : 0;
}

double LensApertureWidth(bool custom_lens, bool has_database_geometry, double custom_diameter,
                         double database_diameter) {
  constexpr double kUnknownLens = 0.1;
  // A custom lens takes precedence, and its diameter must be positive to count. The database
  // diameter is passed on as it is.
  if (custom_lens) return custom_diameter > 0 ? custom_diameter : kUnknownLens;
  return has_database_geometry ? database_diameter : kUnknownLens;
}

LuxBreakdown LuxContributionsAtPoint(const std::vector<BeamModel>& beams, const Vector3D& point,
                                     const BeamBlocked& blocked) {
  std::vector<Matrix4x4> world_to_beams;
  for (const BeamModel& beam : beams) {
    // An unsized beam still gets a matrix, so that both lists keep the same positions. LuxAtPoint
    // returns before it reads that one.
    world_to_beams.push_back(beam.IsSized() ? beam.cone_world.Inverse() : Matrix4x4());
  }
  return LuxContributionsAtPoint(beams, world_to_beams, point, blocked);
}

LuxBreakdown LuxContributionsAtPoint(const std::vector<BeamModel>& beams,
                                     const std::vector<Matrix4x4>& world_to_beams, const Vector3D& point,
                                     const BeamBlocked& blocked) {
  LuxBreakdown breakdown;
  for (std::size_t i = 0; i < beams.size(); ++i) {
    const BeamModel& beam = beams[i];
    double lux = 0;
    if (!LuxAtPoint(beam, world_to_beams[i], point, lux)) continue;
    // Asked after the beam is known to reach the point, so that beams which miss it cost no shadow
    // test.
    if (blocked && blocked(i, beam, point)) continue;
    const double distance = (point - beam.cone_world.Translation()).Length();
    breakdown.contributions.push_back({i, beam.name, lux, distance});
    breakdown.total += lux;
  }
  // Stable, so beams of equal lux stay in the order of the list.
  std::ranges::stable_sort(breakdown.contributions, std::greater(), &BeamContribution::lux);
  return breakdown;
}

OcclusionSegment::OcclusionSegment(const Vector3D& from, const Vector3D& to, double minimum_length) {
  const Vector3D delta = to - from;
  if (!(Dot(delta, delta) > 0)) return;
  const double distance = delta.Length();
  if (minimum_length >= distance) return;
  valid = true;
  length = distance;
  direction = delta.Divide(distance);
  origin = from + direction * (kSegmentMargin * distance);
  // The margin goes off twice, since the origin has already moved forward by one. For points 10 m
  // apart the ray starts at 0.01 and hits count up to 9.98 from there.
  max_hit_distance = (1 - 2 * kSegmentMargin) * distance;
}

}  // namespace halvo
