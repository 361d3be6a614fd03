/*
 * Measures the area that beams light, first without and then with shadows. Each sized beam becomes
 * a pyramid of five planes; each triangle is clipped against every pyramid in that beam's space,
 * and the pieces are laid flat in the triangle's plane, where their union gives the lit area.
 * ShadowSampler then tests a grid of points on each lit triangle and scales its area by the share
 * that some beam reaches. The lit triangles must all be known before the sampling starts, because
 * the samples are shared out by area.
 */
#include "rules/light/coverage.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "engine/geometry/parallel.h"
#include "rules/light/polygon_area.h"

namespace halvo {
namespace {

struct BeamPyramid {
  std::size_t beam = 0;
  std::array<ClipPlane, 5> planes;
  Matrix4x4 world_to_beam;
};

// The planes pass through the apex and are given in the beam's space, so the slopes are multiplied
// by a negative z. With width 4, distance 8 and shift_x = -0.05, half_width is 0.25 and the beam
// spans x from -0.3 to 0.2 per unit of depth. The fifth plane keeps what lies at least 1e-6 in
// front of the apex. The beam must be sized, since its distance is a divisor.
BeamPyramid MakePyramid(const BeamModel& beam, std::size_t index) {
  const double width = beam.screen_width;
  const double distance = beam.screen_distance;
  // Lens shifts count to the picture's right and upwards. The beam's frame has its x axis to the picture's
  // left, so the horizontal one changes its sign, and its y axis upwards.
  double shift_x = 0;
  double shift_y = 0;
  if (beam.nominal_distance > 1e-6) {
    shift_x = -beam.lens_shift_h * width / (beam.matrix_width * beam.nominal_distance);
    shift_y = beam.lens_shift_v * beam.VerticalShiftBase() / (beam.matrix_width * beam.nominal_distance);
  }
  const double half_width = width / (2 * distance);
  const double half_height = beam.ImageHeight() / (2 * distance);
  return {index,
          {{{1, 0, half_width + shift_x, 0},
            {-1, 0, half_width - shift_x, 0},
            {0, 1, half_height + shift_y, 0},
            {0, -1, half_height - shift_y, 0},
            {0, 0, 1, 1e-6}}},
          beam.cone_world.Inverse()};
}

double SideOf(const ClipPlane& plane, const Vector3D& q) {
  return plane.a * q.x + plane.b * q.y + plane.c * q.z + plane.d;
}

// The part of a triangle that one beam lights, in the triangle's own plane.
struct LitPiece {
  Polygon2 outline;
  double sign = 1;  // of its area
  std::size_t beam = 0;

  // The point must lie on the inner side of every edge, or on it. The sign of the area turns the
  // test round for outlines that run clockwise, so either direction works. This relies on the
  // outline being convex, which clipping a triangle by planes ensures.
  bool Contains(const Point2& p) const {
    for (std::size_t i = 0; i < outline.size(); ++i) {
      const Point2& c = outline[i];
      const Point2& n = outline[(i + 1) % outline.size()];
      if (!(((p.y - c.y) * (n.x - c.x) - (p.x - c.x) * (n.y - c.y)) * sign >= 0)) return false;
    }
    return true;
  }
};

struct LitTriangle {
  Vector3D origin;
  Vector3D u;
  Vector3D v;
  std::vector<LitPiece> pieces;
  double area = 0;  // of all pieces together

