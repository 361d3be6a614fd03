// Flat polygons as the cases write them: lists of [x, y].
#pragma once

#include "engine/geometry/point2.h"
#include "parity/toolkit/operations.h"

namespace halvo::parity {

inline Polygon2 PolygonFromJson(const json& points) {
  Polygon2 polygon;
  for (const json& p : points) polygon.push_back({p.at(0).get<double>(), p.at(1).get<double>()});
  return polygon;
}

inline json PolygonToJson(const Polygon2& polygon) {
  json points = json::array();
  for (const Point2& p : polygon) points.push_back(json::array({p.x, p.y}));
  return points;
}

}  // namespace halvo::parity
