/*
 * Checks how a database file becomes a catalogue in memory, whatever the age or state of the file.
 * Most tests write a small database with SQL through Load, which hands it to LoadFile; damaged and
 * encrypted files are written as bytes and go to LoadFile directly. The tables of older files are
 * imitated by leaving out or renaming columns, and the tests fix what each missing value turns
 * into. The database key is set apart from any catalogue, so it is cleared after every test.
 */
#include "projectordatabase/catalogue/loader.h"

#include <gmock/gmock.h>

#include <algorithm>

#include "catalogue/sample_database.h"
#include "projectordatabase/catalogue/lookups.h"
#include "projectordatabase/file/sqlite.h"

namespace quern {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class LoaderTest : public testing::Test {
 protected:
  // A key left set would let a later test open an encrypted file that it expects to be refused.
  void TearDown() override { ClearDatabaseKey(); }

  // A plain database made by the statements, loaded.
  ProjectorDatabase Load(const std::string& sql) {
    // Tests with a table of cases call this repeatedly, and CREATE TABLE would fail on the file of
    // the case before.
    std::filesystem::remove(folder_ / "plain.db");
    sqlite3* handle = nullptr;
    sqlite3_open((folder_ / "plain.db").c_str(), &handle);
    const DatabaseConnection database(handle);
    // EXPECT and not ASSERT, since ASSERT cannot be used in a function that returns a value. Each
    // statement commits by itself, so the rows are in the file when LoadFile reads it, although
    // the handle is still in scope.
    EXPECT_EQ(sqlite3_exec(handle, sql.c_str(), nullptr, nullptr, nullptr), SQLITE_OK)
        << sqlite3_errmsg(handle);
    return LoadFile("plain.db");
  }

  ProjectorDatabase LoadFile(const std::string& name) {
    ProjectorDatabase catalogue(folder_ / name);
    // Holds for failed loads too: the result and the loaded flag must agree.
    EXPECT_EQ(LoadProjectorDatabase(catalogue), catalogue.loaded);
    return catalogue;
  }

