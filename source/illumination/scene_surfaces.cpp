/*
 * Turns the visible meshes of a document into targets for rays, and answers what a ray meets first
 * and whether something stands between two points. The constructor does the costly work once: a
 * collider in mesh coordinates and a box in the scene for each target it keeps. Nearest and
 * SegmentBlocked then walk the box tree along the ray and hand the targets it offers to HitOn,
 * which tests the polygons. Rays and results are in scene coordinates; HitOn alone converts to
 * those of the mesh.
 */
#include "illumination/scene_surfaces.h"

#include <algorithm>
#include <limits>

#include "host/object_walk.h"
#include "host/viewport.h"
#include "rules/light/scene_beam.h"
#include "rules/projector/parameters.h"
#include "scene/convert.h"
#include "scene/scene_objects.h"

namespace halvo {
namespace {

// Adds up how far the three turned half edges reach along a scene axis, in absolute values so that
// no corner sticks out. A box of half size 1 turned by 45 degrees about y reaches 0.707 + 0.707 =
// 1.414 along x, plus the margin.
SpaceBox BoxInScene(const host::BoundingBox& box, const host::Matrix& m) {
  constexpr double kMargin = 0.001;  // for rounding, and so that flat boxes have a volume
  const Vector3D centre = FromHost(m * box.centre);
  const auto half_size = [&](double host::Vector::*axis) {
    return std::abs(m.v1.*axis) * box.half_size.x + std::abs(m.v2.*axis) * box.half_size.y +
           std::abs(m.v3.*axis) * box.half_size.z + kMargin;
  };
  const Vector3D half{half_size(&host::Vector::x), half_size(&host::Vector::y), half_size(&host::Vector::z)};
  return {centre - half, centre + half};
}

// Whether it is that object, or stands below it, or was built by it.
bool BelongsTo(const host::Object& part, const host::Object& whole) {
  const host::Node* node = &part;
  while (node && node != &whole) node = node->Owner();
  return node != nullptr;
}

}  // namespace

std::vector<VisibleSurface> VisibleSurfacesOf(const host::Document& document) {
  std::vector<VisibleSurface> surfaces;
  host::ForEachPart(document.FirstObject(), host::Sight::kView, [&](const host::Object& part) {
    const auto* mesh = dynamic_cast<const host::PolygonObject*>(&part);
    if (mesh) surfaces.push_back({mesh, mesh->FindSelection("diapo")});
  });
  return surfaces;
}

const host::Node* EquipmentOf(const host::Object& part) {
  const host::Node* node = &part;
  while (node && node->Type() != kCustomProjectorType && node->Type() != kSondeType) node = node->Owner();
  return node;
}

SceneSurfaces::SceneSurfaces(const host::Document& document) {
  std::vector<SpaceBox> boxes;
  for (const VisibleSurface& surface : VisibleSurfacesOf(document)) {
    Target target;
    target.surface = surface;
    const host::Node* equipment = EquipmentOf(*surface.mesh);
    target.casts_shadow = !equipment || equipment->Type() != kSondeType;
    target.to_scene = surface.mesh->Global();
    const host::Matrix& m = target.to_scene;
    // The triple product is the volume that the axes span. At zero, as with one axis scaled to 0,
    // the matrix has no inverse and HitOn couldn't bring rays into the mesh.
    const bool flattened = host::Dot(m.v1, host::Cross(m.v2, m.v3)) == 0;
    if (flattened || !target.collider.Init(*surface.mesh)) continue;
    target.to_mesh = m.Inverse();
    // Box and target are added together, after the last test that can skip a mesh: the index that
    // the tree hands out has to be the index in targets_.
    boxes.push_back(BoxInScene(target.collider.Bounds(), m));
    targets_.push_back(std::move(target));
  }
  tree_ = BoxTree(boxes);
}

std::optional<SurfaceHit> SceneSurfaces::HitOn(const Target& target, const Ray& ray, bool off_slide) {
  const host::Vector start = target.to_mesh * ray.start;
  const host::Vector direction = target.to_mesh.Turn(ray.direction).Normalized();
  std::optional<host::RayHit> hit;
  // The nearest hit may be on the slide while a polygon behind it still blocks, so the hits are
  // searched in their order for the first one off the slide. This needs a slide_face that isn't
  // null.
  if (off_slide) {
    const std::vector<host::RayHit> hits = target.collider.Intersect(start, direction);
    const auto first = std::ranges::find_if(hits, [&](const host::RayHit& candidate) {
      return !target.surface.slide_face->Contains(static_cast<std::size_t>(candidate.polygon));
    });
    if (first != hits.end()) hit = *first;
  } else {
    hit = target.collider.Nearest(start, direction);
  }
  if (!hit) return std::nullopt;
  // The mesh may be scaled, so the distance counts in the scene.
  const host::Vector point = target.to_scene * hit->point;
  return SurfaceHit{point, (point - ray.start).Length()};
}

bool SceneSurfaces::SegmentBlocked(const host::Vector& from, const host::Vector& to,
                                   const host::Object* ignored, const host::Object* emitter) const {
  const OcclusionSegment segment = HostOcclusionSegment(FromHost(from), FromHost(to));
  if (!segment.valid) return false;
  const Ray ray{ToHost(segment.origin), ToHost(segment.direction)};
  return tree_.VisitAlong(
      segment.origin, segment.direction, segment.max_hit_distance, [&](std::size_t index) {
        const Target& target = targets_[index];
        if (!target.casts_shadow) return false;
        const host::PolygonObject& mesh = *target.surface.mesh;
        const bool is_gate = target.surface.slide_face != nullptr;
        const bool of_emitter = emitter && BelongsTo(mesh, *emitter);
        if (!OccluderShadowsBeam(of_emitter, is_gate, false) || (ignored && BelongsTo(mesh, *ignored))) {
          return false;
        }
        const auto hit = HitOn(target, ray, is_gate);
        return hit && SegmentBlocksAt(segment, hit->distance);
      });
}

std::optional<SurfaceHit> SceneSurfaces::Nearest(const host::Vector& start,
                                                 const host::Vector& direction) const {
  std::optional<SurfaceHit> nearest;
  // Boxes may overlap, so the first hit found needn't be the nearest: the callback returns false
  // to go on to other boxes, and reach holds the best distance so far.
  double reach = std::numeric_limits<double>::infinity();
  tree_.VisitAlong(FromHost(start), FromHost(direction), reach, [&](std::size_t index) {
    const auto hit = HitOn(targets_[index], {start, direction}, false);
    if (hit && hit->distance < reach) {
      nearest = hit;
      reach = hit->distance;
    }
    return false;
  });
  return nearest;
}

std::optional<SurfaceHit> PickSurfacePoint(const host::View& view, double x, double y) {
  host::Vector start = view.ScreenToWorld({x, y, 0});
  const host::Vector way = view.ScreenToWorld({x, y, 1000}) - start;
  if (way.Length() < 1e-9) return std::nullopt;
  const host::Vector direction = way.Normalized();
  constexpr double kOutsideTheScene = 1e6;  // a parallel view also shows what lies behind its plane
  if (!view.IsPerspective()) start -= direction * kOutsideTheScene;
  // In a parallel view the distance of the hit counts from the start that was moved back; its
  // point isn't affected. The surfaces are gathered anew for each pick.
  return SceneSurfaces(view.GetDocument()).Nearest(start, direction);
}

}  // namespace halvo
