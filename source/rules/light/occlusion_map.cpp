#include "rules/light/occlusion_map.h"

#include <algorithm>
#include <cmath>
#include <optional>

namespace halvo {
namespace {

using Obstacle = OcclusionDepthMap::Obstacle;

constexpr double kNearPlane = -0.02;  // 2 cm in front of the lens

// Whether a measured depth lies clearly in front of another one.
// The value must be a measured one (below 1e9) and nearer than the limit by 2 % of it, and at least by 0.01.
constexpr bool BelowLimitWithMargin(double value, double limit) {
  return value < 1e9 && limit > 0 && value < limit - std::max(0.02 * limit, 0.01);
}

Obstacle::Normal Rounded(const Vector3D& v) {
  return {static_cast<float>(v.x), static_cast<float>(v.y), static_cast<float>(v.z)};
}

double Dot(const Obstacle::Normal& normal, const Vector3D& p) {
  return normal[0] * p.x + normal[1] * p.y + normal[2] * p.z;
}

// A linear function of the place on the map, in cells from its upper left corner.
struct Slope {
  double across = 0;
  double down = 0;
  double start = 0;

  double At(double column, double row) const { return across * column + down * row + start; }
  // How much it differs within a cell from the cell's middle. A little more, so that rounding loses no cell.
  double Reach() const { return (std::abs(across) + std::abs(down)) * 0.500001; }
};

struct MapPoint {
  double column = 0;
  double row = 0;
  double inverse_depth = 0;
};

// What of a triangle lies in front of the lens: it has at most four corners.
struct MapPolygon {
  std::array<MapPoint, 4> points;
  int count = 0;

  std::span<const MapPoint> Points() const { return {points.data(), static_cast<std::size_t>(count)}; }
};

struct CellRange {
  int first = 0;
  int last = -1;
};

// Limited while still doubles, which may exceed every integer.
CellRange CellsWithin(double low, double high, int size) {
  return {static_cast<int>(std::clamp(std::ceil(low), 0.0, static_cast<double>(size))),
          static_cast<int>(std::clamp(std::floor(high), -1.0, size - 1.0))};
}

class Rasterizer {
 public:
  Rasterizer(OcclusionDepthMap& map, const ProjectorFrustum& frustum)
      : map_(map),
        frustum_(frustum),
        cell_width_(std::max(frustum.width_slope, 1e-9) / map.size),
        cell_height_(std::max(frustum.height_slope, 1e-9) / map.size) {}

  void Draw(const LumaTriangle& triangle) {
    const std::array corners = {frustum_.world_to_beam.TransformPoint(triangle.a),
                                frustum_.world_to_beam.TransformPoint(triangle.b),
                                frustum_.world_to_beam.TransformPoint(triangle.c)};
    const MapPolygon polygon = ClippedToTheFront(corners);
    if (polygon.count == 0 || MissesTheMap(polygon)) return;

    const Vector3D normal = Cross(corners[1] - corners[0], corners[2] - corners[0]);
    const double distance = Dot(normal, corners[0]);
    const Vector3D plane = normal * (1 / distance);
    if (!std::isfinite(SquaredLength(plane))) return;  // seen from its edge, it hides nothing

    obstacle_.reset();
    DrawPolygon(polygon, InverseDepthOf(plane),
                {{Rounded(Cross(corners[0], corners[1])), Rounded(Cross(corners[1], corners[2])),
                  Rounded(Cross(corners[2], corners[0]))},
                 Rounded(plane)});
  }

 private:
  MapPoint Project(const Vector3D& q) const {
    const double depth = -q.z;
    return {(q.x / depth - frustum_.shift_x) / cell_width_ + map_.size / 2.0,
            (q.y / depth - frustum_.shift_y) / cell_height_ + map_.size / 2.0, 1 / depth};
  }

