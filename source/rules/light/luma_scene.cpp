/*
 * Keeps the shadow maps of the beams in step with changing geometry and rebuilds as few as it can.
 * ReplaceGeometry notes what went and what came, SettleGeometry cancels the pairs that are equal
 * and turns the rest into dirty boxes, and UpdateOcclusionDepthMaps rebuilds the maps whose beam
 * changed or may touch such a box. They have to run in that order, since the last one reads the
 * dirty boxes and then clears them.
 */
#include "rules/light/luma_scene.h"

#include <algorithm>
#include <utility>

#include "engine/geometry/parallel.h"
#include "rules/light/word_hash.h"

namespace halvo {
namespace {

SpaceBox BoxOf(const std::vector<LumaTriangle>& triangles) {
  SpaceBox box;
  for (const LumaTriangle& triangle : triangles) {
    for (const Vector3D& p : {triangle.a, triangle.b, triangle.c}) box.Add(p);
  }
  return box;
}

// The owner is part of the hash because it decides which projector the geometry does not shadow.
// The same triangles in another order count as a change.
std::uint64_t GeometryHash(std::uint64_t owner, const std::vector<LumaTriangle>& triangles) {
  WordHash hash;
  hash.Add(owner);
  for (const LumaTriangle& triangle : triangles) {
    for (const Vector3D& p : {triangle.a, triangle.b, triangle.c}) {
      for (const double coordinate : {p.x, p.y, p.z}) hash.AddReal(coordinate);
    }
  }
  return hash.Value();
}

void RebuildOcclusionDepthMap(const LumaScene& scene, const ProjectorFrustum& frustum,
                              std::uint64_t projector, int size, OcclusionDepthMap& map) {
  ResetOcclusionDepthMap(map, size);
  for (const auto& [number, receiver] : scene.receivers) {
    // A projector's own geometry is left out, so that it doesn't shadow its own beam.
    if (receiver.triangles.empty() || receiver.owner == projector) continue;
    if (!FrustumMayTouchBox(frustum, receiver.box.low, receiver.box.high)) continue;
    RasterizeDepthTriangles(map, frustum, receiver.triangles);
  }
}

}  // namespace

void ReplaceGeometry(LumaScene& scene, LumaReceiver& receiver, std::uint64_t owner,
                     std::vector<LumaTriangle> triangles) {
  // Must come before the fields are overwritten: the old box tells where shadows may vanish.
  if (!receiver.triangles.empty()) scene.removed.push_back({receiver.geometry_hash, receiver.box});
  receiver.owner = owner;
  receiver.geometry_hash = GeometryHash(owner, triangles);
  receiver.box = BoxOf(triangles);
  receiver.triangles = std::move(triangles);
  if (!receiver.triangles.empty()) scene.added.push_back({receiver.geometry_hash, receiver.box});
}

void SettleGeometry(LumaScene& scene) {
  // A multimap, because equal geometry can occur more than once. Each addition cancels one
  // removal, so two equal removals and one addition leave one dirty box.
  std::unordered_multimap<std::uint64_t, SpaceBox> removed;
  for (const LumaScene::Change& change : scene.removed) removed.emplace(change.geometry_hash, change.box);
  for (const LumaScene::Change& change : scene.added) {
    const auto same = removed.find(change.geometry_hash);
    if (same != removed.end()) {
      removed.erase(same);
    } else {
      scene.dirty_boxes.push_back(change.box);
    }
  }
  for (const auto& [hash, box] : removed) scene.dirty_boxes.push_back(box);
  scene.added.clear();
  scene.removed.clear();
}

// Needs one key for each frustum, with equal keys next to each other. Returns one generation for
// each beam; it stays the same while the map is kept, so a caller can tell from it whether the map
// was renewed.
std::vector<std::uint64_t> UpdateOcclusionDepthMaps(LumaScene& scene, LumaBeamSet& beams,
                                                    std::span<const std::uint64_t> keys, int size) {
  for (auto& [key, entry] : scene.occlusion_maps) entry.seen = false;
  beams.depth_maps.clear();
  std::vector<std::uint64_t> generations;

  // A map is kept while its beam is the same and nothing has changed in its light.
  struct Stale {
    std::size_t beam;
    OcclusionMapEntry* entry;
  };
  std::vector<Stale> stale;
  int machine = 0;
  for (std::size_t i = 0; i < beams.frustums.size(); ++i) {
    const ProjectorFrustum& frustum = beams.frustums[i];
    // Numbers the beams that share a key: keys 7, 7, 9 give 0, 1, 0. Were equal keys apart, the
    // count would start again and two beams would share one map.
    machine = i > 0 && keys[i] == keys[i - 1] ? machine + 1 : 0;
    OcclusionMapEntry& entry = scene.occlusion_maps[{keys[i], machine}];
    entry.seen = true;
    // These pointers lead into the scene's entries, so they hold as long as the entry does. The
    // next update may erase it.
    beams.depth_maps.push_back(&entry.map);
    const std::uint64_t hash = FrustumHash(frustum);
    const bool current = hash == entry.hash && size == entry.map.size &&
                         std::ranges::none_of(scene.dirty_boxes, [&](const SpaceBox& box) {
                           return FrustumMayTouchBox(frustum, box.low, box.high);
                         });
    if (!current) {
      entry.hash = hash;
      entry.generation = scene.next_generation++;
      stale.push_back({i, &entry});
    }
    generations.push_back(entry.generation);
  }
  std::erase_if(scene.occlusion_maps, [](const auto& item) { return !item.second.seen; });

  // Each stale entry has a map of its own, and the receivers are just read, so the rebuilds don't
  // get in each other's way.
  ForStretches(stale.size(), 1, [&](std::size_t begin, std::size_t end) {
    for (std::size_t i = begin; i < end; ++i) {
      const std::size_t beam = stale[i].beam;
      RebuildOcclusionDepthMap(scene, beams.frustums[beam], keys[beam], size, stale[i].entry->map);
    }
  });
  scene.maps_rebuilt = static_cast<int>(stale.size());
  // Cleared after every beam has been checked against them, as one box can affect several beams.
  scene.dirty_boxes.clear();
  return generations;
}

}  // namespace halvo
