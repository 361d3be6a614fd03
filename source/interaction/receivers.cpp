/*
 * Lists the objects that projectors can shine on, condenses the state of one into a key and finds
 * the box around it. The list keeps objects without a surface too, marked as not receiving, and a
 * caller can compare keys from two moments to notice a change.
 */
#include "interaction/receivers.h"

#include <optional>

#include "host/ids.h"
#include "rules/projector/parameters.h"
#include "scene/change_key.h"
#include "scene/convert.h"
#include "scene/scene_bounds.h"

namespace halvo {
namespace {

bool IsSurfaceGenerator(const host::Object& object) {
  using namespace host::plugin_flag;
  // Both bits are masked and compared with one, so a generator that makes a spline, with both bits
  // set, doesn't count.
  return (object.Flags() & (kGenerator | kSpline)) == kGenerator;
}

void Collect(host::Object* first, std::vector<SceneObject>& objects) {
  for (host::Object* object = first; object; object = object->Next()) {
    // Skipping the projector here also skips its children, as the recursion comes later.
    if (object->Type() == kCustomProjectorType) continue;
    const bool generates = IsSurfaceGenerator(*object);
    objects.push_back({object, generates || object->Type() == host::type::kPolygon});
    if (!generates) Collect(object->FirstChild(), objects);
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
  std::optional<BoxCorners> first_part;
  SpaceBox around;
  int parts = 0;
  const auto add = [&](const host::Object& part) {
    const auto corners = CornersInWorld(part);
    if (!corners) return;
    around.Add(BoxAround(*corners));
    if (parts++ == 0) first_part = corners;
  };
  host::ForEachPart(object.ShownCache(), host::Sight::kHiddenToo, add);
  // Without any part that has corners the object's own box is tried. One part keeps its turned
  // box, several get the box around them all, and with none every corner falls on the object's
  // origin.
  if (parts == 0) add(object);
  if (parts > 1) return CornersOf(around);
  if (first_part) return *first_part;
  BoxCorners corners;
  corners.fill(FromHost(object.Global().off));
  return corners;
}

}  // namespace halvo
