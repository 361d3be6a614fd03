// Reading a loaded catalogue. Nothing here fails: a row that isn't there is a null pointer, a list that isn't
// there is empty. The rows live as long as the catalogue.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "projectordatabase/catalogue/catalogue.h"

namespace quern {

inline std::int32_t DatabaseStatus(const ProjectorDatabase& catalogue) {
  return catalogue.status;
}
inline SchemaVersion DatabaseSchemaVersion(const ProjectorDatabase& catalogue) {
  return catalogue.schema;
}
inline const auto& BrandRows(const ProjectorDatabase& catalogue) {
  return catalogue.Brands;
}
inline const auto& ProjectorRows(const ProjectorDatabase& catalogue) {
  return catalogue.Projectors;
}
inline const auto& LensRows(const ProjectorDatabase& catalogue) {
  return catalogue.Lenses;
}
inline const auto& AccessoryRows(const ProjectorDatabase& catalogue) {
  return catalogue.Accessories;
}

const LookupRow* FindBrand(const ProjectorDatabase& catalogue, RowId id);
const LookupRow* FindSeries(const ProjectorDatabase& catalogue, RowId id);
const LookupRow* FindChassisColor(const ProjectorDatabase& catalogue, RowId id);
const LookupRow* FindLensMounting(const ProjectorDatabase& catalogue, RowId id);
const LookupRow* FindChipTechnology(const ProjectorDatabase& catalogue, RowId id);
const LookupRow* FindLampType(const ProjectorDatabase& catalogue, RowId id);
const LookupRow* FindLensType(const ProjectorDatabase& catalogue, RowId id);
const LookupRow* FindAccessoryType(const ProjectorDatabase& catalogue, RowId id);
const LookupRow* FindFrameType(const ProjectorDatabase& catalogue, RowId id);

const ProjectorRow* FindProjector(const ProjectorDatabase& catalogue, RowId id);
const LensRow* FindLens(const ProjectorDatabase& catalogue, RowId id);
const LensRelation* FindRelation(const ProjectorDatabase& catalogue, RowId projector, RowId lens);
const AccessoryRow* FindAccessory(const ProjectorDatabase& catalogue, RowId id);
const AccessoryFrameRow* FindAccessoryFrame(const ProjectorDatabase& catalogue, RowId accessory);
const PbrMaterialRow* FindPbrMaterial(const ProjectorDatabase& catalogue, RowId id);

// Lists in the order of the rows: ascending accessory ids, ascending slots. Each call makes a new list.
std::vector<const RelationAccessoryRow*> AccessoriesOfRelation(const ProjectorDatabase& catalogue,
                                                               RowId projector, RowId lens);
std::vector<const ProjectorAccessoryRow*> AccessoriesOfProjector(const ProjectorDatabase& catalogue,
                                                                 RowId projector);
std::vector<const AccessoryConflictRow*> ConflictsOfRelation(const ProjectorDatabase& catalogue,
                                                             RowId projector, RowId lens);
std::vector<const Model3DMaterialRow*> MaterialSlotsOfModel(const ProjectorDatabase& catalogue,
                                                            const std::string& model_name);

// In the order in which menus show them: by priority, then by id.
std::vector<const LensRow*> LensesOfProjector(const ProjectorDatabase& catalogue, RowId projector);

const LensRelation* DefaultRelationOfProjector(const ProjectorDatabase& catalogue, RowId projector);

// 1 shadows the beam, 2 collides with the body, 0 none.
std::int32_t AccessoryConflictType(const ProjectorDatabase& catalogue, RowId projector, RowId lens,
                                   RowId accessory);

// Empty without a row.
inline std::string LabelOf(const LookupRow* row) {
  return row ? row->Label : std::string();
}

// How lists show a row: by its label, else by its reference, else by what it is.
std::string_view DisplayName(const ProjectorRow& projector);
std::string_view DisplayName(const LensRow& lens);
std::string_view DisplayName(const AccessoryRow& accessory);

// An id in decimal text; 0 when the text holds anything but digits, or more than an id can hold.
RowId ParseId(std::string_view text);

}  // namespace quern
