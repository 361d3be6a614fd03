/*
 * Brings an older database up to date with fixed lists of SQL steps whose failures are ignored, as
 * a step that doesn't fit a given file changes nothing. The two moves of existing data, the
 * rebuild of the frame table and the transfer of light losses from lenses to relations, look at
 * the columns first and then run inside a savepoint. The order matters: renames come before the
 * creation of the same table, and each move relies on what the list before it has added.
 */
#include "projectordatabase/writer/schema_upgrade.h"

#include <string>

#include "projectordatabase/file/sqlite.h"

namespace quern {
namespace {

// Shared by the creation of a missing table and the rebuild of an old one, so that both end in the
// same shape. The accessory is the primary key, so it has at most one frame.
const std::string kFrameColumns =
    " IdAccessory          INTEGER PRIMARY KEY   REFERENCES Accessories(IdAccessory) ON DELETE CASCADE,"
    " IdFrameType          INTEGER NOT NULL DEFAULT 1   REFERENCES FrameType(IdFrameType),"
    " StackMaxTableMount   INTEGER,"
    " StackMaxCeilingMount INTEGER,"
    " StackHeight          REAL";

// Each of these fails, and is meant to fail, on a file that already has what it brings.
constexpr const char* kNamesAndLookups[] = {
    "PRAGMA journal_mode=WAL;",
    "PRAGMA foreign_keys=ON;",
    "ALTER TABLE ProjectorColor RENAME TO ChassisColor;",
    "ALTER TABLE ChassisColor RENAME COLUMN IdProjectorColor TO IdChassisColor;",
    "ALTER TABLE Projectors RENAME COLUMN IdProjectorColor TO IdChassisColor;",
    "CREATE TABLE IF NOT EXISTS ChassisColor ( IdChassisColor INTEGER PRIMARY KEY AUTOINCREMENT,"
    " Label           TEXT    NOT NULL UNIQUE);",
    "ALTER TABLE Projectors ADD COLUMN IdChassisColor INTEGER REFERENCES ChassisColor(IdChassisColor);",
    "INSERT OR IGNORE INTO ChassisColor (Label) VALUES ('Black'), ('White');",
    "CREATE TABLE IF NOT EXISTS LensMounting ( IdLensMounting INTEGER PRIMARY KEY AUTOINCREMENT,"
    " Label          TEXT    NOT NULL UNIQUE);",
    "ALTER TABLE Projectors ADD COLUMN IdLensMounting INTEGER REFERENCES LensMounting(IdLensMounting);",
    "INSERT OR IGNORE INTO LensMounting (Label) VALUES ('Interchangeable'), ('Built-In');",
    "CREATE TABLE IF NOT EXISTS Series ( IdSerie INTEGER PRIMARY KEY AUTOINCREMENT,"
    " IdBrand INTEGER NOT NULL REFERENCES Brands(IdBrand), Label   TEXT    NOT NULL, UNIQUE(IdBrand, "
    "Label));",
    "ALTER TABLE Projectors ADD COLUMN IdSerie INTEGER REFERENCES Series(IdSerie);",
    "ALTER TABLE Relations ADD COLUMN PriorityLensesRange INTEGER NOT NULL DEFAULT 0;",
    "CREATE TABLE IF NOT EXISTS Model3DMaterial ( Model3DName     TEXT    NOT NULL,"
    " SlotIndex       INTEGER NOT NULL, SlotName        TEXT, IdPbrMaterial   INTEGER,"
    " IdPbrMaterialOn INTEGER, PRIMARY KEY (Model3DName, SlotIndex));",
    "ALTER TABLE Model3DMaterial ADD COLUMN IdPbrMaterialOn INTEGER;",
    "CREATE INDEX IF NOT EXISTS idx_Model3DMaterial_IdPbrMaterial ON Model3DMaterial(IdPbrMaterial);",
    "CREATE TABLE IF NOT EXISTS FrameType ( IdFrameType INTEGER PRIMARY KEY AUTOINCREMENT,"
    " Label       TEXT    NOT NULL UNIQUE);",
    "INSERT OR IGNORE INTO FrameType (IdFrameType, Label) VALUES (1, 'Full frame'), (2, 'Half frame');",
};

// The two loss columns come without a default, so existing relations start with NULL in both,
// which FillLosses takes as still to be filled.
constexpr const char* kConflictsAndColumns[] = {
    "CREATE TABLE IF NOT EXISTS RelationAccessoryConflict ( IdProjector  INTEGER NOT NULL,"
    " IdLens       INTEGER NOT NULL,"
    " IdAccessory  INTEGER NOT NULL   REFERENCES Accessories(IdAccessory) ON DELETE CASCADE,"
    " ConflictType INTEGER NOT NULL, PRIMARY KEY (IdProjector, IdLens, IdAccessory),"
    " FOREIGN KEY (IdProjector, IdLens)   REFERENCES Relations(IdProjector, IdLens) ON DELETE CASCADE);",
    "CREATE INDEX IF NOT EXISTS idx_RelationAccessoryConflict_IdAccessory"
    " ON RelationAccessoryConflict(IdAccessory);",
    "ALTER TABLE Accessories DROP COLUMN Width;",
    "ALTER TABLE Accessories DROP COLUMN Height;",
    "ALTER TABLE Accessories DROP COLUMN Depth;",
    "ALTER TABLE RelationAccessories DROP COLUMN IsRequired;",
    "ALTER TABLE RelationAccessories DROP COLUMN IsDefault;",
    "ALTER TABLE ProjectorAccessories DROP COLUMN IsDefault;",
    "CREATE TABLE IF NOT EXISTS SchemaMetadata ( TableName   TEXT NOT NULL, ColumnName  TEXT NOT NULL,"
    " Description TEXT, PRIMARY KEY (TableName, ColumnName));",
    "ALTER TABLE Relations ADD COLUMN LuminosityLossW REAL;",
    "ALTER TABLE Relations ADD COLUMN LuminosityLossT REAL;",
};

// Runs the statements in turn and stops at the first that fails. Outside a transaction, what ran
// before it stays in force, hence the savepoint in Migrate.
bool Execute(sqlite3* database, const std::string& sql) {
  return sqlite3_exec(database, sql.c_str(), nullptr, nullptr, nullptr) == SQLITE_OK;
}

// All of the script or nothing.
void Migrate(sqlite3* database, const std::string& name, const std::string& script) {
  if (Execute(database, "SAVEPOINT " + name + ";" + script + "RELEASE " + name + ";")) return;
  // After a failure the savepoint is still open. ROLLBACK TO undoes the work but keeps the
  // savepoint, so RELEASE must follow to close it.
  Execute(database, "ROLLBACK TO " + name + "; RELEASE " + name + ";");
}

// The table and the condition are pasted into the SQL, so pass only constants of the code; the
// column is bound. A missing table yields no rows and reads as a missing column.
bool HasColumn(sqlite3* database, const std::string& table, const std::string& column,
               const std::string& condition = "") {
  const DatabaseStatement probe = PrepareStatement(
      database, "SELECT 1 FROM pragma_table_info('" + table + "') WHERE name = ?" + condition + ";");
  if (!probe) return false;
  sqlite3_bind_text(probe.get(), 1, column.c_str(), -1, SQLITE_TRANSIENT);
  return sqlite3_step(probe.get()) == SQLITE_ROW;
}

// Older frames have one stack limit for both mountings, or limits that cannot be unknown.
void RebuildAccessoryFrame(sqlite3* database) {
  const auto is_required = [&](const char* column) {
    // The quotes are needed, as NOTNULL is an operator in SQLite.
    return HasColumn(database, "AccessoryFrame", column, " AND \"notnull\" = 1");
  };
  std::string limits = "StackMaxTableMount, StackMaxCeilingMount";
  if (HasColumn(database, "AccessoryFrame", "StackMax")) {
    // The one limit fills both columns: a StackMax of 4 becomes 4 for the table and 4 for the
    // ceiling.
    limits = "StackMax, StackMax";
  } else if (!is_required("StackMaxTableMount") && !is_required("StackMaxCeilingMount")) {
    return;
  }
  // The old numbers of the frame types were the other way round.
  const bool old_type = HasColumn(database, "AccessoryFrame", "FrameType");
  // 2 becomes 1 and 1 becomes 2, to match the ids that the first list puts into FrameType. NULL or
  // another number becomes 2 as well.
  const std::string type = old_type ? "CASE FrameType WHEN 2 THEN 1 ELSE 2 END" : "IdFrameType";
  // The new table is filled under another name before the old one is dropped. If a statement
  // fails, the rollback leaves the old table with its rows.
  Migrate(database, "frame_stack_19",
          "CREATE TABLE AccessoryFrame_19 (" + kFrameColumns +
              ");INSERT INTO AccessoryFrame_19"
              " (IdAccessory, IdFrameType, StackMaxTableMount, StackMaxCeilingMount, StackHeight)"
              " SELECT IdAccessory, " +
              type + ", " + limits +
              ", StackHeight FROM AccessoryFrame;"
              "DROP TABLE AccessoryFrame;"
              "ALTER TABLE AccessoryFrame_19 RENAME TO AccessoryFrame;");
}

// Builds the update that copies the losses of a lens to its relations. Only relations with NULL in
// both are touched, so one with 0.1 and NULL stays so. With a condition, that column of the lens
// must also be above 0, which NULL is not.
std::string FillLosses(const std::string& wide, const std::string& tele, const std::string& condition) {
  const auto of_lens = [](const std::string& column) {
    return "(SELECT l." + column + " FROM Lenses l WHERE l.IdLens = Relations.IdLens)";
  };
  return "UPDATE Relations SET LuminosityLossW = " + of_lens(wide) + ", LuminosityLossT = " + of_lens(tele) +
         " WHERE LuminosityLossW IS NULL AND LuminosityLossT IS NULL" +
         (condition.empty() ? "" : " AND " + of_lens(condition) + " > 0") + ";";
}

// A lens loses light differently on each projector. Values that a relation has already stay.
void MoveLuminosityLoss(sqlite3* database) {
  const bool wide = HasColumn(database, "Lenses", "LuminosityLossW");
  const bool tele = HasColumn(database, "Lenses", "LuminosityLossT");
  const bool single = HasColumn(database, "Lenses", "LuminosityLoss");
  // The move ends by dropping these columns, so a later run stops here.
  if (!wide && !tele && !single) return;

  std::string script;
  if (wide || tele) script += FillLosses("LuminosityLossW", "LuminosityLossT", "");
  // Runs second so that separate values win: a lens with 0.1, 0.2 and a single 0.3 gives 0.1 and
  // 0.2. If both separate ones are NULL, the relation is still empty and gets 0.3 twice.
  if (single) script += FillLosses("LuminosityLoss", "LuminosityLoss", "LuminosityLoss");
  if (wide) script += "ALTER TABLE Lenses DROP COLUMN LuminosityLossW;";
  if (tele) script += "ALTER TABLE Lenses DROP COLUMN LuminosityLossT;";
  if (single) script += "ALTER TABLE Lenses DROP COLUMN LuminosityLoss;";
  const std::string descriptions =
      " WHERE TableName = 'lenses' AND ColumnName IN ('LuminosityLossW', 'LuminosityLossT');";
  // Table and column form the primary key. Where relations already has a description, the update
  // skips that row, and the delete below removes the one left under lenses.
  script += "UPDATE OR IGNORE SchemaMetadata SET TableName = 'relations'" + descriptions;
  script += "DELETE FROM SchemaMetadata" + descriptions;
  Migrate(database, "lens_loss_110", script);
}

}  // namespace

void UpgradeSchema(sqlite3* database) {
  for (const char* step : kNamesAndLookups) Execute(database, step);
  Execute(database, "CREATE TABLE IF NOT EXISTS AccessoryFrame (" + kFrameColumns + ");");
  RebuildAccessoryFrame(database);
  for (const char* step : kConflictsAndColumns) Execute(database, step);
  // Needs SchemaMetadata and the loss columns of Relations, which the list just run provides;
  // without them its script would roll back.
  MoveLuminosityLoss(database);
}

}  // namespace quern
