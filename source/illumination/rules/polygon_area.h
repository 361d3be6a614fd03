// Areas of flat polygons.
#pragma once

#include <vector>

namespace halvo {

struct Point2D {
  double x = 0;
  double y = 0;
};
using Polygon2D = std::vector<Point2D>;  // without a repeated closing point

double SignedArea(const Polygon2D& polygon);

// What the polygons cover together, exactly, as long as each is convex. Their windings don't matter.
double UnionAreaOfConvexPolygons(const std::vector<Polygon2D>& polygons);

}  // namespace halvo
