// The beams and the obstacles of a document, as the luma map reads them.
#pragma once

#include <cstdint>
#include <vector>

#include "host/document.h"
#include "rules/light/luma_scene.h"
#include "rules/light/luma_tiles.h"
#include "rules/light/word_hash.h"

namespace halvo {

// The beams of all machines that light the scene. The keys, side by side with the frustums, are the numbers
// of their projectors.
struct LumaBeams {
  LumaBeamSet set;
  std::vector<std::uint64_t> keys;
};
LumaBeams CollectLumaBeams(const host::Document& document);

// An object that may be lit: none of the projectors themselves.
struct LumaReceiverRecord {
  const host::PolygonObject* mesh = nullptr;
  std::uint64_t geometry_hash = 0;
};

// Brings the scene's geometry up to date, and adds to the hash whatever it depends on. Light probes neither
// cast shadows nor are lit.
std::vector<LumaReceiverRecord> RefreshLumaReceivers(LumaScene& scene, const host::Document& document,
                                                     WordHash& scene_hash);

std::vector<LumaPolygon> LumaPolygonsOf(const std::vector<LumaReceiverRecord>& receivers);

}  // namespace halvo
