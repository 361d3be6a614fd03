#include "projectordatabase/catalogue/lookups.h"

#include <algorithm>
#include <limits>
#include <span>

namespace quern {
namespace {

using Position = ProjectorDatabase::Position;

template <class Row, class Key>
const Row* FindRow(const std::vector<Row>& rows, const ProjectorDatabase::OneIndex<Key>& index, Key key) {
  const auto found = index.find(key);
  return found == index.end() ? nullptr : &rows[found->second];
}

template <class Key>
std::span<const Position> PositionsOf(const ProjectorDatabase::ManyIndex<Key>& index, const Key& key) {
  const auto found = index.find(key);
  return found == index.end() ? std::span<const Position>() : found->second;
}

template <class Row, class Key>
std::vector<const Row*> FindRows(const std::vector<Row>& rows, const ProjectorDatabase::ManyIndex<Key>& index,
                                 const Key& key) {
  const std::span<const Position> positions = PositionsOf(index, key);
  std::vector<const Row*> found;
  found.reserve(positions.size());
  for (const Position position : positions) found.push_back(&rows[position]);
  return found;
}

template <class Row>
std::string_view FirstName(const Row& row, std::string_view otherwise) {
  if (!row.Label.empty()) return row.Label;
  return row.Ref.empty() ? otherwise : row.Ref;
}

}  // namespace

const LookupRow* FindBrand(const ProjectorDatabase& catalogue, RowId id) {
  return FindRow(catalogue.Brands, catalogue.index.brands, id);
}

const LookupRow* FindSeries(const ProjectorDatabase& catalogue, RowId id) {
  return FindRow(catalogue.Series, catalogue.index.series, id);
}

const LookupRow* FindChassisColor(const ProjectorDatabase& catalogue, RowId id) {
  return FindRow(catalogue.ChassisColor, catalogue.index.chassis_colors, id);
}

const LookupRow* FindLensMounting(const ProjectorDatabase& catalogue, RowId id) {
  return FindRow(catalogue.LensMounting, catalogue.index.lens_mountings, id);
}

const LookupRow* FindChipTechnology(const ProjectorDatabase& catalogue, RowId id) {
  return FindRow(catalogue.ChipTechnology, catalogue.index.chip_technologies, id);
}

const LookupRow* FindLampType(const ProjectorDatabase& catalogue, RowId id) {
  return FindRow(catalogue.LampType, catalogue.index.lamp_types, id);
}

const LookupRow* FindLensType(const ProjectorDatabase& catalogue, RowId id) {
  return FindRow(catalogue.LensType, catalogue.index.lens_types, id);
}

const LookupRow* FindAccessoryType(const ProjectorDatabase& catalogue, RowId id) {
  return FindRow(catalogue.AccessoryType, catalogue.index.accessory_types, id);
}

const LookupRow* FindFrameType(const ProjectorDatabase& catalogue, RowId id) {
  return FindRow(catalogue.FrameType, catalogue.index.frame_types, id);
}

const ProjectorRow* FindProjector(const ProjectorDatabase& catalogue, RowId id) {
  return FindRow(catalogue.Projectors, catalogue.index.projectors, id);
}

const LensRow* FindLens(const ProjectorDatabase& catalogue, RowId id) {
  return FindRow(catalogue.Lenses, catalogue.index.lenses, id);
}

const LensRelation* FindRelation(const ProjectorDatabase& catalogue, RowId projector, RowId lens) {
  return FindRow(catalogue.Relations, catalogue.index.relations, PairKey(projector, lens));
}

const AccessoryRow* FindAccessory(const ProjectorDatabase& catalogue, RowId id) {
  return FindRow(catalogue.Accessories, catalogue.index.accessories, id);
}

const AccessoryFrameRow* FindAccessoryFrame(const ProjectorDatabase& catalogue, RowId accessory) {
  return FindRow(catalogue.AccessoryFrame, catalogue.index.accessory_frames, accessory);
}

const PbrMaterialRow* FindPbrMaterial(const ProjectorDatabase& catalogue, RowId id) {
  return FindRow(catalogue.PbrMaterial, catalogue.index.materials, id);
}

std::vector<const RelationAccessoryRow*> AccessoriesOfRelation(const ProjectorDatabase& catalogue,
                                                               RowId projector, RowId lens) {
  return FindRows(catalogue.RelationAccessories, catalogue.index.relation_accessories,
                  PairKey(projector, lens));
}

std::vector<const ProjectorAccessoryRow*> AccessoriesOfProjector(const ProjectorDatabase& catalogue,
                                                                 RowId projector) {
  return FindRows(catalogue.ProjectorAccessories, catalogue.index.projector_accessories, projector);
}

std::vector<const AccessoryConflictRow*> ConflictsOfRelation(const ProjectorDatabase& catalogue,
                                                             RowId projector, RowId lens) {
  return FindRows(catalogue.RelationAccessoryConflict, catalogue.index.conflicts, PairKey(projector, lens));
}

std::vector<const Model3DMaterialRow*> MaterialSlotsOfModel(const ProjectorDatabase& catalogue,
                                                            const std::string& model_name) {
  return FindRows(catalogue.Model3DMaterial, catalogue.index.model_slots, model_name);
}

std::vector<const LensRow*> LensesOfProjector(const ProjectorDatabase& catalogue, RowId projector) {
  auto relations = FindRows(catalogue.Relations, catalogue.index.relations_of_projector, projector);
  std::ranges::stable_sort(relations, {}, &LensRelation::PriorityLensesRange);
  std::vector<const LensRow*> lenses;
  lenses.reserve(relations.size());
  for (const LensRelation* relation : relations) {
    if (const LensRow* lens = FindLens(catalogue, relation->IdLens)) lenses.push_back(lens);
  }
  return lenses;
}

const LensRelation* DefaultRelationOfProjector(const ProjectorDatabase& catalogue, RowId projector) {
  for (const Position position : PositionsOf(catalogue.index.relations_of_projector, projector)) {
    if (catalogue.Relations[position].IsDefault) return &catalogue.Relations[position];
  }
  return nullptr;
}

std::int32_t AccessoryConflictType(const ProjectorDatabase& catalogue, RowId projector, RowId lens,
                                   RowId accessory) {
  for (const Position position : PositionsOf(catalogue.index.conflicts, PairKey(projector, lens))) {
    const AccessoryConflictRow& conflict = catalogue.RelationAccessoryConflict[position];
    if (conflict.IdAccessory == accessory) return conflict.ConflictType;
  }
  return 0;
}

std::string_view DisplayName(const ProjectorRow& projector) {
  return FirstName(projector, "Projector");
}

std::string_view DisplayName(const LensRow& lens) {
  return FirstName(lens, "Lens");
}

std::string_view DisplayName(const AccessoryRow& accessory) {
  return FirstName(accessory, "Accessory");
}

RowId ParseId(std::string_view text) {
  RowId id = 0;
  for (const char c : text) {
    if (c < '0' || c > '9') return 0;
    const RowId digit = c - '0';
    if (id > (std::numeric_limits<RowId>::max() - digit) / 10) return 0;
    id = 10 * id + digit;
  }
  return id;
}

}  // namespace quern
