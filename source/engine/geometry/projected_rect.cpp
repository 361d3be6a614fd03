/*
 * Sizes and places the projected picture at a distance along the lens axis, as a rectangle, as
 * corners or as single points. Sizes grow in proportion to the distance, starting from the screen
 * width at throw ratio times width. Corners lie in the lens's own axes, with the light leaving
 * along -Z.
 */
#include "engine/geometry/projected_rect.h"

#include <algorithm>

namespace halvo {

ProjectedRect ProjectedRectAt(const ProjectionParams& p, double distance) {
  ProjectedRect rect{.distance = distance};
  const double screen_distance = p.throw_ratio * p.screen_width;
  // Without a positive screen distance there is nothing to scale by, so only the distance is
  // filled in.
  if (!(screen_distance > 0)) return rect;
  // With a throw ratio of 2 and a width of 3 the screen is at 6; at 12 the half width is 3, twice
  // that of the screen.
  rect.half_w = distance * (p.screen_width / 2) / screen_distance;
  rect.half_h = distance * (p.aspect * p.screen_width / 2) / screen_distance;
  if (distance > 0) {
    rect.cx = distance / screen_distance * (p.screen_width * p.shift_h);
    rect.cy = distance / screen_distance * (p.screen_width * p.shift_v);
  }
  return rect;
}

ProjectedRect ProjectedScreenAt(const ProjectionParams& p, double distance) {
  ProjectedRect rect = ProjectedRectAt(p, distance);
  // The size is the screen's own at any distance; only the shifted centre still moves with it.
  rect.half_w = p.screen_width / 2;
  rect.half_h = p.aspect * p.screen_width / 2;
  return rect;
}

Corners ProjectedCorners(const ProjectedRect& r) {
  const double z = -r.distance;
  // Top left, top right, bottom right, bottom left, with y up. ConeOfStackUnit keeps the same
  // order, so its two results can stand in for each other.
  return {{{r.cx - r.half_w, r.cy + r.half_h, z},
           {r.cx + r.half_w, r.cy + r.half_h, z},
           {r.cx + r.half_w, r.cy - r.half_h, z},
           {r.cx - r.half_w, r.cy - r.half_h, z}}};
}

Vector3D ImagePoint(const Vector3D& origin, const Vector3D& x, const Vector3D& y, const Vector3D& z,
                    const ProjectionParams& p, double distance, double u, double v) {
  const ProjectedRect r = ProjectedRectAt(p, distance);
  // The picture spans -0.5 to 0.5 in u and v. Here z points the way the light goes, unlike in the
  // corners.
  return origin + x * (r.cx + 2 * u * r.half_w) + y * (r.cy + 2 * v * r.half_h) + z * distance;
}

LensChange LensChangeFrames(const ProjectionParams& p, bool hold_distance, double tr_min, double tr_max,
                            double distance) {
  const auto rect = [&](double width, double at) {
    return ProjectedRect{width * p.shift_h, width * p.shift_v, width / 2, width * p.aspect / 2, at};
  };
  if (!hold_distance) {
    return {rect(p.screen_width, tr_min * p.screen_width), rect(p.screen_width, tr_max * p.screen_width)};
  }
  // At distance 10, ratios of 1 and 2 give widths of 10 and 5.
  return {rect(distance / std::max(0.001, tr_min), distance),
          rect(distance / std::max(0.001, tr_max), distance)};
}

StackUnitCone ConeOfStackUnit(const Vector3D& apex, const Corners& shared_corners, bool falls_short,
                              double shift_h, double shift_v, double throw_ratio, double aspect,
                              double plane_distance) {
  if (!falls_short) return {shared_corners};
  // The picture's width on the plane, measured from this unit's own apex: a plane at 10, an apex
  // at z = 1 and a ratio of 2 give 5.5.
  const double t = (plane_distance + apex.z) / std::max(1e-6, throw_ratio);
  const auto corner = [&](double u, double v) {
    return Vector3D{apex.x + t * u, apex.y + t * v, -plane_distance};
  };
  return {{corner(shift_h - 0.5, shift_v + aspect / 2), corner(shift_h + 0.5, shift_v + aspect / 2),
           corner(shift_h + 0.5, shift_v - aspect / 2), corner(shift_h - 0.5, shift_v - aspect / 2)}};
}

}  // namespace halvo
