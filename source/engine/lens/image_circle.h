// How far a lens can shift its picture: a polygon in image widths, with the lens axis at the origin.
// The picture is a rectangle around the shift; a shift is usable when all of it lies inside.
#pragma once

#include <span>
#include <vector>

#include "engine/geometry/point2.h"

namespace halvo {

struct ImageCircle {
  Polygon2 polygon;
  double width = 1;   // of the picture, in the polygon's unit
  double aspect = 1;  // height over width; without one the picture is square
};

bool ImageCircleIsUsable(const ImageCircle& circle);
double ImageHalfWidth(const ImageCircle& circle);
double ImageHalfHeight(const ImageCircle& circle);

// Without on_edge_counts a point on the left or lower side is inside, one on the right or upper side is not.
bool PointInPolygon(const Point2& p, std::span<const Point2> polygon, bool on_edge_counts = false);
bool RectInsidePolygon(const Point2& centre, const Point2& half, std::span<const Point2> polygon,
                       bool on_edge_counts = false);

// A counter-clockwise copy; empty when the polygon isn't convex.
Polygon2 ConvexPolygonCcw(std::span<const Point2> polygon);
bool IsConvexPolygon(const ImageCircle& circle);

// Keeps what lies to the left of the line from a to b. The scratch list saves allocations in a row of cuts.
void ClipByHalfPlane(Polygon2& polygon, const Point2& a, const Point2& b, Polygon2& scratch);

// The points whose displaced copies all lie in a convex, counter-clockwise polygon; there is at least one
// displacement. Empty when there is no such area.
Polygon2 CommonAreaWithin(std::span<const Point2> convex, std::span<const Point2> displacements);

// The point of a segment that is nearest to p.
Point2 ClosestOnSegment(const Point2& p, const Point2& a, const Point2& b);

// The shifts that every unit of a rig can take, when unit i shifts by its delta beside the common shift.
// Empty when there are none, and for a polygon that isn't convex.
Polygon2 CommonShiftRegion(const ImageCircle& circle, std::span<const Point2> deltas);

}  // namespace halvo
