// The luma map over the surfaces of a scene: cells with the illuminance at their corners, small where the
// light changes. Surfaces are cut into tiles, and what lies in the same light as before is taken from there.
//
// The cells lie on the surfaces: whoever draws them brings them forward, towards the eye.
//
// Places are in the scene's centimetres; beams are in metres, as everywhere.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <span>
#include <unordered_map>
#include <vector>

#include "rules/light/luma_beams.h"

namespace halvo {

struct LumaPolygon {
  std::array<Vector3D, 4> corners;  // a triangle repeats its third one
  std::uint64_t surface_hash = 0;   // of the object that it belongs to
  std::int32_t index = 0;           // in that object
};

struct LumaDetail {
  double cell_size = 10;  // of the unrefined cells
  int refinement = 2;     // how often a cell may be quartered
  bool show_unlit = false;

  friend bool operator==(const LumaDetail&, const LumaDetail&) = default;
};

struct LumaSample {
  Vector3D place;
  double lux = 0;
};
// Around its border: clockwise as seen from the side that the light is on. A triangle repeats its last
// corner.
using LumaCell = std::array<LumaSample, 4>;

// The budgets of one map.
inline constexpr std::size_t kLumaGridPoints = 220000;
inline constexpr std::int64_t kLumaSamples = 400000;
inline constexpr std::int64_t kLumaCells = 160000;

struct LumaTileResult {
  std::uint64_t hash = 0;  // of everything that it depends on
  std::int64_t samples = 0;
  bool partial = false;  // a budget kept it from being refined
  double peak = 0;       // the most light
  std::vector<LumaCell> cells = {};
};

struct LumaMap {
  std::vector<std::shared_ptr<const LumaTileResult>> tiles;
  bool partial = false;  // coarser than asked
  std::int64_t samples = 0;
  std::size_t cells = 0;
  std::size_t measured_tiles = 0;  // the others were known

  // The same tiles by what identifies them, for the next map.
  std::unordered_map<std::uint64_t, std::shared_ptr<const LumaTileResult>> known;
};

// Replaces the map by one of the given surfaces. Each beam comes with a hash of its light, shadows included.
void BuildLumaMap(LumaMap& map, std::span<const LumaPolygon> polygons, const LumaBeamSet& beams,
                  std::span<const std::uint64_t> beam_hashes, const LumaDetail& detail);

}  // namespace halvo
