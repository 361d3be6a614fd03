/*
 * Tests points and pictures against the polygon of a lens's shift range, and finds the shifts that
 * several displaced units can share. The tests count border crossings and so also work for a
 * polygon with notches. The shared region needs a convex, counter-clockwise polygon, because it is
 * cut out one side at a time: ConvexPolygonCcw supplies that form, CommonAreaWithin moves the
 * sides, and ClipByHalfPlane makes each cut.
 */
#include "engine/lens/image_circle.h"

#include <algorithm>
#include <cmath>

namespace halvo {
namespace {

// Calls with the x of every place at which the polygon's border crosses a height. A point is inside when an
// odd number of them lies to its right.
template <class Visit>
void VisitCrossings(std::span<const Point2> polygon, double y, Visit visit) {
  const std::size_t n = polygon.size();
  for (std::size_t i = 0; i < n; ++i) {
    const Point2& a = polygon[i];
    const Point2& b = polygon[i + 1 < n ? i + 1 : 0];
    // A corner exactly at this height counts as below it for both of its sides, so a border
    // passing through is counted once. Level sides never pass the test, which keeps the divisor
    // from being zero.
    if ((a.y <= y) != (b.y <= y)) visit((y - a.y) * (b.x - a.x) / (b.y - a.y) + a.x);
  }
}

bool OnEdge(const Point2& p, std::span<const Point2> polygon) {
  constexpr double kSquaredTolerance = 1e-18;
  // Starting from the last corner includes the closing side. The polygon must not be empty; both
  // callers have turned away fewer than three corners by then.
  const Point2* a = &polygon.back();
  for (const Point2& b : polygon) {
    if (SquaredLength(p - ClosestOnSegment(p, *a, b)) <= kSquaredTolerance) return true;
    a = &b;
  }
  return false;
}

// Both ends of a level side, in one walk around the polygon.
bool SideEndsInside(double left, double right, double y, std::span<const Point2> polygon,
                    bool on_edge_counts) {
  bool left_inside = false;
  bool right_inside = false;
  VisitCrossings(polygon, y, [&](double x) {
    left_inside ^= x > left;
    right_inside ^= x > right;
  });
  if (on_edge_counts) {
    left_inside = left_inside || OnEdge({left, y}, polygon);
    // Once the left end has failed, the right one can't change the result, and its walk along the
    // edges is saved.
    right_inside = right_inside || (left_inside && OnEdge({right, y}, polygon));
  }
  return left_inside && right_inside;
}

// Liang-Barsky: whether a stretch of the edge runs inside the rectangle.
bool EdgeEnters(const Point2& a, const Point2& b, const Point2& low, const Point2& high) {
  // An edge wholly on or beyond one side can't enter. This also removes the parallel edges
  // outside, which the clipping below would ignore.
  if ((a.x <= low.x && b.x <= low.x) || (a.x >= high.x && b.x >= high.x) || (a.y <= low.y && b.y <= low.y) ||
      (a.y >= high.y && b.y >= high.y)) {
    return false;
  }
  double enter = 0;
  double leave = 1;
  // Narrows the part of the edge, from 0 to 1, that lies within one side. For a rectangle from 0
  // to 1, an edge from (-1, 0.5) to (3, 0.5) enters at 0.25 and leaves at 0.5.
  const auto clip = [&](double direction, double room) {
    if (direction < 0) enter = std::max(enter, room / direction);
    if (direction > 0) leave = std::min(leave, room / direction);
  };
  clip(a.x - b.x, a.x - low.x);
  clip(b.x - a.x, high.x - a.x);
  clip(a.y - b.y, a.y - low.y);
  clip(b.y - a.y, high.y - a.y);
  return leave - enter > 1e-12;
}

}  // namespace

bool ImageCircleIsUsable(const ImageCircle& circle) {
  return circle.polygon.size() >= 3 && circle.width > 1e-6;
}

double ImageHalfWidth(const ImageCircle& circle) {
  return circle.width * 0.5;
}

double ImageHalfHeight(const ImageCircle& circle) {
  return (circle.aspect > 1e-6 ? circle.width * circle.aspect : circle.width) * 0.5;
}

Point2 ClosestOnSegment(const Point2& p, const Point2& a, const Point2& b) {
  const Point2 along = b - a;
  const double squared = SquaredLength(along);
  // A segment without length counts as its first point, which avoids a division by zero.
  const double t = squared <= 1e-24 ? 0 : std::clamp(Dot(p - a, along) / squared, 0.0, 1.0);
  return a + along * t;
}

bool PointInPolygon(const Point2& p, std::span<const Point2> polygon, bool on_edge_counts) {
  if (polygon.size() < 3) return false;
  bool inside = false;
  VisitCrossings(polygon, p.y, [&](double x) { inside ^= x > p.x; });
  return inside || (on_edge_counts && OnEdge(p, polygon));
}

// Four corners inside aren't enough when the polygon has notches, so no edge may run through the
// interior either. The two level sides supply the four corners.
bool RectInsidePolygon(const Point2& centre, const Point2& half, std::span<const Point2> polygon,
                       bool on_edge_counts) {
  const Point2 low = centre - half;
  const Point2 high = centre + half;
  if (polygon.size() < 3 || !SideEndsInside(low.x, high.x, low.y, polygon, on_edge_counts) ||
      !SideEndsInside(low.x, high.x, high.y, polygon, on_edge_counts)) {
    return false;
  }

  // A notch may still reach in between the corners. Edges that only touch the rectangle do no harm.
  constexpr double kInset = 1e-9;
  const Point2 inner_low{low.x + kInset, low.y + kInset};
  const Point2 inner_high{high.x - kInset, high.y - kInset};
  // Too thin to have an interior after the inset, so the corners alone decide.
  if (inner_high.x <= inner_low.x || inner_high.y <= inner_low.y) return true;
  const Point2* a = &polygon.back();
  for (const Point2& b : polygon) {
    if (EdgeEnters(*a, b, inner_low, inner_high)) return false;
    a = &b;
  }
  return true;
}

Polygon2 ConvexPolygonCcw(std::span<const Point2> polygon) {
  const std::size_t n = polygon.size();
  if (n < 3) return {};
  double doubled_area = 0;
  // Twice the signed area: positive when the corners run counter-clockwise.
  for (std::size_t i = 0; i < n; ++i) doubled_area += Cross(polygon[i], polygon[(i + 1) % n]);
  if (std::abs(doubled_area) < 1e-12) return {};

  Polygon2 ccw(polygon.begin(), polygon.end());
  if (doubled_area < 0) std::reverse(ccw.begin(), ccw.end());
  for (std::size_t i = 0; i < n; ++i) {
    const Point2& before = ccw[(i + n - 1) % n];
    const Point2& after = ccw[(i + 1) % n];
    // A right turn means a dent. The tolerance lets corners on a straight side pass.
    if (Cross(ccw[i] - before, after - ccw[i]) < -1e-9) return {};
  }
  return ccw;
}

bool IsConvexPolygon(const ImageCircle& circle) {
  return !ConvexPolygonCcw(circle.polygon).empty();
}

void ClipByHalfPlane(Polygon2& polygon, const Point2& a, const Point2& b, Polygon2& scratch) {
  scratch.clear();
  const std::size_t n = polygon.size();
  const auto side = [&](const Point2& p) { return Cross(b - a, p - a); };
  double next_side = n > 0 ? side(polygon[0]) : 0;
  for (std::size_t i = 0; i < n; ++i) {
    const Point2& p = polygon[i];
    const Point2& next = polygon[(i + 1) % n];
    const double here = next_side;
    next_side = side(next);
    if (here >= 0) scratch.push_back(p);
    // Both tests are strict, so a corner on the line is kept once, without a second point for the
    // crossing. With sides 3 and -1 the new point lies at 0.75 of the way.
    if ((here > 0 && next_side < 0) || (here < 0 && next_side > 0)) {
      scratch.push_back(p + (next - p) * (here / (here - next_side)));
    }
  }
  polygon.swap(scratch);
}

Polygon2 CommonAreaWithin(std::span<const Point2> convex, std::span<const Point2> displacements) {
  Polygon2 area(convex.begin(), convex.end());
  // A displaced copy of p is inside exactly when p is inside the polygon moved back by that
  // displacement. The area is what all those moved polygons share: for a square from -1 to 1 and
  // displacements of 0 and 0.5 along x, it runs from -1 to 0.5.
  for (Point2& p : area) p = p - displacements.front();

  Polygon2 scratch;
  for (const Point2& displacement : displacements.subspan(1)) {
    for (std::size_t i = 0; i < convex.size() && !area.empty(); ++i) {
      const Point2& next = convex[(i + 1) % convex.size()];
      ClipByHalfPlane(area, convex[i] - displacement, next - displacement, scratch);
    }
  }
  // One or two corners left over enclose no area.
  if (area.size() < 3) area.clear();
  return area;
}

Polygon2 CommonShiftRegion(const ImageCircle& circle, std::span<const Point2> deltas) {
  if (!ImageCircleIsUsable(circle)) return {};
  const Polygon2 convex = ConvexPolygonCcw(circle.polygon);
  if (convex.empty() || deltas.empty()) return convex;
  return CommonAreaWithin(convex, deltas);
}

}  // namespace halvo