  TemporaryFolder folder_;
};

TEST_F(LoaderTest, ReadsTheSampleDatabase) {
  ProjectorDatabase catalogue(DefaultProjectorDatabasePath());
  ASSERT_TRUE(LoadProjectorDatabase(catalogue));
  EXPECT_EQ(catalogue.schema, (SchemaVersion{1, 10}));
  EXPECT_EQ(ProjectorRows(catalogue).size(), 10u);

  const ProjectorRow* projector = FindProjector(catalogue, 8);
  ASSERT_NE(projector, nullptr);
  EXPECT_EQ(projector->Ref, "MO-25X");
  EXPECT_EQ(projector->LumensNormalISO, -1);
  EXPECT_EQ(projector->LumensNormalANSI, 25000);
  EXPECT_EQ(projector->ContrastRatio, 2400);
  EXPECT_EQ(projector->PowerStrike220, 7800);
  // A column that is NULL in the file also comes out as -1, as the tests with older tables show.
  EXPECT_EQ(projector->StackHeightWNF, -1);
  // The chip technology is kept as text in the projector's row and needs ParseId, while the series
  // and the mounting are already ids.
  EXPECT_EQ(FindChipTechnology(catalogue, ParseId(projector->IdChipTechnology))->Label, "3-chip DLP");
  EXPECT_EQ(FindSeries(catalogue, projector->IdSerie)->Label, "Monolith");
  EXPECT_EQ(FindLensMounting(catalogue, projector->IdLensMounting)->Label, "Interchangeable");
  // A projector without a flagged relation has no default; the loader does not pick one.
  EXPECT_EQ(DefaultRelationOfProjector(catalogue, 8), nullptr);

  const LensRelation* relation = FindRelation(catalogue, 5, 9);
  ASSERT_NE(relation, nullptr);
  EXPECT_TRUE(relation->IsDefault);
  EXPECT_EQ(relation->LuminosityLossT, 4);
  EXPECT_EQ(relation->ImageCirclePoints.size(), 20u);
  EXPECT_EQ(FindAccessoryFrame(catalogue, 4)->StackMaxTableMount, -1);
  EXPECT_EQ(FindPbrMaterial(catalogue, 1)->EmissiveIntensity, 1);
}

TEST_F(LoaderTest, SaysWhyAFileCannotBeLoaded) {
  const Bytes sample = ReadBytes(kSampleDatabase);
  WriteFile(folder_ / "encrypted", Encrypted(sample));
  Bytes damaged = sample;
  std::fill(damaged.begin() + 100, damaged.begin() + 4096, 0xFF);  // the list of tables, not the header
  WriteFile(folder_ / "damaged", damaged);

  // Status 1 is a file that is missing or whose tables cannot be listed, 2 a schema that is too
  // new, and 3 an encrypted file without a key.
  EXPECT_EQ(LoadFile("missing").status, 1);
  EXPECT_EQ(LoadFile("damaged").status, 1);
  EXPECT_EQ(LoadFile("encrypted").status, 3);
  // 2000 is read as version 2.0. The table itself would be readable, but the major version alone
  // refuses the file, and the schema is still reported so that a caller can name it.
  const ProjectorDatabase newer = Load("PRAGMA user_version=2000; CREATE TABLE Brands(IdBrand, Label)");
  EXPECT_EQ(newer.status, 2);
  EXPECT_EQ(newer.schema, (SchemaVersion{2, 0}));

  // The same file that gave status 3 loads once the key is set, so nothing but the key was
  // lacking.
  SetDatabaseKey(kTestKey, kTestIv);
  const ProjectorDatabase opened = LoadFile("encrypted");
  EXPECT_TRUE(opened.loaded);
  EXPECT_EQ(opened.status, 0);
}

TEST_F(LoaderTest, KeepsWhatADamagedFileStillHas) {
  WriteFile(folder_ / "damaged", DamagedSampleDatabase());
  // Here the list of tables is intact and only some content is not, so the load succeeds, keeps
  // the projectors, leaves the relations empty and puts SQLite's complaint into damage.
  const ProjectorDatabase catalogue = LoadFile("damaged");
  EXPECT_TRUE(catalogue.loaded);
  EXPECT_THAT(catalogue.damage, testing::HasSubstr("malformed"));
  EXPECT_EQ(ProjectorRows(catalogue).size(), 10u);
  EXPECT_THAT(catalogue.Relations, IsEmpty());
}

TEST_F(LoaderTest, ReadsNoRowsWithoutEnd) {
  // A view can take the place of a table, and this one counts upwards without a limit. The loader
  // has to give up by itself; it then keeps none of the rows it has read, and the load still
  // counts as a success.
  const ProjectorDatabase catalogue = Load(
      "CREATE VIEW Brands AS WITH RECURSIVE Count(IdBrand) AS (SELECT 1 UNION ALL SELECT IdBrand + 1 FROM "
      "Count) "
      "SELECT IdBrand, 'endless' AS Label FROM Count");
  EXPECT_TRUE(catalogue.loaded);
  EXPECT_THAT(catalogue.Brands, IsEmpty());
}

TEST_F(LoaderTest, ReadsTheSchemaFromTheUserVersion) {
  // The user version is major times 1000 plus minor: 1010 is 1.10, and 999 is 0.999, which is
  // refused for its major version of 0. Zero and negative numbers count as 1.0.
  const struct {
    const char* user_version;
    SchemaVersion schema;
    bool loaded;
  } cases[] = {{"0", {1, 0}, true}, {"-5", {1, 0}, true}, {"1010", {1, 10}, true}, {"999", {0, 999}, false}};
  for (const auto& c : cases) {
    // The file has none of the catalogue's tables, so this also shows that missing tables do not
    // make a load fail.
    const ProjectorDatabase catalogue =
        Load("CREATE TABLE T(a); PRAGMA user_version=" + std::string(c.user_version));
    EXPECT_EQ(catalogue.schema, c.schema) << c.user_version;
    EXPECT_EQ(catalogue.loaded, c.loaded) << c.user_version;
  }
}

// The columns that all the cases below share. They have no types, which SQLite allows, so each
// value keeps the type with which it is inserted.
constexpr const char* kOldProjectorColumns =
    "IdProjector, IdBrand, Label, Ref, MatrixH, MatrixV, Width, Height, Depth, Model3DName, "
    "IdChipTechnology, "
    "ChipSizeD, IdLampType, LumensNormalISO, LumensNormalANSI, LumensEcoISO, LumensEcoANSI, ImageRatioH, "
    "ImageRatioV, Weight, PowerNormal220, PowerEco220, HasQuadPixelDrive, IdPbrMaterial, RefreshRate, "
    "ContrastRatio, VInclination, HInclination, PowerStrike220, ChipSizeL";

TEST_F(LoaderTest, ReadsProjectorsOfEveryAge) {
  // Each case after the second adds one column to the case before. The first has other names for
  // the two stacking columns, which must end up in the same fields; an id whose column is missing
  // is 0.
  const struct {
    const char* columns;
    const char* values;
    std::int32_t stack;
    double height;
    RowId color, mounting, series;
  } cases[] = {
      {"StackMax, HauteurStackSF", "3, 0.5", 3, 0.5, 0, 0, 0},
      {"StackMaxWNF, StackHeightWNF", "3, NULL", 3, -1, 0, 0, 0},
      {"StackMaxWNF, StackHeightWNF, IdLensMounting", "3, 0.5, 7", 3, 0.5, 0, 7, 0},
      {"StackMaxWNF, StackHeightWNF, IdLensMounting, IdChassisColor", "3, 0.5, 7, 8", 3, 0.5, 8, 7, 0},
      {"StackMaxWNF, StackHeightWNF, IdLensMounting, IdChassisColor, IdSerie", "3, 0.5, 7, 8, 9", 3, 0.5, 8,
       7, 9},
  };
  for (const auto& c : cases) {
    const std::string columns = c.columns;
    // Only the id and the columns of the case are inserted, so all the others exist but are NULL.
    const ProjectorDatabase catalogue =
        Load("CREATE TABLE Projectors(" + std::string(kOldProjectorColumns) + ", " + columns +
             "); INSERT INTO Projectors(IdProjector, " + columns + ") VALUES (1, " + c.values + ")");
    const ProjectorRow* projector = FindProjector(catalogue, 1);
    ASSERT_NE(projector, nullptr) << columns;
    EXPECT_EQ(projector->StackMaxWNF, c.stack) << columns;
    EXPECT_EQ(projector->StackHeightWNF, c.height) << columns;
    EXPECT_EQ(projector->IdChassisColor, c.color) << columns;
    EXPECT_EQ(projector->IdLensMounting, c.mounting) << columns;
    EXPECT_EQ(projector->IdSerie, c.series) << columns;
    // What the row doesn't give.
    EXPECT_EQ(projector->Width, 0);
    EXPECT_EQ(projector->Weight, -1);
    EXPECT_EQ(projector->ContrastRatio, -1);
    EXPECT_EQ(projector->ChipSizeL, -1);
  }
}

TEST_F(LoaderTest, OlderFilesKeepTheLossesOfLightWithTheLens) {
  // The columns for wide and tele come first. The single LuminosityLoss fills in only when both
  // are NULL: 0.2 with NULL stays 0.2 and -1 despite the 0.7, while two NULLs give 0.7 twice. A 0
  // in the two columns is a real loss of 0, but a 0 in the single one means unknown and gives -1.
  const struct {
    const char* columns;
    const char* values;
    double wide, tele;
  } cases[] = {
      {", IdLensType, MinFValue, MaxFValue, LuminosityLossW, LuminosityLossT, LuminosityLoss",
       ", 1, 2, 3, 0.2, NULL, 0.7", 0.2, -1},
      {", IdLensType, MinFValue, MaxFValue, LuminosityLossW, LuminosityLossT, LuminosityLoss",
       ", 1, 2, 3, NULL, NULL, 0.7", 0.7, 0.7},
      {", IdLensType, MinFValue, MaxFValue, LuminosityLossW, LuminosityLossT", ", 1, 2, 3, 0, 0.4", 0, 0.4},
      {", IdLensType, MinFValue, MaxFValue, LuminosityLoss", ", 1, 2, 3, 0.15", 0.15, 0.15},
      {", IdLensType, MinFValue, MaxFValue, LuminosityLoss", ", 1, 2, 3, 0", -1, -1},
      {", IdLensType, MinFValue, MaxFValue", ", 1, 2, 3", -1, -1},
      {"", "", -1, -1},
  };
  for (const auto& c : cases) {
    const std::string columns = c.columns;
    // Relations has no columns for the loss here, so the values can only come from the lens with
    // the same id. Lenses is filled without naming columns, so the values of a case must stand in
    // the order of its columns.
    const ProjectorDatabase catalogue = Load(
        "CREATE TABLE Lenses(IdLens, Ref, Label, Model3DName, IdBrand, Weight, IdPbrMaterial" + columns +
        "); INSERT INTO Lenses VALUES (5, 'r', 'l', 'm', 1, 2.5, 3" + c.values +
        "); CREATE TABLE Relations(IdProjector, IdLens, CommercialRatioMin, CommercialRatioMax, "
        "FormulaRatioLWSW, "
        "FormulaRatioLTSW, FormulaRatioLWL, FormulaRatioLTL, ImageCirclePolygon, IsDefault, CenterLensX, "
        "CenterLensY, PriorityLensesRange); INSERT INTO Relations(IdProjector, IdLens, PriorityLensesRange) "
        "VALUES (1, 5, -3)");
    ASSERT_NE(FindLens(catalogue, 5), nullptr) << columns;
    // The last case has no such column at all, which gives 0.
    EXPECT_EQ(FindLens(catalogue, 5)->MaxFValue, columns.empty() ? 0 : 3) << columns;
    const LensRelation* relation = FindRelation(catalogue, 1, 5);
    ASSERT_NE(relation, nullptr) << columns;
    EXPECT_EQ(relation->LuminosityLossW, c.wide) << columns << c.values;
    EXPECT_EQ(relation->LuminosityLossT, c.tele) << columns << c.values;
    // The row says -3; a negative priority is read as 0.
    EXPECT_EQ(relation->PriorityLensesRange, 0);
  }
}

TEST_F(LoaderTest, ImageCirclesKeepTheirWholePoints) {
  // The second polygon has three points. The middle one lacks its y and is dropped whole, not
  // filled up with 0; the last shows that the order of the keys is free and that a number may be
  // written as text.
  const ProjectorDatabase catalogue = Load(R"(
    CREATE TABLE Relations(IdProjector, IdLens, CommercialRatioMin, CommercialRatioMax, FormulaRatioLWSW,
      FormulaRatioLTSW, FormulaRatioLWL, FormulaRatioLTL, ImageCirclePolygon, IsDefault, CenterLensX, CenterLensY);
    INSERT INTO Relations(IdProjector, IdLens, ImageCirclePolygon) VALUES
      (1, 1, 'not JSON'), (1, 2, '[{"x":-0.5,"y":0.25},{"x":1},{"y":2,"x":"0.125"}]'), (1, 3, ''), (1, 4, NULL),
      (1, 5, '[{"x":1,"y":2}]'))");
  // Text that is not JSON costs the relation its points, not its row.
  EXPECT_THAT(FindRelation(catalogue, 1, 1)->ImageCirclePoints, IsEmpty());
  EXPECT_THAT(FindRelation(catalogue, 1, 2)->ImageCirclePoints,
              ElementsAre(CirclePoint{-0.5, 0.25}, CirclePoint{0.125, 2}));
  EXPECT_THAT(FindRelation(catalogue, 1, 3)->ImageCirclePoints, IsEmpty());
  EXPECT_THAT(FindRelation(catalogue, 1, 5)->ImageCirclePoints, ElementsAre(CirclePoint{1, 2}));
}

TEST_F(LoaderTest, ReadsFramesOfEveryAge) {
  // The old FrameType numbers the two types the other way round, so 2 becomes 1 and 1 becomes 2. A
  // single StackMax holds for table and ceiling alike, and a NULL limit becomes -1.
  const struct {
    const char* columns;
    const char* values;
    RowId type;
    std::int32_t table, ceiling;
  } cases[] = {{"IdFrameType, StackMaxTableMount, StackMaxCeilingMount", "1, 3, NULL", 1, 3, -1},
               {"IdFrameType, StackMax", "1, 3", 1, 3, 3},
               {"FrameType, StackMax", "2, 3", 1, 3, 3},
               {"FrameType, StackMax", "1, NULL", 2, -1, -1}};
  for (const auto& c : cases) {
    const ProjectorDatabase catalogue =
        Load("CREATE TABLE AccessoryFrame(IdAccessory, StackHeight, " + std::string(c.columns) +
             "); INSERT INTO AccessoryFrame VALUES (4, 0.3, " + c.values + ")");
    const AccessoryFrameRow* frame = FindAccessoryFrame(catalogue, 4);
    ASSERT_NE(frame, nullptr) << c.columns;
    EXPECT_EQ(frame->IdFrameType, c.type) << c.columns;
    EXPECT_EQ(frame->StackMaxTableMount, c.table) << c.columns;
    EXPECT_EQ(frame->StackMaxCeilingMount, c.ceiling) << c.columns;
    EXPECT_EQ(frame->StackHeight, 0.3) << c.columns;
  }
}

TEST_F(LoaderTest, TakesTheManifestBesideTheFile) {
  // Without a manifest the load still works and the version stays empty.
  EXPECT_EQ(Load("CREATE TABLE T(a)").manifest.version, "");
  // The manifest is found by its fixed name in the database's folder, not by the name of the
  // database, which is plain.db here. Its hash and size do not describe that file, yet its version
  // is taken.
  WriteFile(folder_ / "projectors.manifest",
            std::string("version=42\nsha256=ab\nsize_bytes=7\nencrypted=1\n"));
  EXPECT_EQ(Load("CREATE TABLE T(a)").manifest.version, "42");
}

}  // namespace
}  // namespace quern
