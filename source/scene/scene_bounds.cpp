#include "scene/scene_bounds.h"

#include <algorithm>
#include <cmath>
#include <mutex>

#include "host/clock.h"

namespace halvo {
namespace {

bool HasNoEnd(std::int32_t type) {
  using namespace host::type;
  return type == kFloor || type == kSky || type == kEnvironment || type == kForeground || type == kBackground;
}

// Half the size of a turned box along each axis of the world.
host::Vector HalfSizeInWorld(const host::Matrix& place, const host::Vector& half) {
  const auto along = [&](double x, double y, double z) {
    return std::abs(x) * half.x + std::abs(y) * half.y + std::abs(z) * half.z;
  };
  return {along(place.v1.x, place.v2.x, place.v3.x), along(place.v1.y, place.v2.y, place.v3.y),
          along(place.v1.z, place.v2.z, place.v3.z)};
}

void AccumulateSceneBounds(const host::Object* first, std::optional<SceneBounds>& bounds) {
  for (const host::Object* object = first; object; object = object->Next()) {
    if (!HasNoEnd(object->Type()) && object->editor_visibility != host::Visibility::kOff) {
      const host::BoundingBox box = object->Bounds();
      if (box.half_size.x + box.half_size.y + box.half_size.z > 0) {
        const host::Matrix place = object->Global();
        const host::Vector centre = place * box.centre, half = HalfSizeInWorld(place, box.half_size);
        const host::Vector min = centre - half, max = centre + half;
        if (!bounds) bounds = {min, max};
        bounds->min = {std::min(bounds->min.x, min.x), std::min(bounds->min.y, min.y),
                       std::min(bounds->min.z, min.z)};
        bounds->max = {std::max(bounds->max.x, max.x), std::max(bounds->max.y, max.y),
                       std::max(bounds->max.z, max.z)};
      }
    }
    AccumulateSceneBounds(object->FirstChild(), bounds);
  }
}

struct LastLook {
  std::mutex mutex;
  std::uint64_t document = 0;
  std::uint32_t time = 0;
  std::optional<SceneBounds> bounds;
};

}  // namespace

std::optional<SceneBounds> BoundsOfScene(const host::Document& document) {
  constexpr std::uint32_t kFresh = 200;
  static LastLook& last = *new LastLook;
  const std::lock_guard lock(last.mutex);
  const std::uint32_t now = host::MillisecondTicks();
  if (last.document == document.Id() && now - last.time <= kFresh) return last.bounds;
  last.document = document.Id();
  last.time = now;
  last.bounds.reset();
  AccumulateSceneBounds(document.FirstObject(), last.bounds);
  return last.bounds;
}

double ReachOfLight(const host::Matrix& light, const SceneBounds& bounds) {
  const host::Vector axis = light.v3.Normalized();
  const host::Vector farthest(axis.x > 0 ? bounds.max.x : bounds.min.x,
                              axis.y > 0 ? bounds.max.y : bounds.min.y,
                              axis.z > 0 ? bounds.max.z : bounds.min.z);
  return Dot(axis, farthest - light.off);
}

}  // namespace halvo
