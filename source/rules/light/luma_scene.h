// The geometry that casts shadows on the luma map, and every beam's view of it. Both are kept from one
// drawing to the next, and only what changed is computed again.
#pragma once

#include <cstdint>
#include <map>
#include <span>
#include <unordered_map>
#include <utility>
#include <vector>

#include "rules/light/box_tree.h"
#include "rules/light/luma_beams.h"

namespace halvo {

// Whatever stands in the light, by the number of its object.
struct LumaReceiver {
  std::uint64_t change_hash = 0;    // to be compared at every drawing, so it looks at few of the points
  std::uint64_t geometry_hash = 0;  // of all triangles and the owner
  std::uint64_t owner = 0;  // the projector that it is a part of, whose beam it doesn't shadow; 0: none
  SpaceBox box;             // metres, as the triangles
  std::vector<LumaTriangle> triangles;
  bool seen = false;
};

struct OcclusionMapEntry {
  std::uint64_t hash = 0;        // of the beam
  std::uint64_t generation = 0;  // no two maps ever have the same
  OcclusionDepthMap map;
  bool seen = false;
};

struct LumaScene {
  struct Change {
    std::uint64_t geometry_hash;
    SpaceBox box;
  };

  std::unordered_map<std::uint64_t, LumaReceiver> receivers;
  // By projector, and by the number of its machine.
  std::map<std::pair<std::uint64_t, int>, OcclusionMapEntry> occlusion_maps;
  std::vector<Change> added;
  std::vector<Change> removed;
  std::vector<SpaceBox>
      dirty_boxes;  // where geometry has changed since the maps were last brought up to date
  std::uint64_t next_generation = 1;
  int maps_rebuilt = 0;  // last time
};

// Gives a receiver new triangles and remembers where something changed. No triangles: it is gone.
void ReplaceGeometry(LumaScene& scene, LumaReceiver& receiver, std::uint64_t owner,
                     std::vector<LumaTriangle> triangles);

// After all of them: what vanished in one place and is there again under another number has not changed.
void SettleGeometry(LumaScene& scene);

// Of the depth maps, along each side: both the viewport and renders use it.
inline constexpr int kOcclusionMapSize = 256;

// Every beam gets its depth map of `size` x `size`. The keys are the beams' projectors; those of one stack
// follow each other.
// Returns the generations of the maps. The beams refer to the scene's maps until the next call.
std::vector<std::uint64_t> UpdateOcclusionDepthMaps(LumaScene& scene, LumaBeamSet& beams,
                                                    std::span<const std::uint64_t> keys,
                                                    int size = kOcclusionMapSize);

}  // namespace halvo
