#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "host/object.h"

namespace host {

struct RayHit {
  Vector point;
  double distance = 0;
  int32_t polygon = 0;
};

// Finds where rays meet a polygon object, in that object's space. Several threads may ask at once.
class RayCollider {
 public:
  // Prepares it for an object. The work is done once for all colliders of an object, and without `force` only
  // again when its data has changed. False when the object has no polygon.
  bool Init(const PolygonObject& object, bool force = false);

  // Of the polygons.
  BoundingBox Bounds() const;

  // The direction has length 1. One hit for each polygon, the nearest first.
  std::vector<RayHit> Intersect(const Vector& origin, const Vector& direction, double length = 1e20) const;
  std::optional<RayHit> Nearest(const Vector& origin, const Vector& direction, double length = 1e20) const;

 private:
  std::shared_ptr<const TriangleScene> scene_;
};

}  // namespace host
