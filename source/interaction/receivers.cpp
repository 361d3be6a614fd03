#include "interaction/receivers.h"

#include <algorithm>
#include <limits>

#include "host/ids.h"
#include "rules/projector/parameters.h"
#include "scene/change_key.h"
#include "scene/convert.h"

namespace halvo {
namespace {

bool IsSurfaceGenerator(const host::Object& object) {
  using namespace host::plugin_flag;
  return (object.Flags() & (kGenerator | kSpline)) == kGenerator;
}

void Collect(host::Object* first, std::vector<SceneObject>& objects) {
  for (host::Object* object = first; object; object = object->Next()) {
    if (object->Type() == kCustomProjectorType) continue;
    const bool generates = IsSurfaceGenerator(*object);
    objects.push_back({object, generates || object->Type() == host::type::kPolygon});
    if (!generates) Collect(object->FirstChild(), objects);
  }
}

struct Bounds {
  Vector3D min{1e300, 1e300, 1e300};
  Vector3D max{-1e300, -1e300, -1e300};
  BoxCorners first_part;
  int parts = 0;

  void Add(const host::Object& object);
  void AddCache(const host::Object* first);
};

BoxCorners CornersOf(const Vector3D& min, const Vector3D& max) {
  BoxCorners corners;
  for (std::size_t i = 0; i < corners.size(); ++i) {
    corners[i] = {i & 1 ? max.x : min.x, i & 2 ? max.y : min.y, i & 4 ? max.z : min.z};
  }
  return corners;
}

void Bounds::Add(const host::Object& object) {
  const host::BoundingBox box = object.Bounds();
  if (std::max({box.half_size.x, box.half_size.y, box.half_size.z}) <= 0) return;
  const Pose place = FromHost(object.Global());
  BoxCorners corners = CornersOf(FromHost(box.centre - box.half_size), FromHost(box.centre + box.half_size));
  for (Vector3D& corner : corners) {
    corner = ToWorld(place, corner);
    min = {std::min(min.x, corner.x), std::min(min.y, corner.y), std::min(min.z, corner.z)};
    max = {std::max(max.x, corner.x), std::max(max.y, corner.y), std::max(max.z, corner.z)};
  }
  if (parts++ == 0) first_part = corners;
}

const host::Object* ShownCache(const host::Object& object) {
  return object.DeformCache() ? object.DeformCache() : object.Cache();
}

void Bounds::AddCache(const host::Object* first) {
  for (const host::Object* object = first; object; object = object->Next()) {
    if (const host::Object* cache = ShownCache(*object)) {
      AddCache(cache);
    } else if (!object->HasBits(host::bit::kControlObject)) {
      Add(*object);
    }
    AddCache(object->FirstChild());
  }
}

}  // namespace

std::vector<SceneObject> CollectReceivers(host::Object* first) {
  std::vector<SceneObject> objects;
  Collect(first, objects);
  return objects;
}

std::uint64_t ObjectStateKey(const host::Object& object) {
  using namespace host;
  ChangeKey key;
  key.Add(object.Global());
  key.Add(std::uint64_t{object.ChangeCount(change::kMatrix | change::kData | change::kCache)});
  key.Add(std::uint64_t{object.HierarchyChangeCount(
      hierarchy_change::kObject | hierarchy_change::kObjectMatrix | hierarchy_change::kHierarchy)});
  // A cache that was built anew is another node.
  for (const Object* cache : {object.Cache(), object.DeformCache()}) {
    if (cache) key.Add(cache->Id()).Add(std::uint64_t{cache->ChangeCount(change::kData | change::kCache)});
  }
  return key.Value();
}

BoxCorners ObjectWorldCorners(const host::Object& object) {
  Bounds bounds;
  bounds.AddCache(ShownCache(object));
  if (bounds.parts == 0) bounds.Add(object);
  if (bounds.parts == 1) return bounds.first_part;
  if (bounds.parts > 1) return CornersOf(bounds.min, bounds.max);
  BoxCorners corners;
  corners.fill(FromHost(object.Global().off));
  return corners;
}

}  // namespace halvo
