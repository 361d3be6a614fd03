/*
 * Runs the database writer against real SQLite files and reads the rows back over a separate
 * connection, so that the stored result is compared and not just what the writer reports. One
 * fixture starts from a copy of the sample database and exercises inserts, updates, deletes,
 * transactions and closing. The other builds files with older tables in plain SQL and opens them
 * for writing, which is the step that upgrades the schema. Ids and counts in the first group
 * follow from the sample's content, so a change to that file changes them too.
 */
#include "projectordatabase/writer/projector_database_writer.h"

#include <gtest/gtest.h>

#include "catalogue/sample_database.h"

namespace quern {
namespace {

// Every row of a query as text: columns between bars, rows between line ends, NULL as a dash.
std::string Rows(const std::filesystem::path& path, const std::string& sql) {
  sqlite3* handle = nullptr;
  sqlite3_open(path.string().c_str(), &handle);
  // Declared before the query so that the statement is destroyed first; SQLite does not fully
  // close a connection that still has statements.
  const DatabaseConnection database(handle);
  const DatabaseStatement query = PrepareStatement(handle, sql);
  // A query that does not compile returns SQLite's message in place of rows, so the failed
  // comparison shows the cause.
  if (!query) return sqlite3_errmsg(handle);
  std::string text;
  while (sqlite3_step(query.get()) == SQLITE_ROW) {
    if (!text.empty()) text += '\n';
    for (int i = 0; i < sqlite3_column_count(query.get()); ++i) {
      // SQLite converts numbers to text here, so a REAL 4 reads as "4.0". NULL gives a null
      // pointer, which keeps it apart from an empty string.
      const auto* value = reinterpret_cast<const char*>(sqlite3_column_text(query.get(), i));
      if (i) text += '|';
      text += value ? value : "-";
    }
  }
  return text;
}

class Writer : public testing::Test {
 protected:
  // The copy has to come first, since the writer would otherwise meet a file without the sample
  // rows. A failed open ends the test before its body runs.
  void SetUp() override {
    std::filesystem::copy_file(kSampleDatabase, path);
    ASSERT_TRUE(writer.OpenForWriting(&message)) << message;
  }