  MapPolygon ClippedToTheFront(const std::array<Vector3D, 3>& corners) const {
    MapPolygon polygon;
    const auto add = [&](const Vector3D& corner) {
      polygon.points[static_cast<std::size_t>(polygon.count++)] = Project(corner);
    };
    for (std::size_t i = 0; i < corners.size(); ++i) {
      const Vector3D& p = corners[i];
      const Vector3D& next = corners[(i + 1) % corners.size()];
      const bool in_front = p.z <= kNearPlane;
      if (in_front) add(p);
      if (in_front != (next.z <= kNearPlane)) {
        const double t = (kNearPlane - p.z) / (next.z - p.z);
        add({p.x + (next.x - p.x) * t, p.y + (next.y - p.y) * t, kNearPlane});
      }
    }
    return polygon;
  }

  bool MissesTheMap(const MapPolygon& polygon) const {
    const auto all = [&](auto outside) { return std::ranges::all_of(polygon.Points(), outside); };
    return all([](const MapPoint& p) { return p.column < 0; }) ||
           all([&](const MapPoint& p) { return p.column > map_.size; }) ||
           all([](const MapPoint& p) { return p.row < 0; }) ||
           all([&](const MapPoint& p) { return p.row > map_.size; });
  }

  // The reciprocal of a plane's depth changes linearly across its picture.
  Slope InverseDepthOf(const Vector3D& plane) const {
    const double middle = map_.size / 2.0;
    return {plane.x * cell_width_, plane.y * cell_height_,
            plane.x * (frustum_.shift_x - middle * cell_width_) +
                plane.y * (frustum_.shift_y - middle * cell_height_) - plane.z};
  }

  void DrawPolygon(const MapPolygon& polygon, const Slope& inverse_depth, const Obstacle& obstacle) {
    // Each side is a slope that is positive towards the inside.
    const std::span points = polygon.Points();
    double area = 0;
    for (std::size_t i = 1; i + 1 < points.size(); ++i)
      area += TwiceTheArea(points[0], points[i], points[i + 1]);
    if (!(area != 0)) return;
    const double turn = area > 0 ? 1 : -1;
    std::array<Slope, 4> sides;
    for (std::size_t i = 0; i < points.size(); ++i) {
      const MapPoint& a = points[i];
      const MapPoint& b = points[(i + 1) % points.size()];
      Slope& side = sides[i];
      side.across = (a.row - b.row) * turn;
      side.down = (b.column - a.column) * turn;
      side.start = -side.across * a.column - side.down * a.row;
    }

    const auto [low, high] = std::ranges::minmax(points, {}, &MapPoint::row);
    const auto [farthest, nearest] = std::ranges::minmax(points, {}, &MapPoint::inverse_depth);
    const CellRange rows = CellsWithin(std::floor(low.row), high.row, map_.size);
    const std::span used(sides.data(), points.size());
    const double reach = inverse_depth.Reach();
    for (int row = rows.first; row <= rows.last; ++row) {
      const CellRange touched = ColumnsInside(used, row + 0.5, 1);
      const CellRange filled = ColumnsInside(used, row + 0.5, -1);
      for (int column = touched.first; column <= touched.last; ++column) {
        const double middle = inverse_depth.At(column + 0.5, row + 0.5);
        Enter(map_.cells[static_cast<std::size_t>(row) * static_cast<std::size_t>(map_.size) +
                         static_cast<std::size_t>(column)],
              std::clamp(middle + reach, farthest.inverse_depth, nearest.inverse_depth),
              std::clamp(middle - reach, farthest.inverse_depth, nearest.inverse_depth),
              column >= filled.first && column <= filled.last, obstacle);
      }
    }
  }

  static double TwiceTheArea(const MapPoint& a, const MapPoint& b, const MapPoint& c) {
    return (b.column - a.column) * (c.row - a.row) - (b.row - a.row) * (c.column - a.column);
  }

