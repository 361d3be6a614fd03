/*
 * Casts rays at one polygon object and answers with polygon numbers and points in space. Init has
 * to come first: it builds a triangle scene, or takes over the one kept on the object, and until
 * then the queries find nothing. The hits of that scene are then turned into points along the ray.
 */
#include "host/ray_collider.h"

#include <algorithm>

#include "triangle_scene.h"

namespace host {
namespace {

RayHit ToRayHit(const TriangleScene::Hit& hit, const Vector& origin, const Vector& direction) {
  return {origin + direction * hit.distance, hit.distance, hit.triangle.polygon};
}

}  // namespace

bool RayCollider::Init(const PolygonObject& object, bool force) {
  const uint32_t changes = object.ChangeCount(change::kData);
  // The scene stays on the object beside the change count that it was built at, so colliders share
  // it until the data change or the caller forces a new one.
  if (force || !object.ray_scene_ || object.ray_scene_changes_ != changes) {
    auto scene = std::make_shared<TriangleScene>();
    scene->Add(object.Points(), object.Polygons(), {}, 0);
    object.ray_scene_ = std::move(scene);
    object.ray_scene_changes_ = changes;
  }
  scene_ = object.ray_scene_;
  return !scene_->IsEmpty();
}

BoundingBox RayCollider::Bounds() const {
  return scene_ ? scene_->Bounds() : BoundingBox();
}

std::vector<RayHit> RayCollider::Intersect(const Vector& origin, const Vector& direction,
                                           double length) const {
  if (!scene_) return {};
  std::vector<RayHit> hits;
  for (const auto& hit : scene_->All(origin, direction, length))
    hits.push_back(ToRayHit(hit, origin, direction));
  // A ray through the diagonal of a quadrilateral meets both of its triangles.
  std::sort(hits.begin(), hits.end(), [](const RayHit& a, const RayHit& b) {
    return std::pair(a.polygon, a.distance) < std::pair(b.polygon, b.distance);
  });
  // The sort above puts the nearer hit of a polygon first, and that is the one unique keeps. What
  // remains is in polygon order, hence the second sort.
  hits.erase(std::unique(hits.begin(), hits.end(),
                         [](const RayHit& a, const RayHit& b) { return a.polygon == b.polygon; }),
             hits.end());
  std::sort(hits.begin(), hits.end(),
            [](const RayHit& a, const RayHit& b) { return a.distance < b.distance; });
  return hits;
}

std::optional<RayHit> RayCollider::Nearest(const Vector& origin, const Vector& direction,
                                           double length) const {
  const auto hit = scene_ ? scene_->Nearest(origin, direction, length) : std::nullopt;
  if (!hit) return std::nullopt;
  return ToRayHit(*hit, origin, direction);
}

}  // namespace host
