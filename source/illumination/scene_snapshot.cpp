/*
 * Works out how much surface the projectors of a document light, and whether the budget of shadow
 * tests ran out on the way. Visible meshes become triangles in engine units, the beams are grouped
 * into one picture for each projector, and LitSurfaceArea measures the pictures on the triangles.
 */
#include "illumination/scene_snapshot.h"

#include <algorithm>

#include "engine/beam/scene_axes.h"
#include "illumination/scene_lux.h"
#include "projector/state/lit_cone.h"
#include "rules/light/coverage.h"
#include "rules/light/scene_beam.h"
#include "scene/convert.h"

namespace halvo {
namespace {

CoverageReceiver ReceiverOf(const host::PolygonObject& mesh) {
  CoverageReceiver receiver;
  const host::Matrix global = mesh.Global();
  for (const host::Vector& point : mesh.Points()) {
    receiver.points.push_back(PointToEngine(FromHost(global * point)));
  }
  for (const host::Polygon& polygon : mesh.Polygons()) {
    receiver.triangles.push_back({polygon.a, polygon.b, polygon.c});
    // A quad a, b, c, d is cut along a to c; the indices hold because the points were copied in
    // their order.
    if (!polygon.IsTriangle()) receiver.triangles.push_back({polygon.a, polygon.c, polygon.d});
  }
  return receiver;
}

}  // namespace

SceneSnapshot BuildSceneSnapshot(const host::Document& document) {
  const SceneBeams lit = CollectSceneBeams(document);
  if (lit.beams.empty()) return {};

  std::vector<CoverageReceiver> receivers;
  for (const VisibleSurface& surface : VisibleSurfacesOf(document)) {
    // Slide faces and equipment don't count as lit surface.
    const bool receives = !surface.slide_face && !EquipmentOf(*surface.mesh);
    if (receives && !surface.mesh->Polygons().empty()) receivers.push_back(ReceiverOf(*surface.mesh));
  }
  // A stack throws one picture, which ends where no machine reaches it.
  std::vector<BeamModel> pictures;
  std::vector<std::vector<std::size_t>> machines;
  for (std::size_t i = 0; i < lit.beams.size(); ++i) {
    // Relies on the machines of a projector standing next to each other in the lists: A, A, B
    // gives two pictures, with machines 0 and 1, and 2.
    if (i == 0 || lit.projectors[i] != lit.projectors[i - 1]) {
      const auto cone = GetLitProjectorCone(*lit.projectors[i]);
      pictures.push_back(cone ? BeamModelFromSceneUnits(*cone, {}) : lit.beams[i]);
      machines.emplace_back();
    }
    machines.back().push_back(i);
  }
  constexpr CoverageBudgets kBudgets{.samples = 6000, .samples_per_triangle = 400, .tests = 30000};
  const SceneSurfaces surfaces(document);
  const BeamBlocked shadowed = ShadowsOf(surfaces, lit);
  const auto reached_by_none = [&](std::size_t picture, const BeamModel&, const Vector3D& point) {
    // A point is dark when all machines of the picture are blocked, each tested from its own lens.
    // No group is empty, so this can't hold for want of machines.
    return std::ranges::all_of(machines[picture],
                               [&](std::size_t i) { return shadowed(i, lit.beams[i], point); });
  };
  const LitAreaResult lit_area = LitSurfaceArea(pictures, receivers, reached_by_none, kBudgets);
  return {lit_area.lit_area, lit_area.test_budget_reached};
}

}  // namespace halvo
