// Areas of flat polygons.
#pragma once

#include <vector>

#include "engine/geometry/point2.h"

namespace halvo {

double SignedArea(const Polygon2& polygon);

// What the polygons cover together, exactly, as long as each is convex. Their windings don't matter.
double UnionAreaOfConvexPolygons(const std::vector<Polygon2>& polygons);

}  // namespace halvo