  // Of the cells whose middle is at that height: those that reach to the inside of every side (1), or that
  // lie there as a whole (-1).
  CellRange ColumnsInside(std::span<const Slope> sides, double row, double reach) const {
    double low = 0;
    double high = map_.size;
    for (const Slope& side : sides) {
      const double rest = side.down * row + side.start + reach * side.Reach();
      if (side.across > 0) {
        low = std::max(low, -rest / side.across);
      } else if (side.across < 0) {
        high = std::min(high, -rest / side.across);
      } else if (rest < 0) {
        return {};
      }
    }
    return CellsWithin(low - 0.5, high - 0.5, map_.size);
  }

  void Enter(OcclusionDepthMap::Cell& cell, double most_inverse, double least_inverse, bool fills,
             const Obstacle& obstacle) {
    const auto nearest = static_cast<float>(1 / most_inverse);
    if (!(nearest < cell.closed)) return;
    if (fills) {
      const auto farthest = static_cast<float>(1 / least_inverse);
      if (farthest <= cell.nearest) cell = {};  // hides all that was there
      cell.closed = std::min(cell.closed, farthest);
    }
    if (!obstacle_) {
      obstacle_ = static_cast<std::uint32_t>(map_.obstacles.size());
      map_.obstacles.push_back(obstacle);
    }
    cell.nearest = std::min(cell.nearest, nearest);
    map_.entries.push_back({*obstacle_, cell.entry});
    cell.entry = static_cast<std::uint32_t>(map_.entries.size() - 1);
  }

  OcclusionDepthMap& map_;
  const ProjectorFrustum& frustum_;
  const double cell_width_;  // at a depth of 1
  const double cell_height_;
  std::optional<std::uint32_t> obstacle_;  // the number of the triangle that is being drawn, once it has one
};

// By the same rule as a ray that is cast: see OcclusionSegment.
bool Hides(const Obstacle& obstacle, const Vector3D& point) {
  const double way_by_hit = Dot(obstacle.plane, point);
  if (!(way_by_hit * (1 - kSegmentMargin) > 1) || way_by_hit * kSegmentMargin > 1) return false;
  const double a = Dot(obstacle.sides[0], point);
  const double b = Dot(obstacle.sides[1], point);
  const double c = Dot(obstacle.sides[2], point);
  return (a >= 0 && b >= 0 && c >= 0) || (a <= 0 && b <= 0 && c <= 0);
}

}  // namespace

void ResetOcclusionDepthMap(OcclusionDepthMap& map, int size) {
  map.size = std::max(size, 1);
  map.cells.assign(static_cast<std::size_t>(map.size) * static_cast<std::size_t>(map.size), {});
  map.entries.clear();
  map.obstacles.clear();
}

void RasterizeDepthTriangles(OcclusionDepthMap& map, const ProjectorFrustum& frustum,
                             std::span<const LumaTriangle> triangles) {
  if (!frustum.valid || map.size < 1) return;
  Rasterizer rasterizer(map, frustum);
  for (const LumaTriangle& triangle : triangles) rasterizer.Draw(triangle);
}

bool IsOccluded(const OcclusionDepthMap& map, const ProjectorFrustum& frustum, const Vector3D& point) {
  if (map.size < 1) return false;
  const double depth = -point.z;
  const auto cell_at = [&](double across, double shift, double slope) {
    const double place = ((across / depth - shift) / std::max(slope, 1e-9) + 0.5) * map.size;
    return static_cast<std::size_t>(std::clamp(place, 0.0, map.size - 1.0));
  };
  const std::size_t column = cell_at(point.x, frustum.shift_x, frustum.width_slope);
  const std::size_t row = cell_at(point.y, frustum.shift_y, frustum.height_slope);
  const OcclusionDepthMap::Cell& cell = map.cells[row * static_cast<std::size_t>(map.size) + column];

  // Most points are clearly before or behind whatever there is.
  if (depth * (1 - kSegmentMargin) <= cell.nearest) return false;
  if (BelowLimitWithMargin(cell.closed, depth)) return true;
  for (std::uint32_t i = cell.entry; i != OcclusionDepthMap::kNone; i = map.entries[i].next) {
    if (Hides(map.obstacles[map.entries[i].obstacle], point)) return true;
  }
  return false;
}

}  // namespace halvo
