#pragma once

#include <mutex>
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
    bool IsSameAs(const Triangle& other) const {
      return mesh == other.mesh && polygon == other.polygon && is_second_half == other.is_second_half;
    }
    Vector Normal() const { return Cross(b - a, c - a).Normalized(); }
  };
  struct Hit {
    double distance;
    Triangle triangle;
  };
  // As the rays find it.
  struct Place {
    unsigned mesh, face;
    float distance;
  };

  // The polygons of a mesh, carried by a matrix; `mesh` is the caller's number for it.
  void Add(std::span<const Vector> points, std::span<const Polygon> polygons, const Matrix& matrix,
           int32_t mesh);
  BoundingBox Bounds() const;
  bool IsEmpty() const { return meshes_.empty(); }

  // The direction has length 1. What rays need is built only for the first of them, after the last Add: most
  // meshes of a scene never meet one.
  std::optional<Hit> Nearest(const Vector& origin, const Vector& direction, double length) const;
  // Whether anything lies on the way; the listed meshes, by the caller's numbers, don't count.
  bool IsCut(const Vector& origin, const Vector& direction, double length,
             const std::vector<bool>& without) const;
  // In no order.
  std::vector<Hit> All(const Vector& origin, const Vector& direction, double length) const;

 private:
  struct Face {
    uint32_t a, b, c;
    int32_t polygon;
    bool is_second_half;
  };
  struct Mesh {
    int32_t number;
    std::vector<Vector> points;
    std::vector<Face> faces;
  };
  RTCSceneTy* Rays() const;
  RTCSceneTy* BuildRays() const;
  Hit HitOf(const Vector& origin, const Vector& direction, const Place& place) const;

  std::vector<Mesh> meshes_;  // those with faces
  mutable std::once_flag built_;
  mutable RTCSceneTy* rays_ = nullptr;
};

}  // namespace host
