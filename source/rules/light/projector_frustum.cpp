#include "rules/light/projector_frustum.h"

#include <algorithm>
#include <array>

#include "rules/light/word_hash.h"

namespace halvo {
namespace {

enum Side : unsigned { kBehind = 1, kRight = 2, kLeft = 4, kTop = 8, kBottom = 16, kAllSides = 31 };

// The sides of the beam beyond which the point lies.
unsigned SidesBeyond(const ProjectorFrustum& frustum, const Vector3D& point) {
  const double half_width = frustum.widthSlope / 2;
  const double half_height = frustum.heightSlope / 2;
  const Vector3D q = frustum.worldToBeam.TransformPoint(point);
  unsigned sides = 0;
  if (q.z >= -1e-6) sides |= kBehind;
  if (q.z * (half_width + frustum.shiftX) + q.x > 0) sides |= kRight;
  if ((half_width - frustum.shiftX) * q.z - q.x > 0) sides |= kLeft;
  if (q.z * (half_height + frustum.shiftY) + q.y > 0) sides |= kTop;
  if ((half_height - frustum.shiftY) * q.z - q.y > 0) sides |= kBottom;
  return sides;
}

}  // namespace

ProjectorFrustum MakeProjectorFrustum(const BeamModel& beam) {
  ProjectorFrustum frustum;
  frustum.worldToBeam = beam.coneWorld.Inverse();
  frustum.lumens = beam.lumens;
  if (!beam.IsSized()) return frustum;

  frustum.valid = true;
  const double width = beam.screenWidth;
  const double height = beam.ImageHeight();
  if (beam.nominalDistance > 1e-6) {
    frustum.shiftX = -beam.lensShiftH / beam.matrixWidth * width / beam.nominalDistance;
    frustum.shiftY = beam.lensShiftV / beam.matrixWidth * beam.VerticalShiftBase() / beam.nominalDistance;
  }
  const double aperture = std::max(beam.apertureWidth, 0.0);
  frustum.apertureWidth = aperture;
  frustum.apertureHeight = aperture;
  frustum.widthGrowth = (width - aperture) / beam.screenDistance;
  frustum.heightGrowth = (height - aperture) / beam.screenDistance;
  frustum.widthSlope = width / beam.screenDistance;
  frustum.heightSlope = height / beam.screenDistance;
  return frustum;
}

bool FrustumMayTouchPoints(const ProjectorFrustum& frustum, std::span<const Vector3D> points) {
  if (!frustum.valid) return false;
  unsigned common = kAllSides;
  for (const Vector3D& point : points) {
    common &= SidesBeyond(frustum, point);
    if (common == 0) return true;
  }
  return false;
}

bool FrustumMayTouchBox(const ProjectorFrustum& frustum, const Vector3D& box_min, const Vector3D& box_max) {
  std::array<Vector3D, 8> corners;
  for (unsigned i = 0; i < corners.size(); ++i) {
    corners[i] = {i & 1 ? box_max.x : box_min.x, i & 2 ? box_max.y : box_min.y,
                  i & 4 ? box_max.z : box_min.z};
  }
  return FrustumMayTouchPoints(frustum, corners);
}

void FrustumsTouchingBox(std::span<const ProjectorFrustum> frustums, const Vector3D& box_min,
                         const Vector3D& box_max, std::vector<int>& touching) {
  touching.clear();
  for (std::size_t i = 0; i < frustums.size(); ++i) {
    if (FrustumMayTouchBox(frustums[i], box_min, box_max)) touching.push_back(static_cast<int>(i));
  }
}

std::uint64_t FrustumHash(const ProjectorFrustum& frustum) {
  WordHash hash;
  for (int row = 0; row < 3; ++row) {
    for (const double coefficient : frustum.worldToBeam.m[row]) hash.AddReal(coefficient);
  }
  for (const double number : {frustum.shiftX, frustum.shiftY, frustum.apertureWidth, frustum.widthGrowth,
                              frustum.apertureHeight, frustum.heightGrowth, frustum.widthSlope,
                              frustum.heightSlope, frustum.lumens, frustum.valid ? 1.0 : 0.0}) {
    hash.AddReal(number);
  }
  return hash.Value();
}

}  // namespace halvo
