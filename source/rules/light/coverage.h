// How much of the scene's surfaces a set of beams lights at all. Engine space: metres, Z up.
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "rules/light/beam_model.h"

namespace halvo {

struct CoverageReceiver {
  std::vector<Vector3D> points;
  std::vector<std::array<std::int32_t, 3>> triangles;  // those with an index out of range don't count
};

// Inside is where a x + b y + c z + d <= 0.
struct ClipPlane {
  double a = 0;
  double b = 0;
  double c = 0;
  double d = 0;
};

// What of a convex polygon lies inside of all planes, possibly nothing.
std::vector<Vector3D> ClipPolygonToFrustum(std::vector<Vector3D> polygon,
                                           std::span<const ClipPlane, 5> planes);

struct CoverageBudgets {
  std::int32_t samples = 0;
  std::int32_t samples_per_triangle = 0;
  std::int32_t tests = 0;  // of occlusion; a triangle that was begun is finished
};

struct LitAreaResult {
  double lit_area = 0;               // square metres
  bool test_budget_reached = false;  // some triangles counted as lit without a test of their shadows
};

// Surfaces that several beams light count once. `blocked` is called on the calling thread.
LitAreaResult LitSurfaceArea(const std::vector<BeamModel>& beams,
                             const std::vector<CoverageReceiver>& receivers, const BeamBlocked& blocked,
                             const CoverageBudgets& budgets);

}  // namespace halvo