  // The order of these members matters: path is built from folder and writer from path, and
  // destruction runs backwards, so the writer is gone before the folder.
  TemporaryFolder folder;
  const std::filesystem::path path = folder / "projectors.db";
  ProjectorDatabaseWriter writer{path};
  std::string message;
};

TEST_F(Writer, StoresWhatIsNotKnownAsNull) {
  ProjectorRow projector;
  projector.Label = "New";
  projector.Width = 0.5;
  // Ids held as text are stored by their leading number: "2abc" becomes 2, and "x", which has
  // none, becomes NULL.
  projector.IdChipTechnology = "2abc";
  projector.IdLampType = "x";
  projector.HasQuadPixelDrive = true;
  projector.IdSerie = 3;
  const std::int32_t id = writer.InsertProjector(projector, &message);
  EXPECT_EQ(id, 11) << message;
  // Fields left unset do not all become NULL: IdBrand is stored as 0 and Ref as an empty string,
  // the gap between two bars.
  EXPECT_EQ(Rows(path,
                 "SELECT IdBrand, Label, Ref, Width, Model3DName, IdChipTechnology, IdLampType, Weight, "
                 "ContrastRatio,"
                 " HasQuadPixelDrive, IdPbrMaterial, StackHeightWNF, IdSerie FROM Projectors WHERE "
                 "IdProjector = 11"),
            "0|New||0.5|-|2|-|-|-|1|-|-|3");

  LensRow lens;
  lens.MinFValue = -1;
  EXPECT_EQ(writer.InsertLens(lens), 16);
  EXPECT_EQ(Rows(path, "SELECT * FROM Lenses WHERE IdLens = 16"), "16|-||-|-|-|-|-|-1.0|0.0");

  // A negative stack limit counts as unknown, so -7 comes back as NULL.
  AccessoryFrameRow frame{.IdAccessory = 5, .IdFrameType = 2, .StackMaxTableMount = -7};
  EXPECT_TRUE(writer.UpsertAccessoryFrame(frame));
  EXPECT_EQ(Rows(path, "SELECT * FROM AccessoryFrame WHERE IdAccessory = 5"), "5|2|-|-|-");
}

TEST_F(Writer, ChangesAndDeletesRowsByTheirKeys) {
  LensRelation relation;
  relation.CommercialRatioMin = 1.5;
  relation.ImageCirclePolygon = "[]";
  relation.LuminosityLossT = 4;
  EXPECT_TRUE(writer.UpdateRelation(5, 9, relation));
  // The expected text is one literal row followed by the lens's other relations as they are in the
  // file. This pins the changed row, with the unset LuminosityLossW as NULL, and relies on
  // projector 5 coming first for lens 9.
  EXPECT_EQ(
      Rows(path,
           "SELECT IdProjector, CommercialRatioMin, ImageCirclePolygon, LuminosityLossW, LuminosityLossT"
           " FROM Relations WHERE IdLens = 9"),
      Rows(path,
           "SELECT 5, 1.5, '[]', NULL, 4.0 UNION ALL SELECT IdProjector, CommercialRatioMin,"
           " ImageCirclePolygon, LuminosityLossW, LuminosityLossT FROM Relations"
           " WHERE IdLens = 9 AND IdProjector > 5"));
  // True means that the statement ran, not that a row matched: there is no relation of projector 5
  // with lens 99.
  EXPECT_TRUE(writer.UpdateRelation(5, 99, relation));

  // UpdateRelation got its keys as arguments, but UpsertRelation takes them from the row, so they
  // must be set first.
  relation.IdProjector = 1;
  relation.IdLens = 9;
  EXPECT_TRUE(writer.UpsertRelation(relation));
  EXPECT_TRUE(writer.DeleteRelation(5, 9));
  EXPECT_EQ(Rows(path, "SELECT IdProjector FROM Relations WHERE IdLens = 9 ORDER BY 1"), "1\n6\n7");

  EXPECT_TRUE(writer.UpdateBrand(1, "Renamed"));
  EXPECT_EQ(writer.InsertBrand("Fourth"), 4);
  EXPECT_TRUE(writer.DeleteBrand(4));
  EXPECT_EQ(Rows(path, "SELECT Label FROM Brands"), "Renamed\nSolmira\nKestrune");

  // What depends on a projector goes with it.
  EXPECT_TRUE(writer.DeleteProjector(3));
  EXPECT_EQ(Rows(path, "SELECT count(*) FROM RelationAccessoryConflict WHERE IdProjector = 3"), "0");
}

TEST_F(Writer, RefusesWhatTheTablesCannotHold) {
  // The writer call is evaluated as the argument, before this body runs, so message already holds
  // its error when it is returned.
  const auto refused = [&](bool done) {
    EXPECT_FALSE(done);
    return message;
  };
  EXPECT_EQ(refused(writer.UpsertAccessoryFrame({.IdAccessory = 5}, &message)),
            "IdFrameType must name a FrameType row, got 0");
  EXPECT_EQ(refused(writer.UpsertAccessoryFrame({.IdAccessory = 5, .IdFrameType = 1, .StackMaxTableMount = 0},
                                                &message)),
            "StackMaxTableMount must be at least 1, or -1 when unknown, got 0");
  EXPECT_EQ(refused(writer.UpsertAccessoryFrame(
                {.IdAccessory = 5, .IdFrameType = 1, .StackMaxCeilingMount = 0}, &message)),
            "StackMaxCeilingMount must be at least 1, or -1 when unknown, got 0");
  // Frame type 9 passes the writer's own check for a missing id and is stopped by SQLite, which
  // happens only while foreign keys are enforced on the writer's connection.
  EXPECT_EQ(refused(writer.UpsertAccessoryFrame({.IdAccessory = 5, .IdFrameType = 9}, &message)),
            "FOREIGN KEY constraint failed");
  EXPECT_EQ(refused(writer.UpsertRelationAccessoryConflict({5, 9, 2, 3}, &message)),
            "ConflictType must be 1 (shadow) or 2 (body), got 3");
}

TEST_F(Writer, FindsOrMakesRowsOfLabels) {
  // An existing label gives back its id and adds no row; the second call with "Grey" below shows
  // the same for a row just made.
  EXPECT_EQ(writer.UpsertLookupRow("ChassisColor", "Black"), 1);
  const std::int32_t grey = writer.UpsertLookupRow("ChassisColor", "Grey");
  EXPECT_GT(grey, 2);
  EXPECT_EQ(writer.UpsertLookupRow("ChassisColor", "Grey"), grey);
  EXPECT_EQ(writer.UpsertLookupRow("ChassisColor", "", &message), -1);
  EXPECT_EQ(message, "a lookup row needs a Label");
  // Only the exact name of a lookup table is accepted. Brands is a table but not one of these, and
  // case counts here although SQLite ignores it in table names.
  for (const char* table : {"Brands", "chassiscolor", "ChassisColor; DROP TABLE Lenses; --"}) {
    EXPECT_EQ(writer.UpsertLookupRow(table, "x", &message), -1);
    EXPECT_EQ(message, std::string("not a lookup table: ") + table);
  }
}

TEST_F(Writer, KeepsNothingOfATransactionThatIsRolledBack) {
  EXPECT_TRUE(writer.BeginTransaction());
  EXPECT_TRUE(writer.DeleteLens(9));
  EXPECT_TRUE(writer.RollbackTransaction());
  // The rollback already ended the transaction, so the commit fails with SQLite's own message.
  EXPECT_FALSE(writer.CommitTransaction(&message));
  EXPECT_EQ(message, "cannot commit - no transaction is active");
  EXPECT_EQ(Rows(path, "SELECT count(*) FROM Lenses"), "15");
}

TEST_F(Writer, IsClosedOnceAndForAll) {
  // A reader keeps SQLite from tidying up by itself.
  const DatabaseConnection reader = OpenPlainDatabase(path);
  // SQLite touches the file only when a connection first uses it, so this read is what makes the
  // reader count as one.
  EXPECT_TRUE(ReadUserVersion(reader.get()));
  // Puts something into the write-ahead log, which closing then has to move into the database
  // file.
  writer.UpdateBrand(1, "Renamed");
  writer.CloseWriter();
  // A second close must do no harm.
  writer.CloseWriter();
  // file_size throws if the file is missing, so this expects a log that still exists, held by the
  // reader, but has been emptied.
  EXPECT_EQ(std::filesystem::file_size(path.string() + "-wal"), 0u);

  EXPECT_FALSE(writer.UpdateBrand(1, "x", &message));
  EXPECT_EQ(message, "database not open");
  // Brands is no lookup table either, so this message also shows that the closed database is
  // noticed before the table name is checked.
  EXPECT_EQ(writer.UpsertLookupRow("Brands", "x", &message), -1);
  EXPECT_EQ(message, "database not open");
  EXPECT_FALSE(writer.BeginTransaction(&message));
  EXPECT_EQ(message, "unknown error");
}

// The path names no file at first, so each test decides what the writer finds there: nothing, a
// copy of the sample, or tables of an older shape.
class SchemaUpgrade : public testing::Test {
 protected:
  // Makes a file with the given tables and opens it for writing.
  void Upgrade(const std::string& sql) {
    sqlite3* handle = nullptr;
    sqlite3_open(path.string().c_str(), &handle);
    const DatabaseConnection database(handle);
    // A failure here leaves only this helper, not the calling test, whose own comparisons still
    // run.
    ASSERT_EQ(sqlite3_exec(handle, sql.c_str(), nullptr, nullptr, nullptr), SQLITE_OK)
        << sqlite3_errmsg(handle);
    // The writer is a temporary, destroyed at the end of this statement, so the tests read the
    // file after it is gone.
    EXPECT_TRUE(ProjectorDatabaseWriter(path).OpenForWriting());
  }

