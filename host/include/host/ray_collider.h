#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "host/math.h"

namespace host {

class PolygonObject;
class TriangleScene;

struct RayHit {
  Vector point;
  double distance = 0;
  int32_t polygon = 0;
};

// Finds where rays meet a polygon object, in that object's space. Several threads may ask at once.
class RayCollider {
 public:
  RayCollider();
  ~RayCollider();

  // Prepares it for an object. Without `force`, one that it already knows is only looked at again when it has
  // changed. False when the object has no polygon.
  bool Init(const PolygonObject& object, bool force = false);

  // The direction has length 1. One hit for each polygon, the nearest first.
  std::vector<RayHit> Intersect(const Vector& origin, const Vector& direction, double length = 1e20) const;
  std::optional<RayHit> Nearest(const Vector& origin, const Vector& direction, double length = 1e20) const;

 private:
  std::unique_ptr<TriangleScene> scene_;
  uint64_t object_ = 0;
  uint32_t changes_ = 0;
};

}  // namespace host
