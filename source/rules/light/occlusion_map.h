// What stands in the light of one beam. The picture is divided into cells, and each knows the few triangles
// that a ray through it may meet, so a point learns exactly whether one of them hides it from the lens.
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "rules/light/projector_frustum.h"

namespace halvo {

struct LumaTriangle {
  Vector3D a;
  Vector3D b;
  Vector3D c;
};

// Depths are metres along the beam. Single precision halves the map, and errs by far less than a ray leaves
// out at its ends.
struct OcclusionDepthMap {
  static constexpr float kEmpty = 1.0e9F;
  static constexpr std::uint32_t kNone = 0xffffffff;

  struct Cell {
    float nearest = kEmpty;       // nothing stands before this depth
    float closed = kEmpty;        // no light comes further than this
    std::uint32_t entry = kNone;  // the first of those that may stand in between
  };
  struct Entry {
    std::uint32_t obstacle = 0;
    std::uint32_t next = kNone;
  };
  // A triangle as the lens sees it, which is at the origin.
  struct Obstacle {
    using Normal = std::array<float, 3>;
    std::array<Normal, 3> sides;  // of the planes through the lens and two of the corners
    Normal plane;                 // its product with every point of the triangle is 1
  };

  int size = 0;
  std::vector<Cell> cells;  // row by row
  std::vector<Entry> entries;
  std::vector<Obstacle> obstacles;
};

// Empties the map. It has at least one cell.
void ResetOcclusionDepthMap(OcclusionDepthMap& map, int size);

// May be called any number of times for one map, from one thread at a time. What comes nearer to the lens
// than 2 cm is left out.
void RasterizeDepthTriangles(OcclusionDepthMap& map, const ProjectorFrustum& frustum,
                             std::span<const LumaTriangle> triangles);

// Whether anything hides a point of the picture from the lens. The point is in the beam's own space.
bool IsOccluded(const OcclusionDepthMap& map, const ProjectorFrustum& frustum, const Vector3D& point);

}  // namespace halvo
