// The cones, gates and masks that hold a projector's beam. Local frame: the beam runs along -Z.
// A throw ratio or an aspect that isn't positive counts as 1.
#pragma once

#include <array>
#include <optional>

#include "engine/geometry/matrix4x4.h"
#include "engine/geometry/projected_rect.h"

namespace halvo {

constexpr double kConeMargin = 1.02;
constexpr double kConeTangentCap = 11.43;  // of 85 degrees

constexpr double PositiveOr1(double value) {
  return value > 0 ? value : 1;
}

// The frame that looks along a direction: Z is the direction, Y as near to up as it can be.
Matrix4x4 LookAtMatrix(const Vector3D& direction, const Vector3D& up, double roll);

// What a lens makes of its picture.
struct LensImage {
  double throw_ratio = 1;
  double aspect = 1;
  double shift_h = 0;
  double shift_v = 0;
};

// A frame around the picture's centre ray, in which the beam runs along +Z, with the tangents that hold it.
struct TiltedFrame {
  Vector3D x;
  Vector3D y;
  Vector3D z;
  double max_u = 0;
  double max_v = 0;
};
TiltedFrame TiltedConeFrame(const LensImage& image, double margin, double cap);

struct TiltedCone {
  Vector3D axis;
  Vector3D tilt_x;
  Vector3D tilt_y;
  Vector3D tilt_z;  // against the axis
  double max_u = 0;
  double max_v = 0;
};
TiltedCone FitTiltedProjectionCone(const LensImage& image, double margin, double cap);

// The size at which a gate stands clear of the lens.
double ProjectionGateScale(const LensImage& image, double clearance);

// The opening around the beam at the clearance; nothing when the beam is too wide for one.
std::optional<Corners> CollarCorners(const LensImage& image, double clearance, double grow);

// Of the cone around the lens axis, not the picture, that holds the beam.
double FitUntiltedConeTangent(const LensImage& image, double margin, double cap);

// Where the picture lies in the square gobo of that cone.
struct GoboWindow {
  double cone_tangent = 0;
  double side = 0;  // image widths
  double u0 = 0;
  double v0 = 0;
};
GoboWindow UntiltedGoboWindow(const LensImage& image);

double OpenBoxCacheScale(double throw_ratio, double value);

struct GateBox {
  double scale = 0;
  double width = 0;
  double height = 0;
  double depth = 0;
  double offset_h = 0;
  double offset_v = 0;

  friend bool operator==(const GateBox&, const GateBox&) = default;
};
GateBox GateBoxScale(double throw_ratio, double aspect, double offset_h, double offset_v, double clearance);

// In metres. Grows with the scene in steps, since the shadows of a large scene are coarser.
double ShadowGateClearanceFor(double scene_reach);

}  // namespace halvo
