/*
 * Sizes the cones, gates and boxes that let a projector's beam through. The fitting starts from
 * four rays through the picture's corners, in a frame where the beam runs along +Z; vectors meant
 * for the projector's own frame get their z flipped last. TiltedConeFrame fits tangents around the
 * picture's centre ray, and the tilted cone, the gate scale and the collar build on it. The gobo
 * window uses the cone around the lens axis instead.
 */
#include "engine/geometry/projection_cone.h"

#include <algorithm>
#include <cmath>

namespace halvo {
namespace {

// The rays through the picture's corners, one image width wide at the depth of the throw ratio.
Corners CornerRays(const LensImage& image) {
  const double depth = PositiveOr1(image.throw_ratio);
  const double half = PositiveOr1(image.aspect) / 2;
  const double left = image.shift_h - 0.5;
  const double right = image.shift_h + 0.5;
  return {{{left, image.shift_v - half, depth},
           {right, image.shift_v - half, depth},
           {right, image.shift_v + half, depth},
           {left, image.shift_v + half, depth}}};
}

// From the frame in which the beam runs along +Z into the projector's.
Vector3D Mirrored(const Vector3D& v) {
  return {v.x, v.y, -v.z};
}

// How much larger than its clearance a box must be to let the beam out.
double BoxScale(double throw_ratio) {
  // A throw ratio of 0.4 gives 2.5, so that the box's depth, throw ratio times scale, still
  // reaches the clearance.
  return std::max(2.0, throw_ratio > 0 ? 1 / throw_ratio : 1);
}

}  // namespace

Matrix4x4 LookAtMatrix(const Vector3D& direction, const Vector3D& up, double roll) {
  const double length = direction.Length();
  if (length < 1e-10) return {};
  const Vector3D z = direction.Divide(length);
  Vector3D x = Cross(up, z);
  // With up along the direction there is no sideways axis to take from it. The substitute is never
  // close to z, so the product is long enough to normalize.
  if (x.Length() < 1e-6) x = Cross(std::abs(z.x) < 0.9 ? Vector3D{1, 0, 0} : Vector3D{0, 1, 0}, z);
  x = x.Normalized();
  Vector3D y = Cross(z, x).Normalized();
  if (roll != 0) {
    const double s = std::sin(roll);
    const double c = std::cos(roll);
    const Vector3D level = x;
    x = level * c + y * s;
    y = y * c - level * s;
  }
  return Matrix4x4::FromFrame({}, x, y, z);
}

TiltedFrame TiltedConeFrame(const LensImage& image, double margin, double cap) {
  const double throw_ratio = PositiveOr1(image.throw_ratio);
  const Vector3D centre{image.shift_h / throw_ratio, image.shift_v / throw_ratio, 1};
  const Matrix4x4 look = LookAtMatrix(centre.Normalized(), {0, 1, 0}, 0);
  TiltedFrame frame{look.AxisX(), look.AxisY(), look.AxisZ()};

  for (const Vector3D& ray : CornerRays(image)) {
    const double depth = Dot(ray, frame.z);
    // A corner level with the apex or behind it has no usable tangent. The negated test drops NaN
    // too.
    if (!(depth > 1e-9)) continue;
    frame.max_u = std::max(frame.max_u, std::abs(Dot(ray, frame.x)) / depth);
    frame.max_v = std::max(frame.max_v, std::abs(Dot(ray, frame.y)) / depth);
  }
  if (frame.max_u <= 0 || frame.max_v <= 0) {
    frame.max_u = 1 / (2 * throw_ratio);
    frame.max_v = PositiveOr1(image.aspect) / (2 * throw_ratio);
  }
  frame.max_u = std::min(cap, margin * frame.max_u);
  frame.max_v = std::min(cap, margin * frame.max_v);
  return frame;
}

TiltedCone FitTiltedProjectionCone(const LensImage& image, double margin, double cap) {
  const TiltedFrame frame = TiltedConeFrame(image, margin, cap);
  const Vector3D axis = Mirrored(frame.z);
  // Flipping z makes a right-handed frame left-handed; negating the third axis makes it
  // right-handed again.
  return {axis, Mirrored(frame.x), Mirrored(frame.y), -axis, frame.max_u, frame.max_v};
}

double ProjectionGateScale(const LensImage& image, double clearance) {
  const Vector3D axis = TiltedConeFrame(image, kConeMargin, kConeTangentCap).z;
  double depth = 1e30;
  for (const Vector3D& ray : CornerRays(image)) depth = std::min(depth, Dot(ray, axis));
  // Brings the corner nearest along the axis to the clearance: depth 2 and clearance 0.02 give
  // 0.01. The floor caps the result at 20 clearances.
  return clearance / std::max(0.05, depth);
}

std::optional<Corners> CollarCorners(const LensImage& image, double clearance, double grow) {
  const TiltedFrame frame = TiltedConeFrame(image, kConeMargin, kConeTangentCap);
  for (const Vector3D& ray : CornerRays(image)) {
    // TiltedConeFrame merely skips such a corner, so its tangents wouldn't enclose the whole beam.
    if (!(Dot(ray, frame.z) > 1e-9)) return std::nullopt;
  }
  const auto corner = [&](double s, double t) {
    const Vector3D p = frame.x * (s * grow * frame.max_u) + frame.y * (t * grow * frame.max_v) + frame.z;
    return Mirrored(p * clearance);
  };
  return Corners{corner(-1, -1), corner(1, -1), corner(1, 1), corner(-1, 1)};
}

double FitUntiltedConeTangent(const LensImage& image, double margin, double cap) {
  double largest = 0;
  for (const Vector3D& ray : CornerRays(image)) {
    const double u = ray.x / ray.z;
    const double v = ray.y / ray.z;
    // The farthest corner decides. At throw ratio 1, aspect 0.75 and no shift it is (0.5, 0.375),
    // which gives 0.625, or 0.6375 with a margin of 1.02.
    largest = std::max(largest, std::sqrt(u * u + v * v));
  }
  return std::min(cap, margin * largest);
}

GoboWindow UntiltedGoboWindow(const LensImage& image) {
  const double throw_ratio = PositiveOr1(image.throw_ratio);
  const double aspect = PositiveOr1(image.aspect);
  const double tangent = FitUntiltedConeTangent(image, kConeMargin, kConeTangentCap);
  // u0 and v0 are the square's top left corner, measured from the picture's top left in picture
  // widths and heights. A tangent of 0.6375 at throw ratio 1, aspect 0.75 and no shift gives a
  // side of 1.275, u0 -0.1375 and v0 -0.35.
  return {tangent, 2 * tangent * throw_ratio, 0.5 - image.shift_h - tangent * throw_ratio,
          (image.shift_v + aspect / 2 - tangent * throw_ratio) / aspect};
}

double OpenBoxCacheScale(double throw_ratio, double value) {
  return value * BoxScale(throw_ratio);
}

GateBox GateBoxScale(double throw_ratio, double aspect, double offset_h, double offset_v, double clearance) {
  const double k = clearance * BoxScale(throw_ratio);
  return {k, k, aspect * k, throw_ratio * k, offset_h * k, offset_v * k};
}

double ShadowGateClearanceFor(double scene_reach) {
  constexpr double kLargest = 0.25;
  const double needed = 1.1 * std::max(0.01, scene_reach / 2000);
  // Steps of 15 percent give nearby reaches the same clearance. A reach of 100 needs 0.055 and
  // gets about 0.061, after eight steps.
  double clearance = 0.02;
  while (clearance < needed && clearance < kLargest) clearance *= 1.15;
  return std::min(kLargest, clearance);
}

}  // namespace halvo
