#include "rules/light/luma_beams.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "engine/beam/depth_margin.h"

namespace halvo {
namespace {

constexpr double kNearPlane = -0.02;  // 2 cm in front of the apex
constexpr double kMapMargin = 1.25;   // the map's edge in edges of the image

// A corner on the map: cells from its upper left corner, and the reciprocal of the depth, which is what
// changes linearly across the picture of a plane.
struct MapPoint {
  double column = 0;
  double row = 0;
  double inverse_depth = 0;
};

// A triangle cut by one plane has at most four corners.
struct MapPolygon {
  std::array<MapPoint, 4> points;
  int count = 0;
};

class MapProjection {
 public:
  MapProjection(const ProjectorFrustum& frustum, int size)
      : frustum_(frustum),
        size_(size),
        edge_x_(std::max(frustum.width_slope, 1e-9) * kMapMargin),
        edge_y_(std::max(frustum.height_slope, 1e-9) * kMapMargin) {}

  MapPolygon ClippedToTheFront(const LumaTriangle& triangle) const {
    const std::array corners = {frustum_.world_to_beam.TransformPoint(triangle.a),
                                frustum_.world_to_beam.TransformPoint(triangle.b),
                                frustum_.world_to_beam.TransformPoint(triangle.c)};
    MapPolygon polygon;
    for (int i = 0; i < 3; ++i) {
      const Vector3D& p = corners[i];
      const Vector3D& next = corners[(i + 1) % 3];
      const bool in_front = p.z <= kNearPlane;
      if (in_front) polygon.points[polygon.count++] = Project(p);
      if (in_front != (next.z <= kNearPlane)) {
        const double t = (kNearPlane - p.z) / (next.z - p.z);
        polygon.points[polygon.count++] =
            Project({p.x + (next.x - p.x) * t, p.y + (next.y - p.y) * t, kNearPlane});
      }
    }
    return polygon;
  }

 private:
  MapPoint Project(const Vector3D& q) const {
    const double depth = -q.z;
    return {((q.x + frustum_.shift_x * q.z) / (depth * edge_x_) + 0.5) * size_,
            ((q.y + frustum_.shift_y * q.z) / (depth * edge_y_) + 0.5) * size_, 1 / depth};
  }

