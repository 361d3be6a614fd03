// The projector catalogue in memory: filled once by a loader, then only read, by any thread.
#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "projectordatabase/install/manifest.h"
#include "projectordatabase/records/rows.h"

namespace quern {

struct Model3DCache;

// The key of a projector and lens pair.
constexpr std::uint64_t PairKey(RowId projector, RowId lens) {
  return static_cast<std::uint64_t>(static_cast<std::int64_t>(projector)) << 32 |
         static_cast<std::uint32_t>(lens);
}

struct ProjectorDatabase {
  using Position = std::uint32_t;
  template <class Key>
  using OneIndex = std::unordered_map<Key, Position>;  // of rows that share a key, the last one
  template <class Key>
  using ManyIndex = std::unordered_map<Key, std::vector<Position>>;  // in the order of the rows

  explicit ProjectorDatabase(std::filesystem::path database_path);

  std::filesystem::path path;
  DatabaseManifest manifest;
  bool loaded = false;
  std::int32_t status = 0;  // read it through DatabaseStatus
  SchemaVersion schema;
  std::string damage;  // empty unless a table broke off while it was read: then its rows from there on lack

  std::vector<LookupRow> Brands;
  std::vector<LookupRow> Series;
  std::vector<LookupRow> ChassisColor;
  std::vector<LookupRow> LensMounting;
  std::vector<LookupRow> ChipTechnology;
  std::vector<LookupRow> LampType;
  std::vector<LookupRow> LensType;
  std::vector<LookupRow> AccessoryType;
  std::vector<LookupRow> FrameType;
  std::vector<ProjectorRow> Projectors;
  std::vector<LensRow> Lenses;
  std::vector<LensRelation> Relations;
  std::vector<AccessoryRow> Accessories;
  std::vector<RelationAccessoryRow> RelationAccessories;
  std::vector<ProjectorAccessoryRow> ProjectorAccessories;
  std::vector<AccessoryFrameRow> AccessoryFrame;
  std::vector<AccessoryConflictRow> RelationAccessoryConflict;
  std::vector<PbrMaterialRow> PbrMaterial;
  std::vector<Model3DMaterialRow> Model3DMaterial;

  // Positions of rows in the lists above; IndexCatalogueRows builds them.
  struct Indexes {
    OneIndex<RowId> brands, series, chassis_colors, lens_mountings, chip_technologies, lamp_types, lens_types,
        accessory_types, frame_types;
    OneIndex<RowId> projectors, lenses;
    OneIndex<std::uint64_t> relations;
    ManyIndex<RowId> relations_of_projector;
    OneIndex<RowId> accessories;
    ManyIndex<std::uint64_t> relation_accessories;
    ManyIndex<RowId> projector_accessories;
    OneIndex<RowId> accessory_frames;
    ManyIndex<std::uint64_t> conflicts;
    OneIndex<RowId> materials;
    ManyIndex<std::string> model_slots;
  } index;

  std::shared_ptr<Model3DCache> model_cache;
};

// Puts everything but the path and the model cache back to how a new catalogue has it.
void ClearCatalogue(ProjectorDatabase& catalogue);

// Builds the indexes anew from the lists; both fillers call it last.
void IndexCatalogueRows(ProjectorDatabase& catalogue);

}  // namespace quern