  Vector3D WorldPoint(const Point2& p) const { return origin + u * p.x + v * p.y; }
};

std::optional<LitTriangle> LightTriangle(const std::array<Vector3D, 3>& corners,
                                         const std::vector<BeamPyramid>& pyramids,
                                         const std::vector<BeamModel>& beams) {
  const Vector3D side = corners[1] - corners[0];
  const Vector3D normal = Cross(side, corners[2] - corners[0]);
  // The cross product is twice the triangle's area. Triangles that are almost a line or a point
  // have no usable normal or side to build the axes from.
  if (normal.Length() < 1e-12 || side.Length() < 1e-12) return {};
  LitTriangle lit;
  lit.origin = corners[0];
  lit.u = side.Normalized();
  // u and v are perpendicular and of unit length, so areas measured in these coordinates are areas
  // in the world.
  lit.v = Cross(normal.Normalized(), lit.u);

  std::vector<Polygon2> outlines;
  for (const BeamPyramid& pyramid : pyramids) {
    std::array<Vector3D, 3> local;
    std::ranges::transform(corners, local.begin(),
                           [&](const Vector3D& p) { return pyramid.world_to_beam.TransformPoint(p); });
    // A cheap way out before clipping: when all three corners lie outside the same plane, no part
    // of the triangle can be inside. Triangles that miss the beam in other ways pass this test and
    // are clipped to nothing.
    const bool beyond_one_side = std::ranges::any_of(pyramid.planes, [&](const ClipPlane& plane) {
      return std::ranges::all_of(local, [&](const Vector3D& q) { return SideOf(plane, q) > 0; });
    });
    if (beyond_one_side) continue;

    LitPiece piece;
    piece.beam = pyramid.beam;
    for (const Vector3D& q : ClipPolygonToFrustum({local.begin(), local.end()}, pyramid.planes)) {
      // Clipping happened in the beam's space, so each corner goes back to the world before it is
      // measured along u and v.
      const Vector3D offset = beams[pyramid.beam].cone_world.TransformPoint(q) - lit.origin;
      piece.outline.push_back({Dot(lit.u, offset), Dot(lit.v, offset)});
    }
    const double area = SignedArea(piece.outline);
    if (!(std::abs(area) >= 1e-12)) continue;  // also when the mesh holds points that are no numbers
    piece.sign = area > 0 ? 1 : -1;
    outlines.push_back(piece.outline);
    lit.pieces.push_back(std::move(piece));
  }
  // The union counts ground shared by several beams once. The pieces stay separate all the same,
  // since each beam has its own shadows.
  lit.area = UnionAreaOfConvexPolygons(outlines);
  if (!(lit.area > 0)) return {};
  return lit;
}

std::vector<LitTriangle> LightReceiver(const CoverageReceiver& receiver,
                                       const std::vector<BeamPyramid>& pyramids,
                                       const std::vector<BeamModel>& beams) {
  constexpr std::size_t kTrianglesOfATask = 128;
  // Rounds up: 300 triangles make 3 tasks, the last of which covers 256 to 299.
  const std::size_t tasks = (receiver.triangles.size() + kTrianglesOfATask - 1) / kTrianglesOfATask;
  // Each task writes to its own list alone, so tasks need no lock between them, and joining the
  // lists in task order keeps the triangles in the order of the mesh.
  std::vector<std::vector<LitTriangle>> found(tasks);
  const auto light = [&](std::size_t task) {
    const std::size_t end = std::min((task + 1) * kTrianglesOfATask, receiver.triangles.size());
    for (std::size_t i = task * kTrianglesOfATask; i < end; ++i) {
      const auto& triangle = receiver.triangles[i];
      const bool valid = std::ranges::all_of(triangle, [&](std::int32_t index) {
        return index >= 0 && static_cast<std::size_t>(index) < receiver.points.size();
      });
      if (!valid) continue;
      const auto point = [&](int corner) { return receiver.points[triangle[corner]]; };
      if (auto lit = LightTriangle({point(0), point(1), point(2)}, pyramids, beams)) {
        found[task].push_back(std::move(*lit));
      }
    }
  };
  ForStretches(tasks, 1, [&](std::size_t begin, std::size_t end) {
    for (std::size_t task = begin; task < end; ++task) light(task);
  });

  std::vector<LitTriangle> all;
  for (auto& part : found) std::ranges::move(part, std::back_inserter(all));
  return all;
}

// Finds out by samples how much of a triangle's lit area the beams really reach.
class ShadowSampler {
 public:
  // Keeps references to both arguments, which must outlive the sampler.
  ShadowSampler(const std::vector<BeamModel>& beams, const BeamBlocked& blocked)
      : beams_(beams), blocked_(blocked) {}

  std::int64_t Tests() const { return tests_; }

  double UnshadowedArea(const LitTriangle& triangle, double wanted_samples) {
    Point2 low = triangle.pieces.front().outline.front();
    Point2 high = low;
    for (const LitPiece& piece : triangle.pieces) {
      for (const Point2& p : piece.outline) {
        low = {std::min(low.x, p.x), std::min(low.y, p.y)};
        high = {std::max(high.x, p.x), std::max(high.y, p.y)};
      }
    }
    const double width = high.x - low.x;
    const double height = high.y - low.y;
    // The grid spans the bounding box, part of which may be unlit, so it is made finer by the
    // ratio of box to lit area. For 50 wanted samples, a box of 2 and a lit area of 1, the edge is
    // the root of 100, so about 50 of the 10 x 10 points fall on lit ground.
    const double edge =
        std::ceil(std::sqrt(wanted_samples * std::max(width * height, 1e-12) / triangle.area));
    // The limits are applied before the conversion to int, so a huge edge can't overflow it. At
    // most 64 x 64 points are sampled.
    const int grid = edge >= 64 ? 64 : edge < 2 ? 1 : static_cast<int>(edge);

    int covered = 0;
    int lit = 0;
    for (int row = 0; row < grid; ++row) {
      for (int column = 0; column < grid; ++column) {
        const Point2 p{low.x + (column + 0.5) * width / grid, low.y + (row + 0.5) * height / grid};
        const Light light = LightAt(triangle, p);
        covered += light != Light::kOutside;
        lit += light == Light::kLit;
      }
    }
    // Points outside all pieces don't count. If 50 points are covered and 30 of them lit, 0.6 of
    // the area remains.
    if (covered > 0) return triangle.area * lit / covered;
    // A thin piece can slip between the grid points. One point then decides for the whole
    // triangle; the mean of the corners lies inside, as the piece is convex.
    return LightAt(triangle, CentreOf(triangle.pieces.front())) == Light::kLit ? triangle.area : 0;
  }