  TemporaryFolder folder;
  const std::filesystem::path path = folder / "old.db";
};

TEST_F(SchemaUpgrade, LeavesACurrentFileAsItIs) {
  std::filesystem::copy_file(kSampleDatabase, path);
  Upgrade("");
  // The stored SQL of each table is compared as well as its name, so a table rebuilt with
  // different text would show up.
  const std::string schema = "SELECT name, sql FROM sqlite_master ORDER BY name";
  EXPECT_EQ(Rows(path, schema), Rows(kSampleDatabase, schema));
  EXPECT_EQ(Rows(path, "PRAGMA user_version"), "1010");
}

TEST_F(SchemaUpgrade, GivesANewFileItsLists) {
  Upgrade("");
  // Joining IdFrameType to its label pins the ids too: 1 is the full frame and 2 the half frame,
  // which other rows refer to by number.
  EXPECT_EQ(Rows(path,
                 "SELECT Label FROM ChassisColor UNION ALL SELECT Label FROM LensMounting"
                 " UNION ALL SELECT IdFrameType || Label FROM FrameType"),
            "Black\nWhite\nInterchangeable\nBuilt-In\n1Full frame\n2Half frame");
}

TEST_F(SchemaUpgrade, RenamesColours) {
  Upgrade(
      "CREATE TABLE ProjectorColor (IdProjectorColor INTEGER PRIMARY KEY AUTOINCREMENT, Label TEXT NOT NULL "
      "UNIQUE);"
      "CREATE TABLE Projectors (IdProjector INTEGER PRIMARY KEY, IdProjectorColor INTEGER);"
      "INSERT INTO ProjectorColor VALUES (7, 'Red'); INSERT INTO Projectors VALUES (1, 7);");
  // The join works only if both the table and the column in Projectors were renamed and the link
  // through id 7 survived. IdSerie is a new column, NULL in old rows.
  EXPECT_EQ(Rows(path, "SELECT Label, IdSerie FROM Projectors JOIN ChassisColor USING (IdChassisColor)"),
            "Red|-");
}

TEST_F(SchemaUpgrade, SplitsTheStackLimitOfFrames) {
  const std::string accessories =
      "CREATE TABLE Accessories (IdAccessory INTEGER PRIMARY KEY, Width REAL);"
      "INSERT INTO Accessories VALUES (1, 2), (2, 2);";
  Upgrade(accessories +
          "CREATE TABLE AccessoryFrame (IdAccessory INTEGER PRIMARY KEY, FrameType INTEGER, StackMax INTEGER,"
          " StackHeight REAL); INSERT INTO AccessoryFrame VALUES (1, 2, 4, 0.5), (2, 1, NULL, NULL);");
  // The old codes are the other way round, so FrameType 2 becomes IdFrameType 1 and 1 becomes 2.
  // The single StackMax of 4 is copied to both the table and the ceiling limit, and NULL stays
  // NULL in both.
  EXPECT_EQ(Rows(path, "SELECT * FROM AccessoryFrame"), "1|1|4|4|0.5\n2|2|-|-|-");
  // The upgrade also drops Width from Accessories, leaving the id alone.
  EXPECT_EQ(Rows(path, "SELECT * FROM Accessories"), "1\n2");
}

TEST_F(SchemaUpgrade, MakesRequiredStackLimitsOptional) {
  Upgrade(
      "CREATE TABLE Accessories (IdAccessory INTEGER PRIMARY KEY); INSERT INTO Accessories VALUES (1);"
      "CREATE TABLE AccessoryFrame (IdAccessory INTEGER PRIMARY KEY, IdFrameType INTEGER, StackMaxTableMount "
      "INTEGER,"
      " StackMaxCeilingMount INTEGER NOT NULL, StackHeight REAL); INSERT INTO AccessoryFrame VALUES (1, 2, "
      "4, 3, 0.5);");
  // IdFrameType already has its new name here, so its 2 must not be swapped a second time.
  EXPECT_EQ(Rows(path, "SELECT * FROM AccessoryFrame"), "1|2|4|3|0.5");
  // The quotes are needed because NOTNULL is a keyword in SQLite. A maximum of 0 means that no
  // Stack column is still required.
  EXPECT_EQ(
      Rows(path, "SELECT max(\"notnull\") FROM pragma_table_info('AccessoryFrame') WHERE name LIKE 'Stack%'"),
      "0");
}

TEST_F(SchemaUpgrade, LeavesFramesAloneThatCannotBeRebuilt) {
  // The second row names no accessory, which the new table forbids.
  Upgrade(
      "CREATE TABLE Accessories (IdAccessory INTEGER PRIMARY KEY); INSERT INTO Accessories VALUES (1);"
      "CREATE TABLE AccessoryFrame (IdAccessory INTEGER PRIMARY KEY, FrameType INTEGER, StackMax INTEGER,"
      " StackHeight REAL); INSERT INTO AccessoryFrame VALUES (1, 2, 4, 0.5), (9, 2, 4, 0.5);");
  // The rebuild is given up as a whole, yet opening still succeeds: both rows keep the old columns
  // and the old code 2.
  EXPECT_EQ(Rows(path, "SELECT * FROM AccessoryFrame"), "1|2|4|0.5\n9|2|4|0.5");
  EXPECT_EQ(Rows(path, "SELECT count(*) FROM sqlite_master WHERE name = 'AccessoryFrame_19'"), "0");
}

TEST_F(SchemaUpgrade, MovesTheLossOfLightFromLensesToRelations) {
  // Relation (2, 1) has its own loss of 3 and is left as it is, even where lens 1 offers a T value
  // of 9. A single LuminosityLoss of 7 fills both W and T, but its 0 is taken as unknown, whereas
  // a 0 in the W and T pair is kept. With only LuminosityLossW nothing moves and the column stays.
  const struct {
    const char* lenses;
    const char* losses;
    const char* columns;
  } cases[] = {
      {"LuminosityLossW REAL, LuminosityLossT REAL); INSERT INTO Lenses VALUES (1, 5, 9), (2, 0, NULL);",
       "1|1|5.0|9.0\n1|2|0.0|-\n2|1|3.0|-", "IdLens"},
      {"LuminosityLoss REAL); INSERT INTO Lenses VALUES (1, 7), (2, 0);", "1|1|7.0|7.0\n1|2|-|-\n2|1|3.0|-",
       "IdLens"},
      {"LuminosityLossW REAL); INSERT INTO Lenses VALUES (1, 5), (2, 5);", "1|1|-|-\n1|2|-|-\n2|1|3.0|-",
       "IdLens\nLuminosityLossW"},
  };
  for (const auto& c : cases) {
    // The tables of the case before would make CREATE TABLE fail; on the first pass there is
    // nothing to remove, which is no error.
    std::filesystem::remove(path);
    // The Lenses statement is left open, and each case finishes it with its own columns and rows.
    Upgrade(std::string("CREATE TABLE Relations (IdProjector INTEGER, IdLens INTEGER, LuminosityLossW REAL);"
                        "INSERT INTO Relations VALUES (1, 1, NULL), (1, 2, NULL), (2, 1, 3);"
                        "CREATE TABLE SchemaMetadata (TableName TEXT NOT NULL, ColumnName TEXT NOT NULL,"
                        " Description TEXT, PRIMARY KEY (TableName, ColumnName));"
                        "CREATE TABLE Lenses (IdLens INTEGER PRIMARY KEY, ") +
            c.lenses);
    EXPECT_EQ(Rows(path, "SELECT IdProjector, IdLens, LuminosityLossW, LuminosityLossT FROM Relations"),
              c.losses);
    EXPECT_EQ(Rows(path, "SELECT name FROM pragma_table_info('Lenses')"), c.columns);
  }
}

}  // namespace
}  // namespace quern
