#include "illumination/scene_snapshot.h"

#include "engine/beam/scene_axes.h"
#include "illumination/scene_lux.h"
#include "rules/light/coverage.h"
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
    const bool receives = !surface.slide_face && !EquipmentOf(*surface.mesh);
    if (receives && !surface.mesh->Polygons().empty()) receivers.push_back(ReceiverOf(*surface.mesh));
  }
  constexpr CoverageBudgets kBudgets{.samples = 6000, .samples_per_triangle = 400, .tests = 30000};
  const SceneSurfaces surfaces(document);
  const LitAreaResult lit_area = LitSurfaceArea(lit.beams, receivers, ShadowsOf(surfaces, lit), kBudgets);
  return {lit_area.lit_area, lit_area.test_budget_reached};
}

}  // namespace halvo
