#include "triangle_scene.h"

#include <embree3/rtcore.h>

#include <algorithm>
#include <cmath>
#include <limits>

#include "extent.h"

namespace host {
namespace {

// Never destroyed: threads of the module may still cast rays while the program ends.
RTCDevice TheDevice() {
  static const RTCDevice device = rtcNewDevice(nullptr);
  return device;
}

RTCRayHit RayOf(const Vector& origin, const Vector& direction, double length) {
  RTCRayHit ray{};
  ray.ray.org_x = static_cast<float>(origin.x);
  ray.ray.org_y = static_cast<float>(origin.y);
  ray.ray.org_z = static_cast<float>(origin.z);
  ray.ray.dir_x = static_cast<float>(direction.x);
  ray.ray.dir_y = static_cast<float>(direction.y);
  ray.ray.dir_z = static_cast<float>(direction.z);
  ray.ray.tfar = static_cast<float>(std::min<double>(length, std::numeric_limits<float>::max()));
  ray.ray.mask = ~0u;
  ray.hit.geomID = RTC_INVALID_GEOMETRY_ID;
  return ray;
}

struct Collector {
  RTCIntersectContext context;
  std::vector<std::pair<unsigned, float>> found;
};

// Notes each hit and lets the ray go on.
void Collect(const RTCFilterFunctionNArguments* arguments) {
  auto& collector = *reinterpret_cast<Collector*>(arguments->context);
  for (unsigned i = 0; i < arguments->N; ++i) {
    if (arguments->valid[i] == 0) continue;
    collector.found.emplace_back(RTCHitN_primID(arguments->hit, arguments->N, i),
                                 RTCRayN_tfar(arguments->ray, arguments->N, i));
    arguments->valid[i] = 0;
  }
}

}  // namespace

TriangleScene::TriangleScene() = default;

TriangleScene::~TriangleScene() {
  if (scene_) rtcReleaseScene(scene_);
}

void TriangleScene::Add(std::span<const Vector> points, std::span<const Polygon> polygons,
                        const Matrix& matrix, int32_t mesh) {
  const auto point = [&](int32_t index) { return matrix * points[static_cast<size_t>(index)]; };
  const auto is_known = [&](int32_t index) {
    return index >= 0 && static_cast<size_t>(index) < points.size();
  };
  for (size_t i = 0; i < polygons.size(); ++i) {
    const Polygon& p = polygons[i];
    if (!is_known(p.a) || !is_known(p.b) || !is_known(p.c) || !is_known(p.d)) continue;
    const auto polygon = static_cast<int32_t>(i);
    triangles_.push_back({point(p.a), point(p.b), point(p.c), mesh, polygon, false});
    if (!p.IsTriangle()) triangles_.push_back({point(p.a), point(p.c), point(p.d), mesh, polygon, true});
  }
}

void TriangleScene::Finish() {
  const RTCGeometry geometry = rtcNewGeometry(TheDevice(), RTC_GEOMETRY_TYPE_TRIANGLE);
  const size_t corners = triangles_.size() * 3;
  auto* vertices =
      static_cast<float*>(rtcSetNewGeometryBuffer(geometry, RTC_BUFFER_TYPE_VERTEX, 0, RTC_FORMAT_FLOAT3,
                                                  3 * sizeof(float), std::max<size_t>(corners, 1)));
  auto* indices = static_cast<unsigned*>(rtcSetNewGeometryBuffer(geometry, RTC_BUFFER_TYPE_INDEX, 0,
                                                                 RTC_FORMAT_UINT3, 3 * sizeof(unsigned),
                                                                 std::max<size_t>(triangles_.size(), 1)));
  Extent extent;
  for (const Triangle& triangle : triangles_) {
    for (const Vector* corner : {&triangle.a, &triangle.b, &triangle.c}) {
      extent.Add(*corner);
      *vertices++ = static_cast<float>(corner->x);
      *vertices++ = static_cast<float>(corner->y);
      *vertices++ = static_cast<float>(corner->z);
    }
  }
  bounds_ = extent.Box();
  for (size_t i = 0; i < corners; ++i) indices[i] = static_cast<unsigned>(i);
  rtcCommitGeometry(geometry);
  scene_ = rtcNewScene(TheDevice());
  rtcSetSceneFlags(
      scene_, static_cast<RTCSceneFlags>(RTC_SCENE_FLAG_ROBUST | RTC_SCENE_FLAG_CONTEXT_FILTER_FUNCTION));
  if (!triangles_.empty()) rtcAttachGeometry(scene_, geometry);
  rtcReleaseGeometry(geometry);
  rtcCommitScene(scene_);
}

// The rays run in single precision; the distance is taken anew from the triangle's plane.
TriangleScene::Hit TriangleScene::HitOf(const Vector& origin, const Vector& direction, unsigned triangle,
                                        double distance) const {
  const Triangle& hit = triangles_[triangle];
  const Vector normal = hit.Normal();
  const double towards = Dot(direction, normal);
  // Along the plane, the rough value is the better one.
  if (std::abs(towards) > 1e-6) distance = Dot(hit.a - origin, normal) / towards;
  return {std::max(distance, 0.0), &hit};
}

std::optional<TriangleScene::Hit> TriangleScene::Nearest(const Vector& origin, const Vector& direction,
                                                         double length) const {
  RTCRayHit ray = RayOf(origin, direction, length);
  RTCIntersectContext context;
  rtcInitIntersectContext(&context);
  rtcIntersect1(scene_, &context, &ray);
  if (ray.hit.geomID == RTC_INVALID_GEOMETRY_ID) return std::nullopt;
  return HitOf(origin, direction, ray.hit.primID, ray.ray.tfar);
}

std::vector<TriangleScene::Hit> TriangleScene::All(const Vector& origin, const Vector& direction,
                                                   double length) const {
  RTCRayHit ray = RayOf(origin, direction, length);
  Collector collector;
  rtcInitIntersectContext(&collector.context);
  collector.context.filter = Collect;
  rtcIntersect1(scene_, &collector.context, &ray);
  std::vector<Hit> hits;
  for (const auto& [triangle, distance] : collector.found) {
    hits.push_back(HitOf(origin, direction, triangle, distance));
  }
  return hits;
}

}  // namespace host
