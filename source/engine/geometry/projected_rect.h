// The picture that a projector throws, as a rectangle in a plane across its lens axis.
// Local frame: the beam runs along -Z, +X is right and +Y is up. Shifts are in image widths, both of them.
#pragma once

#include <array>

#include "engine/geometry/vector3d.h"

namespace halvo {

struct ProjectionParams {
  double throw_ratio = 0;
  double aspect = 0;
  double screen_width = 0;
  double shift_h = 0;
  double shift_v = 0;
};

struct ProjectedRect {
  double cx = 0;
  double cy = 0;
  double half_w = 0;
  double half_h = 0;
  double distance = 0;
};

using Corners = std::array<Vector3D, 4>;

// As wide as the beam is at the distance.
ProjectedRect ProjectedRectAt(const ProjectionParams& p, double distance);
// As wide as the screen, wherever it stands.
ProjectedRect ProjectedScreenAt(const ProjectionParams& p, double distance);

// Top left, top right, bottom right, bottom left.
Corners ProjectedCorners(const ProjectedRect& rect);

// u and v run from -0.5 to 0.5 across the picture. Here the beam runs along the z axis that is given.
Vector3D ImagePoint(const Vector3D& origin, const Vector3D& x, const Vector3D& y, const Vector3D& z,
                    const ProjectionParams& p, double distance, double u, double v);

struct LensChange {
  ProjectedRect before;  // at tr_min
  ProjectedRect after;   // at tr_max
};
// Either the distance is held, or the size of the picture.
LensChange LensChangeFrames(const ProjectionParams& p, bool hold_distance, double tr_min, double tr_max,
                            double distance);

struct StackUnitCone {
  Corners corners;
  bool reaches = true;
};
// A unit whose lens shift falls short misses the shared corners: its own are where its beam meets the plane.
StackUnitCone ConeOfStackUnit(const Vector3D& apex, const Corners& shared_corners, bool falls_short,
                              double shift_h, double shift_v, double throw_ratio, double aspect,
                              double plane_distance);

}  // namespace halvo
