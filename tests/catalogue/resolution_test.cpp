/*
 * Checks which lens, model zones and materials end up being shown for a projector. The fixture
 * builds a catalogue in memory: materials go into its table, parsed models straight into its
 * cache, so no model files are needed. Lens indexes the rows and resolves a lens row that isn't
 * itself in the catalogue. The statuses matter as much as the ids, since they say why a result was
 * chosen.
 */
#include "projectordatabase/catalogue/resolution.h"

#include <gmock/gmock.h>

#include "projectordatabase/catalogue/models.h"

namespace quern {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class ResolutionTest : public testing::Test {
 protected:
  void AddMaterial(RowId id, const char* label) {
    PbrMaterialRow& material = catalogue_.PbrMaterial.emplace_back();
    material.IdPbrMaterial = id;
    material.Label = label;
  }

  // Each entry of face_materials is the index of a slot for the face at the same position. The
  // number of faces is given separately so that a test can make the two disagree.
  void AddModel(const std::string& name, std::vector<std::string> slots,
                std::vector<std::int32_t> face_materials, std::size_t faces) {
    auto model = std::make_unique<ParsedModel3D>();
    model->material_names = std::move(slots);
    model->face_materials = std::move(face_materials);
    model->faces.resize(faces);
    catalogue_.model_cache->models[name] = std::move(model);
  }

  // Indexing on every call lets a test add materials between two calls and have them count. An own
  // material of 0 means none.
  ResolvedPart Lens(const std::string& model, bool projecting, RowId own_material = 0) {
    IndexCatalogueRows(catalogue_);
    LensRow lens;
    lens.Model3DName = model;
    lens.IdPbrMaterial = own_material;
    return LensModelInfo(catalogue_, lens, projecting);
  }

