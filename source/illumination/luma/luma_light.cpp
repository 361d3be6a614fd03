/*
 * Gathers what the luma map is computed from: the beams, the triangles that obstruct them and the
 * polygons that may be lit. RefreshLumaReceivers walks the visible surfaces, rebuilds triangles
 * only where a surface's hash has changed, and returns records that LumaPolygonsOf turns into
 * polygons. What is remembered between calls lives in the caller's LumaScene. Obstacles pass
 * through PointToEngine, whereas the lit polygons do not, so the two sets of points must not be
 * mixed.
 */
#include "illumination/luma/luma_light.h"

#include <algorithm>
#include <array>

#include "engine/beam/scene_axes.h"
#include "illumination/scene_lux.h"
#include "illumination/scene_surfaces.h"
#include "scene/convert.h"
#include "scene/scene_objects.h"

namespace halvo {
namespace {

// Compared at every drawing: some sixteen points have to stand for all.
std::uint64_t ChangeHash(const VisibleSurface& surface, const host::Matrix& global, std::uint64_t owner) {
  const host::PolygonObject& mesh = *surface.mesh;
  WordHash hash;
  hash.Add(mesh.ChangeCount(host::change::kMatrix | host::change::kData | host::change::kCache));
  hash.Add(mesh.Polygons().size());
  hash.Add(mesh.Points().size());
  hash.Add(owner);
  // Adding 1 tells a slide without faces, 1, from no slide at all, 0.
  hash.Add(surface.slide_face ? surface.slide_face->Count() + 1 : 0);
  const auto add = [&](const host::Vector& v) {
    for (const double coordinate : {v.x, v.y, v.z}) hash.AddReal(coordinate);
  };
  for (const host::Vector& column : {global.off, global.v1, global.v2, global.v3}) add(column);
  // A mesh of 100 points has a step of 6 and gives 17 points. With fewer than 16 points the
  // division yields 0, which would keep the loop from advancing.
  const std::size_t step = std::max<std::size_t>(mesh.Points().size() / 16, 1);
  for (std::size_t i = 0; i < mesh.Points().size(); i += step) add(mesh.Points()[i]);
  return hash.Value();
}

// Has to hold before the corners are used as indices. One bad index rules out the whole polygon.
bool HasItsPoints(const host::Polygon& polygon, std::size_t points) {
  return std::ranges::all_of(std::array{polygon.a, polygon.b, polygon.c, polygon.d}, [&](std::int32_t index) {
    return index >= 0 && static_cast<std::size_t>(index) < points;
  });
}

// In the engine's metres. The slide lets the light through.
std::vector<LumaTriangle> TrianglesOf(const VisibleSurface& surface, const host::Matrix& global) {
  const auto& polygons = surface.mesh->Polygons();
  std::vector<Vector3D> points;
  points.reserve(surface.mesh->Points().size());
  // Each point is converted once, however many polygons share it.
  for (const host::Vector& point : surface.mesh->Points()) {
    points.push_back(PointToEngine(FromHost(global * point)));
  }
  std::vector<LumaTriangle> triangles;
  triangles.reserve(polygons.size() * 2);
  for (std::size_t i = 0; i < polygons.size(); ++i) {
    const host::Polygon& p = polygons[i];
    if (!HasItsPoints(p, points.size()) || (surface.slide_face && surface.slide_face->Contains(i))) continue;
    const auto point = [&](std::int32_t index) { return points[static_cast<std::size_t>(index)]; };
    triangles.push_back({point(p.a), point(p.b), point(p.c)});
    // Four corners are split along the diagonal from a to c.
    if (!p.IsTriangle()) triangles.push_back({point(p.a), point(p.c), point(p.d)});
  }
  return triangles;
}

}  // namespace

LumaBeams CollectLumaBeams(const host::Document& document) {
  const SceneBeams lit = CollectSceneBeams(document);
  LumaBeams beams;
  for (std::size_t i = 0; i < lit.beams.size(); ++i) {
    // Frustum and key are added together, so one index serves both lists.
    beams.set.frustums.push_back(MakeProjectorFrustum(lit.beams[i]));
    beams.keys.push_back(lit.projectors[i]->Id());
  }
  return beams;
}

std::vector<LumaReceiverRecord> RefreshLumaReceivers(LumaScene& scene, const host::Document& document,
                                                     WordHash& scene_hash) {
  // Marks are cleared before the walk; whatever is still unmarked after it has been deleted,
  // hidden or left out, and is removed below.
  for (auto& [id, receiver] : scene.receivers) receiver.seen = false;
  std::vector<LumaReceiverRecord> records;
  for (const VisibleSurface& surface : VisibleSurfacesOf(document)) {
    const host::Node* equipment = EquipmentOf(*surface.mesh);
    if (surface.mesh->Polygons().empty() || (equipment && equipment->Type() == kSondeType)) continue;

    // The gate of a projector shadows its own beam too.
    const std::uint64_t owner = equipment && !surface.slide_face ? equipment->Id() : 0;
    const host::Matrix global = surface.mesh->Global();
    const std::uint64_t hash = ChangeHash(surface, global, owner);
    // An object met for the first time gets its entry here.
    LumaReceiver& receiver = scene.receivers[surface.mesh->Id()];
    if (receiver.change_hash != hash) {
      receiver.change_hash = hash;
      ReplaceGeometry(scene, receiver, owner, TrianglesOf(surface, global));
    }
    receiver.seen = true;
    // Equipment counts as well: it yields no record, but its shadow changes the light.
    scene_hash.Add(receiver.geometry_hash);
    if (!equipment) records.push_back({surface.mesh, receiver.geometry_hash});
  }

  for (auto& [id, receiver] : scene.receivers) {
    // Geometry is withdrawn while the entry still exists, so this has to precede the erasure.
    if (!receiver.seen) ReplaceGeometry(scene, receiver, 0, {});
  }
  std::erase_if(scene.receivers, [](const auto& item) { return !item.second.seen; });
  // Once, after all replacements and removals of this walk.
  SettleGeometry(scene);
  return records;
}

std::vector<LumaPolygon> LumaPolygonsOf(const std::vector<LumaReceiverRecord>& receivers) {
  std::vector<LumaPolygon> polygons;
  for (const LumaReceiverRecord& receiver : receivers) {
    const host::Matrix global = receiver.mesh->Global();
    std::vector<Vector3D> points;
    points.reserve(receiver.mesh->Points().size());
    for (const host::Vector& point : receiver.mesh->Points()) points.push_back(FromHost(global * point));
    // Skipped polygons are counted too, so the index remains the polygon's place in its mesh: if
    // the second is skipped, the third still has 2.
    std::int32_t index = 0;
    for (const host::Polygon& p : receiver.mesh->Polygons()) {
      if (HasItsPoints(p, points.size())) {
        const auto corner = [&](std::int32_t number) { return points[static_cast<std::size_t>(number)]; };
        polygons.push_back(
            {{corner(p.a), corner(p.b), corner(p.c), corner(p.d)}, receiver.geometry_hash, index});
      }
      ++index;
    }
  }
  return polygons;
}

}  // namespace halvo
