/*
 * Keeps the triangles of several meshes and finds where rays meet them, with Embree doing the
 * search. Add splits polygons into triangles and keeps them in double precision; the first query
 * copies them into an Embree scene, once, so all calls to Add have to come before it. Embree's
 * numbers for geometry and primitive are the places in meshes_ and in a mesh's faces, which leads
 * from a rough hit back to its triangle.
 */
#include "triangle_scene.h"

#include <embree3/rtcore.h>
#include <tbb/task_arena.h>

#include <algorithm>
#include <cmath>
#include <limits>

#include "extent.h"

namespace host {
namespace {

// Never destroyed: threads of the module may still cast rays while the program ends.
RTCDevice TheDevice() {
  // A static is set up once, even if several threads arrive together.
  static const RTCDevice device = rtcNewDevice(nullptr);
  return device;
}

// The ray library ends the program over a ray with larger numbers, or with what is none.
bool CanBeCast(const Vector& origin, const Vector& direction) {
  constexpr double kFarthest = 1e18;
  const auto fits = [](const Vector& v) {
    // A comparison with NaN is false, so NaN fails here just as 1e18 does.
    return std::abs(v.x) < kFarthest && std::abs(v.y) < kFarthest && std::abs(v.z) < kFarthest;
  };
  return fits(origin) && fits(direction);
}

RTCRayHit RayOf(const Vector& origin, const Vector& direction, double length) {
  // The braces leave tnear at zero, so the ray begins right at its origin.
  RTCRayHit ray{};
  ray.ray.org_x = static_cast<float>(origin.x);
  ray.ray.org_y = static_cast<float>(origin.y);
  ray.ray.org_z = static_cast<float>(origin.z);
  ray.ray.dir_x = static_cast<float>(direction.x);
  ray.ray.dir_y = static_cast<float>(direction.y);
  ray.ray.dir_z = static_cast<float>(direction.z);
  // A double beyond the range of float can't be converted, so an endless length is cut to the
  // largest float.
  ray.ray.tfar = static_cast<float>(std::min<double>(length, std::numeric_limits<float>::max()));
  ray.ray.mask = ~0u;
  // Embree changes this only on a hit, so finding it unchanged means a miss.
  ray.hit.geomID = RTC_INVALID_GEOMETRY_ID;
  return ray;
}

// The context has to stay the first member: the filter gets a pointer to it and casts that to the
// whole Collector.
struct Collector {
  RTCIntersectContext context;
  std::vector<TriangleScene::Place> found;
};

// Notes each hit and lets the ray go on.
void Collect(const RTCFilterFunctionNArguments* arguments) {
  auto& collector = *reinterpret_cast<Collector*>(arguments->context);
  for (unsigned i = 0; i < arguments->N; ++i) {
    if (arguments->valid[i] == 0) continue;
    // While a filter runs, the tfar of the ray is the distance of the hit in question.
    collector.found.push_back({RTCHitN_geomID(arguments->hit, arguments->N, i),
                               RTCHitN_primID(arguments->hit, arguments->N, i),
                               RTCRayN_tfar(arguments->ray, arguments->N, i)});
    // Turns the hit down, so Embree doesn't shorten the ray to it and goes on to those behind.
    arguments->valid[i] = 0;
  }
}

// Room for the elements of a geometry, three numbers for each.
template <typename Number>
Number* NewBuffer(RTCGeometry geometry, RTCBufferType type, RTCFormat format, size_t elements) {
  // The buffer belongs to the geometry and goes with it.
  return static_cast<Number*>(
      rtcSetNewGeometryBuffer(geometry, type, 0, format, 3 * sizeof(Number), elements));
}

}  // namespace

TriangleScene::TriangleScene() = default;

TriangleScene::~TriangleScene() {
  // Null if no ray was ever cast.
  if (rays_) rtcReleaseScene(rays_);
}

void TriangleScene::Add(std::span<const Vector> points, std::span<const Polygon> polygons,
                        const Matrix& matrix, int32_t mesh) {
  const auto is_known = [&](int32_t index) {
    return index >= 0 && static_cast<size_t>(index) < points.size();
  };
  Mesh added{mesh, {}, {}};
  added.faces.reserve(2 * polygons.size());
  for (size_t i = 0; i < polygons.size(); ++i) {
    const Polygon& p = polygons[i];
    // One unknown corner drops the whole polygon. The others keep their numbers, as `polygon`
    // counts the caller's list and not the faces.
    if (!is_known(p.a) || !is_known(p.b) || !is_known(p.c) || !is_known(p.d)) continue;
    const auto corner = [](int32_t index) { return static_cast<uint32_t>(index); };
    const auto polygon = static_cast<int32_t>(i);
    added.faces.push_back({corner(p.a), corner(p.b), corner(p.c), polygon, false});
    // A quadrilateral 0 1 2 3 becomes 0 1 2 and 0 2 3, both with the same polygon number.
    if (!p.IsTriangle()) added.faces.push_back({corner(p.a), corner(p.c), corner(p.d), polygon, true});
  }
  // A mesh without faces isn't kept, so places in meshes_ can differ from the caller's numbers.
  if (added.faces.empty()) return;
  added.points.reserve(points.size());
  // Points that no face uses are carried along too, or the corner numbers would no longer fit.
  for (const Vector& point : points) added.points.push_back(matrix * point);
  meshes_.push_back(std::move(added));
}

BoundingBox TriangleScene::Bounds() const {
  Extent extent;
  for (const Mesh& mesh : meshes_) {
    // By way of the faces, so that points without a triangle don't widen the box.
    for (const Face& face : mesh.faces) {
      for (const uint32_t corner : {face.a, face.b, face.c}) extent.Add(mesh.points[corner]);
    }
  }
  return extent.Box();
}

RTCSceneTy* TriangleScene::Rays() const {
  // Isolated, or a thread that waits here for its helpers might take up other work that comes back for the
  // same scene.
  std::call_once(built_, [this] { tbb::this_task_arena::isolate([this] { rays_ = BuildRays(); }); });
  return rays_;
}

RTCSceneTy* TriangleScene::BuildRays() const {
  const RTCScene scene = rtcNewScene(TheDevice());
  // Without the second flag Embree would ignore the filters that IsCut and All put in the context.
  // The first keeps rays from slipping through between neighbouring triangles.
  rtcSetSceneFlags(
      scene, static_cast<RTCSceneFlags>(RTC_SCENE_FLAG_ROBUST | RTC_SCENE_FLAG_CONTEXT_FILTER_FUNCTION));
  for (size_t i = 0; i < meshes_.size(); ++i) {
    const Mesh& mesh = meshes_[i];
    const RTCGeometry geometry = rtcNewGeometry(TheDevice(), RTC_GEOMETRY_TYPE_TRIANGLE);
    auto* vertex = NewBuffer<float>(geometry, RTC_BUFFER_TYPE_VERTEX, RTC_FORMAT_FLOAT3, mesh.points.size());
    for (const Vector& point : mesh.points) {
      for (const double part : {point.x, point.y, point.z}) *vertex++ = static_cast<float>(part);
    }
    auto* index = NewBuffer<unsigned>(geometry, RTC_BUFFER_TYPE_INDEX, RTC_FORMAT_UINT3, mesh.faces.size());
    for (const Face& face : mesh.faces) {
      for (const uint32_t corner : {face.a, face.b, face.c}) *index++ = corner;
    }
    rtcCommitGeometry(geometry);
    // The ID is given and not left to Embree, since HitOf and IsCut use it as an index into
    // meshes_.
    rtcAttachGeometryByID(scene, geometry, static_cast<unsigned>(i));
    // The scene has its own reference by now; this gives up ours.
    rtcReleaseGeometry(geometry);
  }
  rtcCommitScene(scene);
  return scene;
}

// The rays run in single precision; the distance is taken anew from the triangle's plane.
TriangleScene::Hit TriangleScene::HitOf(const Vector& origin, const Vector& direction,
                                        const Place& place) const {
  const Mesh& mesh = meshes_[place.mesh];
  const Face& face = mesh.faces[place.face];
  const Triangle triangle{mesh.points[face.a], mesh.points[face.b], mesh.points[face.c],
                          mesh.number,         face.polygon,        face.is_second_half};
  const Vector normal = triangle.Normal();
  const double towards = Dot(direction, normal);
  // Along the plane, the rough value is the better one.
  const double distance =
      std::abs(towards) > 1e-6 ? Dot(triangle.a - origin, normal) / towards : place.distance;
  // With the plane at z = 10, a ray from the origin along (0.6, 0, 0.8) gets 10 / 0.8 = 12.5.
  // Rounding can put a plane that touches the origin slightly behind it, hence the lower bound of
  // zero.
  return {std::max(distance, 0.0), triangle};
}

std::optional<TriangleScene::Hit> TriangleScene::Nearest(const Vector& origin, const Vector& direction,
                                                         double length) const {
  if (!CanBeCast(origin, direction)) return std::nullopt;
  RTCRayHit ray = RayOf(origin, direction, length);
  RTCIntersectContext context;
  rtcInitIntersectContext(&context);
  rtcIntersect1(Rays(), &context, &ray);
  if (ray.hit.geomID == RTC_INVALID_GEOMETRY_ID) return std::nullopt;
  return HitOf(origin, direction, {ray.hit.geomID, ray.hit.primID, ray.ray.tfar});
}

bool TriangleScene::IsCut(const Vector& origin, const Vector& direction, double length,
                          const std::vector<bool>& without) const {
  if (!CanBeCast(origin, direction)) return false;
  struct Sieve {
    RTCIntersectContext context;
    const std::vector<Mesh>& meshes;
    const std::vector<bool>& without;
  };
  Sieve sieve{{}, meshes_, without};
  rtcInitIntersectContext(&sieve.context);
  // Set after rtcInitIntersectContext, which clears the filter.
  sieve.context.filter = [](const RTCFilterFunctionNArguments* arguments) {
    const auto& asked = *reinterpret_cast<const Sieve*>(arguments->context);
    for (unsigned i = 0; i < arguments->N; ++i) {
      if (arguments->valid[i] == 0) continue;
      const Mesh& mesh = asked.meshes[RTCHitN_geomID(arguments->hit, arguments->N, i)];
      // The list goes by the caller's number, not by Embree's, so it needs an entry for each
      // number given to Add.
      if (asked.without[static_cast<size_t>(mesh.number)]) arguments->valid[i] = 0;
    }
  };
  RTCRayHit ray = RayOf(origin, direction, length);
  rtcOccluded1(Rays(), &sieve.context, &ray.ray);
  // Embree sets tfar to minus infinity when something is in the way, and otherwise leaves it
  // alone.
  return ray.ray.tfar < 0;  // so it answers
}

std::vector<TriangleScene::Hit> TriangleScene::All(const Vector& origin, const Vector& direction,
                                                   double length) const {
  if (!CanBeCast(origin, direction)) return {};
  RTCRayHit ray = RayOf(origin, direction, length);
  Collector collector;
  rtcInitIntersectContext(&collector.context);
  collector.context.filter = Collect;
  rtcIntersect1(Rays(), &collector.context, &ray);
  std::vector<Hit> hits;
  // Collect turned every hit down, so the ray itself reports a miss; what counts is the
  // collector's list.
  for (const Place& place : collector.found) hits.push_back(HitOf(origin, direction, place));
  return hits;
}

}  // namespace host
