/*
 * Resets a catalogue and builds the lookup tables from ids to row positions. An index holds
 * positions, not pointers or copies, so it fits only the lists it was built from: after rows are
 * added, removed or reordered, IndexCatalogueRows must run again. ClearCatalogue comes before a
 * new filling and the indexing after it.
 */
#include "projectordatabase/catalogue/catalogue.h"

#include <functional>
#include <utility>

#include "projectordatabase/catalogue/models.h"

namespace quern {
namespace {

using Position = ProjectorDatabase::Position;

// A later row overwrites an earlier one with the same key. The key comes from a member pointer or
// a function, as std::invoke takes both.
template <class Row, class Key, class KeyOf>
void IndexOne(const std::vector<Row>& rows, ProjectorDatabase::OneIndex<Key>& index, KeyOf key_of) {
  index.reserve(rows.size());
  for (Position position = 0; position < rows.size(); ++position) {
    index[std::invoke(key_of, rows[position])] = position;
  }
}

template <class Row, class Key, class KeyOf>
void IndexMany(const std::vector<Row>& rows, ProjectorDatabase::ManyIndex<Key>& index, KeyOf key_of) {
  for (Position position = 0; position < rows.size(); ++position) {
    index[std::invoke(key_of, rows[position])].push_back(position);
  }
}

}  // namespace

ProjectorDatabase::ProjectorDatabase(std::filesystem::path database_path)
    : path(std::move(database_path)), model_cache(std::make_shared<Model3DCache>()) {}

void ClearCatalogue(ProjectorDatabase& catalogue) {
  // Starting from a new object resets every other field, also one added later, without a list of
  // them here.
  ProjectorDatabase cleared(std::move(catalogue.path));
  cleared.model_cache = std::move(catalogue.model_cache);
  catalogue = std::move(cleared);
}

void IndexCatalogueRows(ProjectorDatabase& catalogue) {
  // Filled apart and moved in at the end, so old entries vanish and a second call doesn't append
  // positions twice.
  ProjectorDatabase::Indexes index;
  IndexOne(catalogue.Brands, index.brands, &LookupRow::id);
  IndexOne(catalogue.ChassisColor, index.chassis_colors, &LookupRow::id);
  IndexOne(catalogue.LensMounting, index.lens_mountings, &LookupRow::id);
  IndexOne(catalogue.Series, index.series, &LookupRow::id);
  IndexOne(catalogue.ChipTechnology, index.chip_technologies, &LookupRow::id);
  IndexOne(catalogue.LampType, index.lamp_types, &LookupRow::id);
  IndexOne(catalogue.LensType, index.lens_types, &LookupRow::id);
  IndexOne(catalogue.AccessoryType, index.accessory_types, &LookupRow::id);
  IndexOne(catalogue.FrameType, index.frame_types, &LookupRow::id);

  // Projector 3 with lens 7 gives 3 * 2^32 + 7 = 12884901895, one number for the pair.
  const auto pair_of = [](const auto& row) { return PairKey(row.IdProjector, row.IdLens); };
  IndexOne(catalogue.Projectors, index.projectors, &ProjectorRow::IdProjector);
  IndexOne(catalogue.Lenses, index.lenses, &LensRow::IdLens);
  IndexOne(catalogue.Relations, index.relations, pair_of);
  IndexMany(catalogue.Relations, index.relations_of_projector, &LensRelation::IdProjector);

  IndexOne(catalogue.Accessories, index.accessories, &AccessoryRow::IdAccessory);
  IndexMany(catalogue.RelationAccessories, index.relation_accessories, pair_of);
  IndexMany(catalogue.ProjectorAccessories, index.projector_accessories, &ProjectorAccessoryRow::IdProjector);
  IndexOne(catalogue.AccessoryFrame, index.accessory_frames, &AccessoryFrameRow::IdAccessory);
  IndexMany(catalogue.RelationAccessoryConflict, index.conflicts, pair_of);

  IndexOne(catalogue.PbrMaterial, index.materials, &PbrMaterialRow::IdPbrMaterial);
  IndexMany(catalogue.Model3DMaterial, index.model_slots, &Model3DMaterialRow::Model3DName);
  catalogue.index = std::move(index);
}

}  // namespace quern