 private:
  enum class Light { kOutside, kShadowed, kLit };

  static Point2 CentreOf(const LitPiece& piece) {
    Point2 sum;
    for (const Point2& p : piece.outline) sum = {sum.x + p.x, sum.y + p.y};
    const auto count = static_cast<double>(piece.outline.size());
    return {sum.x / count, sum.y / count};
  }

  // One beam that gets through is enough, so the search stops there; a point is shadowed when
  // every beam covering it is blocked. The budget counts beams tried, not points, so a point under
  // three beams can cost three tests.
  Light LightAt(const LitTriangle& triangle, const Point2& p) {
    Light light = Light::kOutside;
    for (const LitPiece& piece : triangle.pieces) {
      if (!piece.Contains(p)) continue;
      ++tests_;
      if (!blocked_ || !blocked_(piece.beam, beams_[piece.beam], triangle.WorldPoint(p))) return Light::kLit;
      light = Light::kShadowed;
    }
    return light;
  }

  const std::vector<BeamModel>& beams_;
  const BeamBlocked& blocked_;
  std::int64_t tests_ = 0;
};

}  // namespace

// Cuts the polygon by one plane after another, each working on what the last one left. Corners
// keep their order, and an empty polygon passes through without a step.
std::vector<Vector3D> ClipPolygonToFrustum(std::vector<Vector3D> polygon,
                                           std::span<const ClipPlane, 5> planes) {
  std::vector<Vector3D> clipped;
  for (const ClipPlane& plane : planes) {
    clipped.clear();
    for (std::size_t i = 0; i < polygon.size(); ++i) {
      const Vector3D& p = polygon[i];
      const Vector3D& next = polygon[(i + 1) % polygon.size()];
      const double side = SideOf(plane, p);
      const double next_side = SideOf(plane, next);
      if (side <= 0) clipped.push_back(p);
      // The edge crosses the plane, so a new corner goes where the side value would be zero: from
      // 1 to -3 that is a quarter of the way. One value is positive and the other is not, so the
      // divisor can't be zero. A corner exactly on the plane may appear twice, which adds no area.
      if ((side <= 0) != (next_side <= 0)) clipped.push_back(p + (next - p) * (side / (side - next_side)));
    }
    polygon.swap(clipped);
  }
  if (polygon.size() <= 2) polygon.clear();
  return polygon;
}

LitAreaResult LitSurfaceArea(const std::vector<BeamModel>& beams,
                             const std::vector<CoverageReceiver>& receivers, const BeamBlocked& blocked,
                             const CoverageBudgets& budgets) {
  std::vector<BeamPyramid> pyramids;
  for (std::size_t i = 0; i < beams.size(); ++i) {
    // The pyramid keeps the beam's position in the full list, because skipped beams make the two
    // lists differ and `blocked` expects that position.
    if (beams[i].IsSized()) pyramids.push_back(MakePyramid(beams[i], i));
  }
  if (pyramids.empty()) return {};

  std::vector<LitTriangle> triangles;
  for (const CoverageReceiver& receiver : receivers) {
    std::ranges::move(LightReceiver(receiver, pyramids, beams), std::back_inserter(triangles));
  }
  double total = 0;
  for (const LitTriangle& triangle : triangles) total += triangle.area;
  if (!(total > 0)) return {};

  LitAreaResult result;
  ShadowSampler sampler(beams, blocked);
  for (const LitTriangle& triangle : triangles) {
    // Checked between triangles, so the count may end above the budget. From then on the remaining
    // triangles count with their full area.
    if (sampler.Tests() >= budgets.tests) {
      result.lit_area += triangle.area;
      result.test_budget_reached = true;
      continue;
    }
    const double share = triangle.area * budgets.samples / total;
    // A triangle with 2 of 100 square metres gets 100 of 5000 samples, unless the limit per
    // triangle is lower. At least one is asked for, so that small triangles are tested too.
    const double wanted = std::max(std::min<double>(share, budgets.samples_per_triangle), 1.0);
    result.lit_area += sampler.UnshadowedArea(triangle, wanted);
  }
  return result;
}

}  // namespace halvo
