/*
 * Hashes the bytes of a node's marker with 64-bit FNV-1a; a default marker gives the start value,
 * not the 0 of a null node.
 */
#include "scene/marker_hash.h"

namespace halvo {

std::uint64_t ObjectMarkerHash(const host::Node* node) {
  if (!node) return 0;
  std::uint64_t hash = 0xCBF29CE484222325;
  if (node->GetMarker() == host::Marker()) return hash;
  for (const std::uint8_t byte : node->GetMarker()) hash = (hash ^ byte) * 0x100000001B3;
  return hash;
}

}  // namespace halvo
