/*
 * Flattens a beam into slopes per metre of depth and tests points and boxes against the planes
 * that bound it: the four sides of the image and the plane of the lens. A point yields one bit for
 * each plane beyond which it lies, and a set of points is ruled out only when they share a bit. So
 * a set near a corner of the beam may pass without touching it.
 */
#include "rules/light/projector_frustum.h"

#include <algorithm>

#include "engine/geometry/view_pyramid.h"
#include "rules/light/word_hash.h"

namespace halvo {
namespace {

enum Side : unsigned { kBehind = 1, kRight = 2, kLeft = 4, kTop = 8, kBottom = 16, kAllSides = 31 };

// The sides of the beam beyond which the point lies.
unsigned SidesBeyond(const ProjectorFrustum& frustum, const Vector3D& point) {
  const double half_width = frustum.width_slope / 2;
  const double half_height = frustum.height_slope / 2;
  const Vector3D q = frustum.world_to_beam.TransformPoint(point);
  unsigned sides = 0;
  if (q.z >= -1e-6) sides |= kBehind;
  // The beam runs towards negative z, so the limits grow with -z. With half_width 0.5 and shift_x
  // 0.1, at z = -2 a point is beyond the right side when x > 1.2 and beyond the left when x <
  // -0.8.
  if (q.z * (half_width + frustum.shift_x) + q.x > 0) sides |= kRight;
  if ((half_width - frustum.shift_x) * q.z - q.x > 0) sides |= kLeft;
  if (q.z * (half_height + frustum.shift_y) + q.y > 0) sides |= kTop;
  if ((half_height - frustum.shift_y) * q.z - q.y > 0) sides |= kBottom;
  return sides;
}

}  // namespace

ProjectorFrustum MakeProjectorFrustum(const BeamModel& beam) {
  ProjectorFrustum frustum;
  frustum.world_to_beam = beam.cone_world.Inverse();
  frustum.apex = beam.cone_world.Translation();
  frustum.lumens = beam.lumens;
  if (!beam.IsSized()) return frustum;

  frustum.valid = true;
  const double width = beam.screen_width;
  const double height = beam.ImageHeight();
  if (beam.nominal_distance > 1e-6) {
    frustum.shift_x = -beam.lens_shift_h / beam.matrix_width * width / beam.nominal_distance;
    frustum.shift_y =
        beam.lens_shift_v / beam.matrix_width * beam.VerticalShiftBase() / beam.nominal_distance;
  }
  const double aperture = std::max(beam.aperture_width, 0.0);
  frustum.aperture_width = aperture;
  frustum.aperture_height = aperture;
  // The patch starts as wide as the aperture and reaches the image's width at the screen: from 0.1
  // to 2.1 over 4 m is a growth of 0.5 per metre.
  frustum.width_growth = (width - aperture) / beam.screen_distance;
  frustum.height_growth = (height - aperture) / beam.screen_distance;
  frustum.width_slope = width / beam.screen_distance;
  frustum.height_slope = height / beam.screen_distance;
  return frustum;
}

bool FrustumMayTouchPoints(const ProjectorFrustum& frustum, std::span<const Vector3D> points) {
  if (!frustum.valid) return false;
  // Starts with all bits and loses those that a point doesn't share. Without any points the answer
  // is false.
  unsigned common = kAllSides;
  for (const Vector3D& point : points) {
    common &= SidesBeyond(frustum, point);
    if (common == 0) return true;
  }
  return false;
}

bool FrustumMayTouchBox(const ProjectorFrustum& frustum, const Vector3D& box_min, const Vector3D& box_max) {
  return FrustumMayTouchPoints(frustum, CornersOf({box_min, box_max}));
}

void FrustumsTouchingBox(std::span<const ProjectorFrustum> frustums, const Vector3D& box_min,
                         const Vector3D& box_max, std::vector<int>& touching) {
  touching.clear();
  for (std::size_t i = 0; i < frustums.size(); ++i) {
    if (FrustumMayTouchBox(frustums[i], box_min, box_max)) touching.push_back(static_cast<int>(i));
  }
}

std::uint64_t FrustumHash(const ProjectorFrustum& frustum) {
  // The apex is left out, as it comes from the same frame as world_to_beam. The order of the
  // numbers is part of the hash.
  WordHash hash;
  for (int row = 0; row < 3; ++row) {
    for (const double coefficient : frustum.world_to_beam.m[row]) hash.AddReal(coefficient);
  }
  for (const double number : {frustum.shift_x, frustum.shift_y, frustum.aperture_width, frustum.width_growth,
                              frustum.aperture_height, frustum.height_growth, frustum.width_slope,
                              frustum.height_slope, frustum.lumens, frustum.valid ? 1.0 : 0.0}) {
    hash.AddReal(number);
  }
  return hash.Value();
}

}  // namespace halvo