  ProjectorDatabase catalogue_{""};
};

// Projector 1 has lens 10 and the default 11, projector 2 has no relations, and the default of
// projector 3 is lens 99, which has no row.
TEST_F(ResolutionTest, ChoosesTheLensThatApplies) {
  for (const RowId id : {1, 2, 3}) catalogue_.Projectors.emplace_back().IdProjector = id;
  for (const RowId id : {10, 11}) catalogue_.Lenses.emplace_back().IdLens = id;
  catalogue_.Relations.resize(4);
  catalogue_.Relations[0].IdProjector = 1;
  catalogue_.Relations[0].IdLens = 10;
  catalogue_.Relations[1].IdProjector = 1;
  catalogue_.Relations[1].IdLens = 11;
  catalogue_.Relations[1].IsDefault = true;
  catalogue_.Relations[2].IdProjector = 3;
  catalogue_.Relations[2].IdLens = 99;
  catalogue_.Relations[2].IsDefault = true;
  IndexCatalogueRows(catalogue_);

  // An existing lens is kept even when unrelated, as for 2 and 10. One that doesn't exist gives
  // way to the default, 50 to 11, but where there is no default its id is still reported, with
  // found false. The default 99 is likewise reported though it can't be found.
  const struct {
    RowId projector, lens, resolved;
    LensStatus status;
    bool found;
  } cases[] = {
      {7, 10, 0, LensStatus::kNoProjector, false},
      {1, 10, 10, LensStatus::kRelated, true},
      {1, 0, 11, LensStatus::kDefault, true},
      {1, 50, 11, LensStatus::kDefaultInstead, true},
      {2, 10, 10, LensStatus::kUnrelatedKept, true},
      {2, 0, 0, LensStatus::kNoDefault, false},
      {2, 50, 50, LensStatus::kNotInTheCatalogue, false},
      {3, 0, 99, LensStatus::kNotInTheCatalogue, false},
  };
  for (const auto& c : cases) {
    const auto resolution = ResolveProjectorLens(catalogue_, c.projector, c.lens, false);
    EXPECT_EQ(resolution.resolved_lens_id, c.resolved) << c.projector << ", " << c.lens;
    EXPECT_EQ(resolution.lens_status, c.status) << c.projector << ", " << c.lens;
    EXPECT_EQ(resolution.lens_found, c.found) << c.projector << ", " << c.lens;
  }
}

// Faces 0 and 1 use the slot "LensOn" and face 2 uses "LensOff". The other four have no zone that
// applies: face 3 lies in "Body", which has no rule, face 4 points past the slots, face 5 at a
// slot without a name, and face 6 at none. The nameless slot gets no zone, which leaves three.
TEST_F(ResolutionTest, ZonesOfALensLightUp) {
  AddMaterial(1, "LensBody");
  AddMaterial(2, "LensOff");
  AddMaterial(3, "LensOn");
  AddModel("lens", {"LensOn", "Body", "", "LensOff"}, {0, 0, 3, 1, 7, 2, -1}, 7);

  const ResolvedPart lit = Lens("lens", true);
  EXPECT_EQ(lit.part_status, PartStatus::kZoned);
  EXPECT_EQ(lit.material_status, MaterialStatus::kByZone);
  EXPECT_EQ(lit.unzoned_face_count, 4);
  ASSERT_EQ(lit.zones.size(), 3u);
  EXPECT_EQ(lit.zones[0].status, ZoneStatus::kLit);
  EXPECT_EQ(lit.zones[0].material_id, 3);
  EXPECT_EQ(lit.zones[1].status, ZoneStatus::kWithoutRule);
  EXPECT_EQ(lit.zones[1].face_count, 1);
  // The slot "LensOff" takes the material LensBody, while "LensOn" takes LensOn when projecting
  // and LensOff otherwise.
  EXPECT_EQ(lit.zones[2].status, ZoneStatus::kAtRest);
  EXPECT_EQ(lit.zones[2].material_id, 1);
  EXPECT_EQ(Lens("lens", false).zones[0].material_id, 2);

  // Only zones that apply form a group, so the one for "Body" is missing and the second group is
  // that of "LensOff".
  const auto groups = CollectSlotFaceGroups(lit, *GetModel3D(catalogue_, "lens"));
  ASSERT_EQ(groups.size(), 2u);
  EXPECT_THAT(groups[0].faces, ElementsAre(0, 1));
  EXPECT_EQ(FaceGroupMaterialId(groups[0], true), 3);
  EXPECT_EQ(FaceGroupMaterialId(groups[1], true), 1);
  EXPECT_THAT(groups[1].faces, ElementsAre(2));
}

// A material with id 0 doesn't count even though its name fits, so the glass falls back to LensOff
// while projecting and the status says at rest. With no LensBody the body has id 0.
TEST_F(ResolutionTest, WithoutALitMaterialALensLooksAsAtRest) {
  AddMaterial(0, "LensOn");
  AddMaterial(2, "LensOff");
  AddModel("lens", {"LensOn"}, {0}, 1);
  const ResolvedPart lens = Lens("lens", true);
  EXPECT_EQ(lens.zones[0].status, ZoneStatus::kAtRest);
  EXPECT_EQ(lens.zones[0].material_id, 2);
  EXPECT_EQ(LensMaterialIds(catalogue_, true).glass, 2);
  EXPECT_EQ(LensMaterialIds(catalogue_, true).body, 0);
}

// The catalogue has no materials at all. The zone still counts as applied, so the lens isn't
// treated as one whole part.
TEST_F(ResolutionTest, AZoneWithoutMaterialStillApplies) {
  AddModel("lens", {"LensOff"}, {0}, 1);
  const ResolvedPart lens = Lens("lens", false);
  EXPECT_EQ(lens.zones[0].status, ZoneStatus::kMaterialMissing);
  EXPECT_TRUE(lens.zones[0].applied);
  EXPECT_EQ(lens.material_status, MaterialStatus::kByZone);
}

// In "unused" the faces point at 5 and -1, so the known slot has no face. In "short list" three
// entries stand against four faces; the list is then disregarded as a whole and all four count as
// unzoned, not just the last.
TEST_F(ResolutionTest, SaysWhyALensHasNoZones) {
  AddModel("empty names", {"", ""}, {0}, 1);
  AddModel("unused", {"LensOn", "Body"}, {5, -1}, 2);
  AddModel("short list", {"LensOn"}, {0, 0, 0}, 4);
  AddModel("no faces", {"LensOn"}, {}, 0);
  // A null entry is a model known to the cache that has no data, and it resolves like a missing
  // one.
  catalogue_.model_cache->models["missing"] = nullptr;
  auto preset = std::make_unique<ParsedModel3D>();
  preset->procedural = true;
  catalogue_.model_cache->models["procedural"] = std::move(preset);

  const struct {
    const char* model;
    PartStatus status;
    std::int32_t unzoned;
  } cases[] = {{"", PartStatus::kWithoutSlots, 0},
               {"empty names", PartStatus::kWithoutSlots, 1},
               {"unused", PartStatus::kNoZoneApplies, 2},
               {"short list", PartStatus::kNoFaceMaterials, 4},
               {"no faces", PartStatus::kNoFaceMaterials, 0},
               {"missing", PartStatus::kNoModel, 0},
               {"procedural", PartStatus::kProcedural, 0}};
  for (const auto& c : cases) {
    const ResolvedPart lens = Lens(c.model, false);
    EXPECT_EQ(lens.part_status, c.status) << c.model;
    EXPECT_EQ(lens.unzoned_face_count, c.unzoned) << c.model;
    EXPECT_EQ(lens.material_status, MaterialStatus::kNotFound) << c.model;
  }
}

// The order of the steps matters: once LensBody exists it takes precedence over any own material,
// so the own ones are tried first. Material 5 exists without a name and material 6 doesn't exist,
// which gives different statuses.
TEST_F(ResolutionTest, AWholeLensTakesTheBodyMaterialBeforeItsOwn) {
  AddMaterial(4, "Glass");
  AddMaterial(5, "");
  EXPECT_EQ(Lens("", false, 4).material_status, MaterialStatus::kOwn);
  EXPECT_EQ(Lens("", false, 4).material_id, 4);
  EXPECT_EQ(Lens("", false, 5).material_status, MaterialStatus::kOwnUnnamed);
  EXPECT_EQ(Lens("", false, 6).material_status, MaterialStatus::kNotFound);
  AddMaterial(7, "LensBody");
  EXPECT_EQ(Lens("", false, 4).material_status, MaterialStatus::kLensBody);
  EXPECT_EQ(Lens("", false, 4).material_id, 7);
}

// Zones are for lenses: the box has a slot called "LensOn", yet it is resolved as a part without
// slots. A missing or nameless material yields id 0, and the status tells the two apart.
TEST_F(ResolutionTest, AccessoriesNeedANamedMaterial) {
  AddMaterial(4, "Steel");
  AddMaterial(5, "");
  AddModel("box", {"LensOn"}, {0}, 1);
  IndexCatalogueRows(catalogue_);
  const struct {
    RowId material, resolved;
    MaterialStatus status;
  } cases[] = {{4, 4, MaterialStatus::kUsed},
               {0, 0, MaterialStatus::kNone},
               {9, 0, MaterialStatus::kMissing},
               {5, 0, MaterialStatus::kUnnamed}};
  for (const auto& c : cases) {
    AccessoryRow accessory;
    accessory.IdPbrMaterial = c.material;
    accessory.Model3DName = "box";
    const ResolvedPart part = AccessoryModelInfo(catalogue_, accessory);
    EXPECT_EQ(part.material_id, c.resolved);
    EXPECT_EQ(part.material_status, c.status);
    EXPECT_TRUE(part.has_mesh);
    EXPECT_EQ(part.part_status, PartStatus::kWithoutSlots);
    EXPECT_THAT(part.zones, IsEmpty());
  }
}

}  // namespace
}  // namespace quern