  const ProjectorFrustum& frustum_;
  double size_;
  double edge_x_;
  double edge_y_;
};

bool MissesTheMap(const MapPolygon& polygon, int size) {
  const std::span points(polygon.points.data(), polygon.count);
  const auto all = [&](auto outside) { return std::ranges::all_of(points, outside); };
  return all([](const MapPoint& p) { return p.column < 0; }) ||
         all([&](const MapPoint& p) { return p.column > size; }) ||
         all([](const MapPoint& p) { return p.row < 0; }) ||
         all([&](const MapPoint& p) { return p.row > size; });
}

// Twice the signed area of a, b and (column, row).
double Edge(const MapPoint& a, const MapPoint& b, double column, double row) {
  return (b.column - a.column) * (row - a.row) - (b.row - a.row) * (column - a.column);
}

struct CellRange {
  int first = 0;
  int last = 0;
};

// Limited while still a double, which may exceed every integer.
CellRange CellsBetween(double a, double b, double c, int size) {
  return {static_cast<int>(std::clamp(std::floor(std::min({a, b, c})), 0.0, static_cast<double>(size))),
          static_cast<int>(std::clamp(std::ceil(std::max({a, b, c})), -1.0, size - 1.0))};
}

void DrawTriangle(OcclusionDepthMap& map, const MapPoint& a, MapPoint b, MapPoint c) {
  double area = Edge(a, b, c.column, c.row);
  if (!(std::abs(area) > 1e-12)) return;
  if (area < 0) {
    std::swap(b, c);
    area = -area;
  }
  const CellRange columns = CellsBetween(a.column, b.column, c.column, map.size);
  const CellRange rows = CellsBetween(a.row, b.row, c.row, map.size);
  for (int row = rows.first; row <= rows.last; ++row) {
    float* const cells = map.depths.data() + static_cast<std::size_t>(row) * map.size;
    const double y = row + 0.5;
    for (int column = columns.first; column <= columns.last; ++column) {
      const double x = column + 0.5;
      const double edge_a = Edge(b, c, x, y);
      const double edge_b = Edge(c, a, x, y);
      const double edge_c = Edge(a, b, x, y);
      if (!(edge_a >= 0 && edge_b >= 0 && edge_c >= 0)) continue;
      const double inverse_depth =
          edge_a / area * a.inverse_depth + edge_b / area * b.inverse_depth + edge_c / area * c.inverse_depth;
      if (!(inverse_depth > 0)) continue;
      const float depth = static_cast<float>(1 / inverse_depth);
      if (cells[column] > depth) cells[column] = depth;
    }
  }
}

// Whether something stands between the beam and a point that lies at (x, y) off the image's centre.
bool InShadow(const OcclusionDepthMap& map, const ProjectorFrustum& frustum, double x, double y,
              double depth) {
  const double edge_x = std::max(frustum.width_slope, 1e-9) * kMapMargin;
  const double edge_y = std::max(frustum.height_slope, 1e-9) * kMapMargin;
  const double column = (x / (depth * edge_x) + 0.5) * map.size;
  const double row = (y / (depth * edge_y) + 0.5) * map.size;
  if (!(column >= 0 && column < map.size && row >= 0 && row < map.size)) return false;
  const std::size_t cell = static_cast<std::size_t>(row) * map.size + static_cast<std::size_t>(column);
  return BelowLimitWithMargin(map.depths[cell], depth);
}

double LuxFromFrustum(const ProjectorFrustum& frustum, const OcclusionDepthMap* map, const Vector3D& point) {
  if (!frustum.valid) return 0;
  const Vector3D q = frustum.world_to_beam.TransformPoint(point);
  if (!(q.z < -1e-6)) return 0;
  const double depth = -q.z;
  const double x = q.x + frustum.shift_x * q.z;
  if (std::abs(x) > frustum.width_slope * depth / 2) return 0;
  const double y = q.y + frustum.shift_y * q.z;
  if (std::abs(y) > frustum.height_slope * depth / 2) return 0;

  const double width = frustum.aperture_width + depth * frustum.width_growth;
  const double height = frustum.aperture_height + depth * frustum.height_growth;
  if (!(width > 0 && height > 0 && frustum.lumens > 0)) return 0;
  if (map && map->size > 0 && InShadow(*map, frustum, x, y, depth)) return 0;
  return frustum.lumens / (width * height);
}

double LuxFromBeam(const LumaBeamSet& beams, std::size_t i, const Vector3D& point) {
  return LuxFromFrustum(beams.frustums[i], i < beams.depth_maps.size() ? beams.depth_maps[i] : nullptr,
                        point);
}

}  // namespace

void ResetOcclusionDepthMap(OcclusionDepthMap& map, int size) {
  map.size = std::max(size, 1);
  map.depths.assign(static_cast<std::size_t>(map.size) * map.size, OcclusionDepthMap::kEmpty);
}

void RasterizeDepthTriangles(OcclusionDepthMap& map, const ProjectorFrustum& frustum,
                             std::span<const LumaTriangle> triangles) {
  if (!frustum.valid || map.size < 1) return;
  const MapProjection projection(frustum, map.size);
  for (const LumaTriangle& triangle : triangles) {
    const MapPolygon polygon = projection.ClippedToTheFront(triangle);
    if (polygon.count == 0 || MissesTheMap(polygon, map.size)) continue;
    for (int j = 1; j + 1 < polygon.count; ++j) {
      DrawTriangle(map, polygon.points[0], polygon.points[j], polygon.points[j + 1]);
    }
  }
}

double LuxFromFrustums(const LumaBeamSet& beams, const Vector3D& point) {
  double lux = 0;
  for (std::size_t i = 0; i < beams.frustums.size(); ++i) lux += LuxFromBeam(beams, i, point);
  return lux;
}

double LuxFromFrustums(const LumaBeamSet& beams, const Vector3D& point, std::span<const int> indices) {
  double lux = 0;
  for (const int i : indices) {
    if (i >= 0 && static_cast<std::size_t>(i) < beams.frustums.size()) lux += LuxFromBeam(beams, i, point);
  }
  return lux;
}

}  // namespace halvo
