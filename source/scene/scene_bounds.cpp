/*
 * Measures objects and whole scenes as boxes along the world's axes. An object's own box is turned
 * into eight world corners, and the scene's bounds grow around the corners of each part that has
 * an end and a size. A shared, briefly kept result spares repeated walks, and the reach of a light
 * is worked out from such bounds.
 */
#include "scene/scene_bounds.h"

#include <mutex>

#include "host/clock.h"
#include "scene/convert.h"

namespace halvo {
namespace {

bool HasNoEnd(std::int32_t type) {
  using namespace host::type;
  return type == kFloor || type == kSky || type == kEnvironment || type == kForeground || type == kBackground;
}

struct LastLook {
  std::mutex mutex;
  std::uint64_t document = 0;
  std::uint32_t time = 0;
  SpaceBox bounds;
};

}  // namespace

SpaceBox BoxAround(const BoxCorners& points) {
  SpaceBox box;
  for (const Vector3D& point : points) box.Add(point);
  return box;
}

std::optional<BoxCorners> CornersInWorld(const host::Object& object) {
  const host::BoundingBox box = object.Bounds();
  if (box.half_size == host::Vector()) return std::nullopt;
  const Pose place = FromHost(object.Global());
  // The corners are placed one by one, so a turned object is enclosed at its real angle and not by
  // two moved extremes.
  BoxCorners corners =
      CornersOf({FromHost(box.centre - box.half_size), FromHost(box.centre + box.half_size)});
  for (Vector3D& corner : corners) corner = ToWorld(place, corner);
  return corners;
}

SpaceBox BoundsOfScene(const host::Document& document, host::Sight sight) {
  SpaceBox bounds;
  host::ForEachPart(document.FirstObject(), sight, [&](const host::Object& part) {
    const auto corners = HasNoEnd(part.Type()) ? std::nullopt : CornersInWorld(part);
    if (corners) bounds.Add(BoxAround(*corners));
  });
  return bounds;
}

SpaceBox RecentBoundsOfScene(const host::Document& document) {
  constexpr std::uint32_t kFresh = 200;
  // Never deleted, so the mutex outlives any static destructor that might still ask.
  static LastLook& last = *new LastLook;
  // Held during the walk as well: a second caller waits and then finds the new bounds.
  const std::lock_guard lock(last.mutex);
  const std::uint32_t now = host::MillisecondTicks();
  // The unsigned difference survives a wrap of the counter: from 4294967290 to 10 it gives 16.
  // Only one document is remembered, so asking about two in turn walks the scene each time.
  if (last.document != document.Id() || now - last.time > kFresh) {
    last.document = document.Id();
    last.time = now;
    last.bounds = BoundsOfScene(document, host::Sight::kView);
  }
  return last.bounds;
}

// Picks the corner of the box that lies farthest along the light's axis, by the sign of each
// component. A light at z = -500 that points along +z, with bounds up to z = 300, reaches 800.
double ReachOfLight(const host::Matrix& light, const SpaceBox& bounds) {
  const host::Vector axis = light.v3.Normalized();
  const host::Vector farthest(axis.x > 0 ? bounds.high.x : bounds.low.x,
                              axis.y > 0 ? bounds.high.y : bounds.low.y,
                              axis.z > 0 ? bounds.high.z : bounds.low.z);
  return Dot(axis, farthest - light.off);
}

}  // namespace halvo
