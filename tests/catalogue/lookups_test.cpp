/*
 * Checks the lookups on catalogues put together by hand, without any file. A test fills the row
 * lists, calls IndexCatalogueRows and only then searches, since the lookups rely on what that call
 * builds. Results are pointers to the catalogue's own rows, or nullptr where nothing fits, so a
 * catalogue must outlive what was found in it.
 */
#include "projectordatabase/catalogue/lookups.h"

#include <gmock/gmock.h>

namespace quern {
namespace {

using testing::ElementsAre;
using testing::Field;
using testing::IsEmpty;
using testing::Pointee;

LensRelation Relation(RowId projector, RowId lens, std::int32_t priority, bool is_default = false) {
  LensRelation relation;
  relation.IdProjector = projector;
  relation.IdLens = lens;
  relation.PriorityLensesRange = priority;
  relation.IsDefault = is_default;
  return relation;
}

// Leaves the catalogue without an index, so that a test can add its relations first and index
// everything at once.
ProjectorDatabase WithLenses(std::initializer_list<RowId> lenses) {
  ProjectorDatabase catalogue("");
  for (const RowId id : lenses) catalogue.Lenses.emplace_back().IdLens = id;
  return catalogue;
}

TEST(Lookups, AnEmptyCatalogueHasNothing) {
  // Never loaded and never indexed: the lookups must cope with that too, and a conflict type of 0
  // means no conflict.
  const ProjectorDatabase catalogue("somewhere.db");
  EXPECT_EQ(DatabaseStatus(catalogue), 0);
  EXPECT_EQ(DatabaseSchemaVersion(catalogue), (SchemaVersion{1, 0}));
  EXPECT_EQ(FindProjector(catalogue, 0), nullptr);
  EXPECT_EQ(FindRelation(catalogue, 1, 1), nullptr);
  EXPECT_EQ(DefaultRelationOfProjector(catalogue, 1), nullptr);
  EXPECT_THAT(LensesOfProjector(catalogue, 1), IsEmpty());
  EXPECT_THAT(MaterialSlotsOfModel(catalogue, "body"), IsEmpty());
  EXPECT_EQ(AccessoryConflictType(catalogue, 1, 1, 1), 0);
}

TEST(Lookups, LensesComeByPriorityAndSkipMissingRows) {
  ProjectorDatabase catalogue = WithLenses({3, 5, 7});
  // Lens 7 comes first with its priority of -1, then 3 and 5, which share 0. Lens 4 has a relation
  // but no row of its own, so the list skips it while FindRelation still finds the relation. The
  // last relation belongs to another projector.
  catalogue.Relations = {Relation(1, 3, 0), Relation(1, 4, 0), Relation(1, 5, 0), Relation(1, 7, -1),
                         Relation(2, 3, 9)};
  IndexCatalogueRows(catalogue);
  EXPECT_THAT(LensesOfProjector(catalogue, 1),
              ElementsAre(Pointee(Field(&LensRow::IdLens, 7)), Pointee(Field(&LensRow::IdLens, 3)),
                          Pointee(Field(&LensRow::IdLens, 5))));
  EXPECT_NE(FindRelation(catalogue, 1, 4), nullptr);
  EXPECT_EQ(FindRelation(catalogue, 2, 5), nullptr);
}

TEST(Lookups, TheFirstFlaggedRelationIsTheDefault) {
  ProjectorDatabase catalogue = WithLenses({2, 4, 9});
  // Lens 4 wins although lens 9 is flagged too and has the lower priority: priority orders the
  // list of lenses but does not choose the default.
  catalogue.Relations = {Relation(1, 2, 0), Relation(1, 4, 5, true), Relation(1, 9, 0, true)};
  IndexCatalogueRows(catalogue);
  ASSERT_NE(DefaultRelationOfProjector(catalogue, 1), nullptr);
  EXPECT_EQ(DefaultRelationOfProjector(catalogue, 1)->IdLens, 4);
}

TEST(Lookups, NegativeIdsStayApart) {
  ProjectorDatabase catalogue("");
  // If both ids were packed into one number and the sign of the lens spread into the projector's
  // half, (1, -2) and (0, -2) would share a key.
  catalogue.Relations = {Relation(-1, 2, 10), Relation(1, 2, 20), Relation(1, -2, 30), Relation(0, -2, 40)};
  IndexCatalogueRows(catalogue);
  for (const LensRelation& relation : catalogue.Relations) {
    // Compares addresses, so a copy or another row with equal values would not do.
    EXPECT_EQ(FindRelation(catalogue, relation.IdProjector, relation.IdLens), &relation);
  }
}

TEST(Lookups, OfRowsThatShareAnIdTheLastIsFound) {
  ProjectorDatabase catalogue("");
  for (const char* label : {"first", "second"}) catalogue.Brands.push_back({.id = 8, .Label = label});
  IndexCatalogueRows(catalogue);
  EXPECT_EQ(FindBrand(catalogue, 8)->Label, "second");
  // The earlier row is hidden from the lookup but stays in the list.
  EXPECT_EQ(BrandRows(catalogue).size(), 2u);
}

TEST(Lookups, ConflictsBelongToOneAccessoryOfOnePair) {
  ProjectorDatabase catalogue("");
  // Projector, lens, accessory and conflict type, in that order.
  catalogue.RelationAccessoryConflict = {{1, 2, 3, 1}, {1, 2, 4, 2}};
  IndexCatalogueRows(catalogue);
  EXPECT_EQ(AccessoryConflictType(catalogue, 1, 2, 4), 2);
  EXPECT_EQ(AccessoryConflictType(catalogue, 1, 2, 5), 0);
  EXPECT_EQ(AccessoryConflictType(catalogue, 2, 2, 4), 0);
  EXPECT_EQ(ConflictsOfRelation(catalogue, 1, 2).size(), 2u);
}

TEST(Lookups, ClearingKeepsThePathAndTheModels) {
  ProjectorDatabase catalogue = WithLenses({1});
  catalogue.path = "here.db";
  catalogue.loaded = true;
  catalogue.status = 2;
  catalogue.schema = {2, 0};
  IndexCatalogueRows(catalogue);
  const auto models = catalogue.model_cache;
  ClearCatalogue(catalogue);
  EXPECT_EQ(catalogue.path, "here.db");
  // The same cache object, not an equal one, so models already parsed stay usable.
  EXPECT_EQ(catalogue.model_cache, models);
  EXPECT_FALSE(catalogue.loaded);
  EXPECT_EQ(catalogue.status, 0);
  EXPECT_EQ(catalogue.schema, SchemaVersion{});
  // The index must go with the rows; a leftover entry would point to a lens that no longer exists.
  EXPECT_EQ(FindLens(catalogue, 1), nullptr);
}

TEST(ParseId, TakesDigitsOnly) {
  // Anything but digits gives 0, be it a sign, a space or a trailing letter. 2147483647 is the
  // largest 32-bit id; one more gives 0 instead of wrapping round to a negative id.
  const struct {
    const char* text;
    RowId id;
  } cases[] = {{"", 0},
               {"-1", 0},
               {" 1", 0},
               {"1.0", 0},
               {"007", 7},
               {"12x", 0},
               {"2147483647", 2147483647},
               {"2147483648", 0},
               {"99999999999", 0}};
  for (const auto& c : cases) EXPECT_EQ(ParseId(c.text), c.id) << c.text;
}

}  // namespace
}  // namespace quern
