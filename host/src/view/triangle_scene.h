#pragma once

#include <optional>
#include <span>
#include <vector>

#include "host/object.h"

struct RTCSceneTy;

namespace host {

// Triangles that rays are cast at.
class TriangleScene {
 public:
  TriangleScene();
  ~TriangleScene();
  TriangleScene(const TriangleScene&) = delete;
  TriangleScene& operator=(const TriangleScene&) = delete;

  struct Triangle {
    Vector a, b, c;
    int32_t mesh;
    int32_t polygon;
    bool is_second_half;  // corners a, c and d of a quadrilateral
    Vector Normal() const { return Cross(b - a, c - a).Normalized(); }
  };
  struct Hit {
    double distance;
    const Triangle* triangle;
  };

  // The polygons of a mesh, carried by a matrix; `mesh` is the caller's number for it.
  void Add(std::span<const Vector> points, std::span<const Polygon> polygons, const Matrix& matrix,
           int32_t mesh);
  // After the last Add, before the first ray.
  void Finish();
  BoundingBox Bounds() const { return bounds_; }
  bool IsEmpty() const { return triangles_.empty(); }

  // The direction has length 1.
  std::optional<Hit> Nearest(const Vector& origin, const Vector& direction, double length) const;
  // In no order.
  std::vector<Hit> All(const Vector& origin, const Vector& direction, double length) const;

 private:
  Hit HitOf(const Vector& origin, const Vector& direction, unsigned triangle, double distance) const;

  std::vector<Triangle> triangles_;
  BoundingBox bounds_;
  RTCSceneTy* scene_ = nullptr;
};

}  // namespace host
