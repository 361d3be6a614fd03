/*
 * Checks the import of a catalogue from JSON text. Text that is no object has to be refused with a
 * message and a status, and one mixed document shows which keys each table reads and how odd,
 * missing or oversized values are converted.
 */
#include "projectordatabase/catalogue/catalogue_json.h"

#include <gtest/gtest.h>

#include <limits>

#include "projectordatabase/catalogue/lookups.h"

namespace quern {
namespace {

TEST(CatalogueJson, RefusesWhatIsNoObject) {
  for (const char* text : {"[]", "5", "{", ""}) {
    ProjectorDatabase catalogue("x.db");
    std::string message;
    EXPECT_FALSE(ImportCatalogueJson(catalogue, text, &message)) << text;
    EXPECT_EQ(message, "not a JSON object");
    EXPECT_EQ(catalogue.status, 1);
    EXPECT_FALSE(catalogue.loaded);
  }
}

TEST(CatalogueJson, ReadsRowsByTheirOwnKeys) {
  ProjectorDatabase catalogue("x.db");
  ASSERT_TRUE(ImportCatalogueJson(catalogue, R"({
    "brands":[{"id_brand":3,"label":"Aurivex"},7],
    "series":[{"id_serie":2,"id_brand":3}],
    "chip_technologies":[{"id_chip_technology":4,"label":"DLP"}],
    "projectors":[{"id_projector":"12","contrast_ratio":2000.9,"chip_technology":4,"lamp_type":true,
                   "has_quad_pixel_drive":"1","label":-12.9,"hauteur_stack_sf":0.5},
                  {"id_projector":"abc","has_quad_pixel_drive":"yes","matrix_h":1e12}],
    "lenses":[{"id_lens":5,"id_brand":3},{"id_lens":6,"brand":3}],
    "relations":[{"id_projo":12,"id_lens":5,"priority_lenses_range":-2,"is_default":true}],
    "accessories":[{"id_accessory":1}]})"));
  EXPECT_TRUE(catalogue.loaded);
  EXPECT_TRUE(catalogue.path.empty());
  // The bare 7 in the array is no object and is skipped.
  EXPECT_EQ(catalogue.Brands.size(), 1u);
  EXPECT_EQ(FindSeries(catalogue, 2)->parent_id, 3);

  const ProjectorRow* projector = FindProjector(catalogue, 12);
  ASSERT_NE(projector, nullptr);
  // Fractions are cut towards zero and not rounded, here as in the label, where -12.9 becomes -12.
  EXPECT_EQ(projector->ContrastRatio, 2000);
  // The row keeps this id as text although the document has a number, hence ParseId before the
  // lookup.
  EXPECT_EQ(FindChipTechnology(catalogue, ParseId(projector->IdChipTechnology))->Label, "DLP");
  EXPECT_EQ(projector->IdLampType, "");
  EXPECT_TRUE(projector->HasQuadPixelDrive);
  EXPECT_EQ(projector->Label, "-12");
  EXPECT_EQ(projector->StackHeightWNF, 0.5);
  // Missing keys leave a default that depends on the field: -1 for the weight, 0 for the width.
  EXPECT_EQ(projector->Weight, -1);
  EXPECT_EQ(projector->Width, 0);
  // An id of abc is no number and is read as 0, so the second projector is found there.
  ASSERT_NE(FindProjector(catalogue, 0), nullptr);
  EXPECT_FALSE(FindProjector(catalogue, 0)->HasQuadPixelDrive);
  // 1e12 is beyond 32 bits and is expected as the lowest value, not the highest.
  EXPECT_EQ(FindProjector(catalogue, 0)->MatrixH, std::numeric_limits<std::int32_t>::min());

  // Lenses name their brand under the key brand; id_brand, as in lens 5, is not read and leaves 0.
  EXPECT_EQ(FindLens(catalogue, 5)->IdBrand, 0);
  EXPECT_EQ(FindLens(catalogue, 6)->IdBrand, 3);
  ASSERT_NE(FindRelation(catalogue, 12, 5), nullptr);
  EXPECT_EQ(FindRelation(catalogue, 12, 5)->PriorityLensesRange, -2);
  EXPECT_EQ(FindRelation(catalogue, 12, 5)->LuminosityLossW, -1);
  EXPECT_TRUE(AccessoryRows(catalogue).empty());
}

}  // namespace
}  // namespace quern
