/*
 * Writes rows of the projector catalogue into an SQLite file. A typed method turns its record into
 * a list of column names and values; Insert, Upsert, Update or Delete builds the SQL from the
 * names and binds the values in the same order. OpenForWriting has to come first: without an open
 * connection the writes fail. Failure is false or -1, with the reason in the caller's message.
 * Transactions are the caller's to begin and end. PutRow and DeleteRow instead check the names
 * they are given against the table's layout.
 */
#include "projectordatabase/writer/projector_database_writer.h"

#include <algorithm>
#include <array>
#include <optional>
#include <utility>
#include <variant>
#include <vector>

#include "projectordatabase/file/fail.h"
#include "projectordatabase/writer/schema_upgrade.h"
#include "projectordatabase/writer/table_layout.h"
#include "text/numbers.h"

namespace quern {
namespace {

using std::string;
using Value = DatabaseValue;
using Columns = DatabaseRow;

// A row's values for "not given" go back to the NULL that they came from.
Value IdOrNull(RowId id) {
  // An empty Value ends up as NULL, because Bind leaves its place alone. Ids of 0 and -1 become
  // NULL, 7 stays 7.
  return id < 1 ? Value() : id;
}
// Only negatives stand for unknown, so a known zero survives: -1 becomes NULL, 0 stays 0.
Value KnownOrNull(std::int32_t value) {
  return value < 0 ? Value() : value;
}
Value KnownOrNull(double value) {
  return value < 0 ? Value() : value;
}
Value TextOrNull(const string& text) {
  return text.empty() ? Value() : text;
}
// The row holds the id as text but the column gets an integer: "12" is bound as the number 12.
// Text that TakeInteger can't read becomes NULL.
Value NumberOrNull(std::string_view text) {
  const auto number = TakeInteger(text);
  return number ? Value(*number) : Value();
}

// IdProjector is left out: an insert leaves the id to the database, and an update takes it from
// its own argument, not from the row. Columns without a helper around them, such as IdBrand and
// the sizes, are written as they are, a 0 included.
Columns ProjectorColumns(const ProjectorRow& row) {
  return {{"IdBrand", row.IdBrand},
          {"Label", row.Label},
          {"Ref", row.Ref},
          {"MatrixH", row.MatrixH},
          {"MatrixV", row.MatrixV},
          {"Width", row.Width},
          {"Height", row.Height},
          {"Depth", row.Depth},
          {"Model3DName", TextOrNull(row.Model3DName)},
          {"StackMaxWNF", row.StackMaxWNF},
          {"IdChipTechnology", NumberOrNull(row.IdChipTechnology)},
          {"ChipSizeD", KnownOrNull(row.ChipSizeD)},
          {"IdLampType", NumberOrNull(row.IdLampType)},
          {"LumensNormalISO", KnownOrNull(row.LumensNormalISO)},
          {"LumensNormalANSI", KnownOrNull(row.LumensNormalANSI)},
          {"LumensEcoISO", KnownOrNull(row.LumensEcoISO)},
          {"LumensEcoANSI", KnownOrNull(row.LumensEcoANSI)},
          {"ImageRatioH", row.ImageRatioH},
          {"ImageRatioV", row.ImageRatioV},
          {"Weight", KnownOrNull(row.Weight)},
          {"PowerNormal220", KnownOrNull(row.PowerNormal220)},
          {"PowerEco220", KnownOrNull(row.PowerEco220)},
          {"HasQuadPixelDrive", row.HasQuadPixelDrive ? 1 : 0},
          {"IdPbrMaterial", IdOrNull(row.IdPbrMaterial)},
          {"RefreshRate", KnownOrNull(row.RefreshRate)},
          {"ContrastRatio", KnownOrNull(row.ContrastRatio)},
          {"VInclination", KnownOrNull(row.VInclination)},
          {"HInclination", KnownOrNull(row.HInclination)},
          {"PowerStrike220", KnownOrNull(row.PowerStrike220)},
          {"ChipSizeL", KnownOrNull(row.ChipSizeL)},
          {"StackHeightWNF", KnownOrNull(row.StackHeightWNF)},
          {"IdChassisColor", IdOrNull(row.IdChassisColor)},
          {"IdLensMounting", IdOrNull(row.IdLensMounting)},
          {"IdSerie", IdOrNull(row.IdSerie)}};
}

// The row's LuminosityLoss isn't written. Losses are stored for each pair of projector and lens
// instead, by RelationColumns.
Columns LensColumns(const LensRow& row) {
  return {{"Ref", TextOrNull(row.Ref)},
          {"Label", row.Label},
          {"Model3DName", TextOrNull(row.Model3DName)},
          {"IdBrand", IdOrNull(row.IdBrand)},
          {"Weight", KnownOrNull(row.Weight)},
          {"IdPbrMaterial", IdOrNull(row.IdPbrMaterial)},
          {"IdLensType", IdOrNull(row.IdLensType)},
          {"MinFValue", row.MinFValue},
          {"MaxFValue", row.MaxFValue}};
}

// The keys are missing on purpose of order: UpsertRelation puts them in front, UpdateRelation
// needs them apart for its WHERE. The image circle is written from the text in ImageCirclePolygon
// alone; a change made only to ImageCirclePoints isn't stored.
Columns RelationColumns(const LensRelation& row) {
  return {{"CommercialRatioMin", row.CommercialRatioMin},
          {"CommercialRatioMax", row.CommercialRatioMax},
          {"FormulaRatioLWSW", row.FormulaRatioLWSW},
          {"FormulaRatioLTSW", row.FormulaRatioLTSW},
          {"FormulaRatioLWL", row.FormulaRatioLWL},
          {"FormulaRatioLTL", row.FormulaRatioLTL},
          {"ImageCirclePolygon", row.ImageCirclePolygon},
          {"IsDefault", row.IsDefault ? 1 : 0},
          {"CenterLensX", row.CenterLensX},
          {"CenterLensY", row.CenterLensY},
          {"PriorityLensesRange", row.PriorityLensesRange},
          {"LuminosityLossW", KnownOrNull(row.LuminosityLossW)},
          {"LuminosityLossT", KnownOrNull(row.LuminosityLossT)}};
}

// Leaves out IdAccessory. UpsertAccessory and UpdateAccessory take the id as an argument, and the
// one in the row is ignored.
Columns AccessoryColumns(const AccessoryRow& row) {
  return {{"Label", row.Label},
          {"Ref", TextOrNull(row.Ref)},
          {"IdAccessoryType", IdOrNull(row.IdAccessoryType)},
          {"IdBrand", IdOrNull(row.IdBrand)},
          {"Model3DName", TextOrNull(row.Model3DName)},
          {"IdPbrMaterial", IdOrNull(row.IdPbrMaterial)},
          {"Weight", KnownOrNull(row.Weight)}};
}

Columns PairKeys(RowId projector, RowId lens) {
  return {{"IdProjector", projector}, {"IdLens", lens}};
}

// Works on a copy of the first list, whose fields stay in front. Update relies on that order: its
// question marks for SET come before those for WHERE.
Columns Joined(Columns first, const Columns& second) {
  first.insert(first.end(), second.begin(), second.end());
  return first;
}

// Puts only names into the text; the values follow by binding. For IdProjector and IdLens, " AND "
// and "=?" give IdProjector=? AND IdLens=?. Names go in as they stand, so those that come from a
// caller must have been quoted before, as FittedRow does.
string Listed(const Columns& columns, const string& separator, const string& after_name) {
  string text;
  for (const DatabaseField& field : columns)
    text += (text.empty() ? "" : separator) + field.column + after_name;
  return text;
}

// An empty Value matches no branch, and SQLite treats a place that was never bound as NULL.
// SQLITE_TRANSIENT makes SQLite copy text and bytes at once, so the value needn't outlive this
// call.
void Bind(sqlite3_stmt* statement, int place, const Value& value) {
  if (const auto* integer = std::get_if<std::int64_t>(&value)) {
    sqlite3_bind_int64(statement, place, *integer);
  } else if (const auto* real = std::get_if<double>(&value)) {
    sqlite3_bind_double(statement, place, *real);
  } else if (const auto* text = std::get_if<string>(&value)) {
    sqlite3_bind_text(statement, place, text->data(), static_cast<int>(text->size()), SQLITE_TRANSIENT);
  } else if (const auto* bytes = std::get_if<Bytes>(&value)) {
    // No bytes at all are still no NULL, which a null pointer would be.
    sqlite3_bind_blob64(statement, place, bytes->empty() ? "" : static_cast<const void*>(bytes->data()),
                        bytes->size(), SQLITE_TRANSIENT);
  }
}

// Null, with the reason in the message, when the writer is closed or the text doesn't prepare.
DatabaseStatement Prepare(sqlite3* database, const string& sql, const Columns& values, string* message) {
  if (!database) {
    Fail(message, "database not open");
    return nullptr;
  }
  DatabaseStatement statement = PrepareStatement(database, sql);
  if (!statement) Fail(message, sqlite3_errmsg(database));
  // SQLite counts places from 1 and the vector from 0, so values[0] goes to place 1. The values
  // must therefore come in the order of the question marks in the text. After a failed prepare the
  // loop doesn't run.
  for (int place = 0; statement && place < static_cast<int>(values.size()); ++place) {
    Bind(statement.get(), place + 1, values[static_cast<std::size_t>(place)].value);
  }
  return statement;
}

// For statements that return no rows: any result but SQLITE_DONE, a row included, is reported as a
// failure.
bool Step(sqlite3* database, const DatabaseStatement& statement, string* message) {
  return sqlite3_step(statement.get()) == SQLITE_DONE || Fail(message, sqlite3_errmsg(database));
}

bool Run(sqlite3* database, const string& sql, const Columns& values, string* message) {
  const DatabaseStatement statement = Prepare(database, sql, values, message);
  return statement && Step(database, statement, message);
}

// The columns Label and IdBrand give (Label, IdBrand) VALUES (?,?). The table's name goes into the
// text as it stands, so it has to be a fixed name or already quoted. A clause in on_conflict
// brings its own leading space.
bool Put(sqlite3* database, const string& verb, const string& table, const Columns& columns, string* message,
         const string& on_conflict = "") {
  string places;
  for (std::size_t i = 0; i < columns.size(); ++i) places += i ? ",?" : "?";
  return Run(database,
             verb + " INTO " + table + " (" + Listed(columns, ", ", "") + ") VALUES (" + places + ")" +
                 on_conflict + ";",
             columns, message);
}

// Gives the rowid of the new row, or -1 on failure. SQLite keeps that number for the connection,
// not for the statement, so it has to be read before another insert runs.
std::int32_t Insert(sqlite3* database, const string& table, const Columns& columns, string* message) {
  if (!Put(database, "INSERT", table, columns, message)) return -1;
  return static_cast<std::int32_t>(sqlite3_last_insert_rowid(database));
}

// REPLACE removes the row that clashes on a unique key and inserts a new one. Columns missing from
// the list thus fall back to their defaults instead of keeping their old values; PutRow, which
// updates in place, keeps them.
bool Upsert(sqlite3* database, const string& table, const Columns& columns, string* message) {
  return Put(database, "INSERT OR REPLACE", table, columns, message);
}

// For a brand this makes UPDATE Brands SET Label=? WHERE IdBrand=?; with the label at place 1 and
// the id at place 2. An update that matches no row also ends normally, so true doesn't prove that
// a row was changed.
bool Update(sqlite3* database, const string& table, const Columns& columns, const Columns& keys,
            string* message) {
  return Run(database,
             "UPDATE " + table + " SET " + Listed(columns, ", ", "=?") + " WHERE " +
                 Listed(keys, " AND ", "=?") + ";",
             Joined(columns, keys), message);
}

// True as well when no row has these keys. A key bound as NULL matches nothing, since = is never
// true for NULL. Without keys the text would end in a bare WHERE, which doesn't prepare, so an
// empty list can't clear the table.
bool Delete(sqlite3* database, const string& table, const Columns& keys, string* message) {
  return Run(database, "DELETE FROM " + table + " WHERE " + Listed(keys, " AND ", "=?") + ";", keys, message);
}

// The row with its names as SQL needs them. Nothing, with the reason in the message, when the table has no
// such columns or the row lacks a key.
std::optional<Columns> FittedRow(const TableLayout& table, const DatabaseRow& row, string* message) {
  const auto has = [](const std::vector<string>& names, const string& name) {
    return std::find(names.begin(), names.end(), name) != names.end();
  };
  std::vector<string> given;
  Columns fitted;
  for (const DatabaseField& field : row) {
    // Compares the bare names, letter case included, before they are quoted. The second test
    // refuses a column given twice.
    if (!has(table.columns, field.column) || has(given, field.column)) {
      Fail(message, "no place for " + field.column + " in the table " + table.name);
      return std::nullopt;
    }
    given.push_back(field.column);
    fitted.push_back({QuotedName(field.column), field.value});
  }
  // all_of is true for an empty list, so a table without keys needs the test of its own. With the
  // keys IdProjector and IdLens, a row that gives only IdProjector is refused.
  const bool is_complete =
      !table.keys.empty() &&
      std::all_of(table.keys.begin(), table.keys.end(), [&](const string& key) { return has(given, key); });
  if (is_complete) return fitted;
  Fail(message, "no key for a row of the table " + table.name);
  return std::nullopt;
}

// The names that UpsertLookupRow may put unquoted into its SQL. A table added here needs an id
// column called Id plus the table's name, as LampType has IdLampType, and a unique Label for ON
// CONFLICT. Brands wouldn't fit, its id being IdBrand.
bool IsLookupTable(const string& table) {
  constexpr std::array<std::string_view, 7> kTables = {
      "ChipTechnology", "LampType", "LensType", "AccessoryType", "ChassisColor", "LensMounting", "FrameType"};
  return std::find(kTables.begin(), kTables.end(), table) != kTables.end();
}

}  // namespace

ProjectorDatabaseWriter::ProjectorDatabaseWriter(std::filesystem::path path) : path_(std::move(path)) {}

ProjectorDatabaseWriter::~ProjectorDatabaseWriter() {
  CloseWriter();
}

bool ProjectorDatabaseWriter::OpenForWriting(string* message) {
  // Opening twice keeps the connection there is, with any transaction begun on it.
  if (database_) return true;
  sqlite3* handle = nullptr;
  const int opened =
      sqlite3_open_v2(path_.string().c_str(), &handle, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE, nullptr);
  // SQLite usually gives a handle even when opening fails, and that handle has to be closed too.
  // Owning it from here on sees to this at the early return, after the message has been read from
  // it. Only a handle that opened reaches database_.
  DatabaseConnection database(handle);
  if (opened != SQLITE_OK) return Fail(message, handle ? sqlite3_errmsg(handle) : "unable to open database");
  UpgradeSchema(handle);
  database_ = std::move(database);
  return true;
}

void ProjectorDatabaseWriter::CloseWriter() {
  // Lets the destructor follow an explicit close without a checkpoint on a null connection.
  if (!database_) return;
  // While others read the file, closing alone leaves changes in the log beside it, which a digest or a copy
  // of the file would miss.
  ExecSql("PRAGMA wal_checkpoint(TRUNCATE);");
  database_.reset();
}

bool ProjectorDatabaseWriter::ExecSql(const string& sql, string* message) {
  char* error = nullptr;
  if (sqlite3_exec(database_.get(), sql.c_str(), nullptr, nullptr, &error) == SQLITE_OK) return true;
  // SQLite may leave error null, as it does for a closed writer, hence the fallback text.
  // Otherwise the text is SQLite's own memory and has to be copied before it is freed.
  const string reason = error ? error : "unknown error";
  sqlite3_free(error);
  return Fail(message, reason);
}

// Takes the statement over, so it is gone when the call returns. It must have been prepared on
// this writer's connection, because the reason for a failure is read from there.
bool ProjectorDatabaseWriter::StepToDone(DatabaseStatement statement, string* message) {
  return Step(database_.get(), statement, message);
}

// SQLite doesn't nest these: a second BEGIN before COMMIT or ROLLBACK fails. Without a transaction
// each write commits by itself. One still open when the connection closes is rolled back, so
// commit before CloseWriter.
bool ProjectorDatabaseWriter::BeginTransaction(string* message) {
  return ExecSql("BEGIN TRANSACTION;", message);
}
bool ProjectorDatabaseWriter::CommitTransaction(string* message) {
  return ExecSql("COMMIT;", message);
}
bool ProjectorDatabaseWriter::RollbackTransaction(string* message) {
  return ExecSql("ROLLBACK;", message);
}

std::int32_t ProjectorDatabaseWriter::InsertBrand(const string& label, string* message) {
  return Insert(database_.get(), "Brands", {{"Label", label}}, message);
}
// The caller chooses the id here, unlike in InsertBrand, and a brand that already has it is
// replaced.
bool ProjectorDatabaseWriter::UpsertBrand(RowId id, const string& label, string* message) {
  return Upsert(database_.get(), "Brands", {{"IdBrand", id}, {"Label", label}}, message);
}
bool ProjectorDatabaseWriter::UpdateBrand(RowId id, const string& label, string* message) {
  return Update(database_.get(), "Brands", {{"Label", label}}, {{"IdBrand", id}}, message);
}
bool ProjectorDatabaseWriter::DeleteBrand(RowId id, string* message) {
  return Delete(database_.get(), "Brands", {{"IdBrand", id}}, message);
}

std::int32_t ProjectorDatabaseWriter::InsertProjector(const ProjectorRow& row, string* message) {
  return Insert(database_.get(), "Projectors", ProjectorColumns(row), message);
}
bool ProjectorDatabaseWriter::UpdateProjector(RowId id, const ProjectorRow& row, string* message) {
  return Update(database_.get(), "Projectors", ProjectorColumns(row), {{"IdProjector", id}}, message);
}
bool ProjectorDatabaseWriter::DeleteProjector(RowId id, string* message) {
  return Delete(database_.get(), "Projectors", {{"IdProjector", id}}, message);
}

std::int32_t ProjectorDatabaseWriter::InsertLens(const LensRow& row, string* message) {
  return Insert(database_.get(), "Lenses", LensColumns(row), message);
}
bool ProjectorDatabaseWriter::UpdateLens(RowId id, const LensRow& row, string* message) {
  return Update(database_.get(), "Lenses", LensColumns(row), {{"IdLens", id}}, message);
}
bool ProjectorDatabaseWriter::DeleteLens(RowId id, string* message) {
  return Delete(database_.get(), "Lenses", {{"IdLens", id}}, message);
}

bool ProjectorDatabaseWriter::UpsertRelation(const LensRelation& row, string* message) {
  return Upsert(database_.get(), "Relations",
                Joined(PairKeys(row.IdProjector, row.IdLens), RelationColumns(row)), message);
}
// The pair to change comes from the arguments. The ids inside row aren't read, so this can't move
// a relation to another projector or lens.
bool ProjectorDatabaseWriter::UpdateRelation(RowId projector, RowId lens, const LensRelation& row,
                                             string* message) {
  return Update(database_.get(), "Relations", RelationColumns(row), PairKeys(projector, lens), message);
}
bool ProjectorDatabaseWriter::DeleteRelation(RowId projector, RowId lens, string* message) {
  return Delete(database_.get(), "Relations", PairKeys(projector, lens), message);
}

std::int32_t ProjectorDatabaseWriter::InsertAccessory(const AccessoryRow& row, string* message) {
  return Insert(database_.get(), "Accessories", AccessoryColumns(row), message);
}
bool ProjectorDatabaseWriter::UpsertAccessory(RowId id, const AccessoryRow& row, string* message) {
  return Upsert(database_.get(), "Accessories", Joined({{"IdAccessory", id}}, AccessoryColumns(row)),
                message);
}
bool ProjectorDatabaseWriter::UpdateAccessory(RowId id, const AccessoryRow& row, string* message) {
  return Update(database_.get(), "Accessories", AccessoryColumns(row), {{"IdAccessory", id}}, message);
}
bool ProjectorDatabaseWriter::DeleteAccessory(RowId id, string* message) {
  return Delete(database_.get(), "Accessories", {{"IdAccessory", id}}, message);
}

bool ProjectorDatabaseWriter::UpsertRelationAccessory(const RelationAccessoryRow& row, string* message) {
  return Upsert(database_.get(), "RelationAccessories",
                Joined(PairKeys(row.IdProjector, row.IdLens), {{"IdAccessory", row.IdAccessory}}), message);
}
bool ProjectorDatabaseWriter::DeleteRelationAccessory(RowId projector, RowId lens, RowId accessory,
                                                      string* message) {
  return Delete(database_.get(), "RelationAccessories",
                Joined(PairKeys(projector, lens), {{"IdAccessory", accessory}}), message);
}
bool ProjectorDatabaseWriter::UpsertProjectorAccessory(const ProjectorAccessoryRow& row, string* message) {
  return Upsert(database_.get(), "ProjectorAccessories",
                {{"IdProjector", row.IdProjector}, {"IdAccessory", row.IdAccessory}}, message);
}
bool ProjectorDatabaseWriter::DeleteProjectorAccessory(RowId projector, RowId accessory, string* message) {
  return Delete(database_.get(), "ProjectorAccessories",
                {{"IdProjector", projector}, {"IdAccessory", accessory}}, message);
}

bool ProjectorDatabaseWriter::UpsertAccessoryFrame(const AccessoryFrameRow& row, string* message) {
  // Asked before the row is checked, so that a closed writer is reported as that and not as a bad
  // row.
  if (!database_) return Fail(message, "database not open");
  if (row.IdFrameType < 1) {
    return Fail(message, "IdFrameType must name a FrameType row, got " + std::to_string(row.IdFrameType));
  }
  // KnownOrNull would store 0 as a known limit, so it has to be stopped here, and likewise for the
  // ceiling below. -1 passes and is stored as NULL; 3 is stored as 3.
  if (row.StackMaxTableMount == 0) {
    return Fail(message, "StackMaxTableMount must be at least 1, or -1 when unknown, got 0");
  }
  if (row.StackMaxCeilingMount == 0) {
    return Fail(message, "StackMaxCeilingMount must be at least 1, or -1 when unknown, got 0");
  }
  return Upsert(database_.get(), "AccessoryFrame",
                {{"IdAccessory", row.IdAccessory},
                 {"IdFrameType", row.IdFrameType},
                 {"StackMaxTableMount", KnownOrNull(row.StackMaxTableMount)},
                 {"StackMaxCeilingMount", KnownOrNull(row.StackMaxCeilingMount)},
                 {"StackHeight", KnownOrNull(row.StackHeight)}},
                message);
}
bool ProjectorDatabaseWriter::DeleteAccessoryFrame(RowId accessory, string* message) {
  return Delete(database_.get(), "AccessoryFrame", {{"IdAccessory", accessory}}, message);
}

bool ProjectorDatabaseWriter::UpsertRelationAccessoryConflict(const AccessoryConflictRow& row,
                                                              string* message) {
  if (!database_) return Fail(message, "database not open");
  // Refused here and not turned into NULL: a conflict has no value for "unknown".
  if (row.ConflictType != 1 && row.ConflictType != 2) {
    return Fail(message,
                "ConflictType must be 1 (shadow) or 2 (body), got " + std::to_string(row.ConflictType));
  }
  return Upsert(database_.get(), "RelationAccessoryConflict",
                Joined(PairKeys(row.IdProjector, row.IdLens),
                       {{"IdAccessory", row.IdAccessory}, {"ConflictType", row.ConflictType}}),
                message);
}
// Doesn't ask for the type: the conflict of these three ids goes whichever type it has.
bool ProjectorDatabaseWriter::DeleteRelationAccessoryConflict(RowId projector, RowId lens, RowId accessory,
                                                              string* message) {
  return Delete(database_.get(), "RelationAccessoryConflict",
                Joined(PairKeys(projector, lens), {{"IdAccessory", accessory}}), message);
}

// Finds or adds the row with this label and gives its id, or -1 on failure. The table's name is
// checked before it gets into any SQL.
std::int32_t ProjectorDatabaseWriter::UpsertLookupRow(const string& table, const string& label,
                                                      string* message) {
  const auto fail = [&](const string& reason) {
    Fail(message, reason);
    return -1;
  };
  sqlite3* const database = database_.get();
  if (!database) return fail("database not open");
  if (!IsLookupTable(table)) return fail("not a lookup table: " + table);
  if (label.empty()) return fail("a lookup row needs a Label");

  // Serves both statements below, as each has one place and that is for the label.
  const Columns values = {{"Label", label}};
  // A label that is already there keeps its row and its id, which REPLACE might not. DO NOTHING
  // then inserts no row, and the connection's last rowid would be that of some earlier insert, so
  // the id is read by a query instead.
  if (!Run(database, "INSERT INTO " + table + " (Label) VALUES (?) ON CONFLICT(Label) DO NOTHING;", values,
           message)) {
    return -1;
  }
  // For LampType this is SELECT IdLampType FROM LampType WHERE Label=?; and it finds the row
  // whether it is new or old.
  const DatabaseStatement query =
      Prepare(database, "SELECT Id" + table + " FROM " + table + " WHERE Label=?;", values, message);
  if (!query) return -1;
  const std::int32_t id = sqlite3_step(query.get()) == SQLITE_ROW ? sqlite3_column_int(query.get(), 0) : -1;
  return id < 0 ? fail("lookup row vanished after insert: " + table + " / " + label) : id;
}

// Adds the row or, where its key exists, changes just the columns given and leaves the others. The
// insert is tried first, so a NOT NULL column without a default has to be given even for a row
// that exists.
bool ProjectorDatabaseWriter::PutRow(const string& table, const DatabaseRow& row, string* message) {
  if (!database_) return Fail(message, "database not open");
  const TableLayout layout = ReadTableLayout(database_.get(), table);
  const auto fitted = FittedRow(layout, row, message);
  if (!fitted) return false;
  // In SQLite, excluded is the row that the insert tried to write. A column Label becomes
  // "Label"=excluded."Label" once quoted. The keys are set too, to the values they already have,
  // so that a row of nothing but keys still has something after SET.
  string updates;
  for (const DatabaseField& field : *fitted)
    updates += (updates.empty() ? "" : ", ") + field.column + "=excluded." + field.column;
  // ON CONFLICT has to name the columns of a unique key, and these come from the layout. The names
  // in fitted are already quoted; the table's name and the keys are quoted here.
  return Put(database_.get(), "INSERT", QuotedName(table), *fitted, message,
             " ON CONFLICT (" + QuotedNames(layout.keys) + ") DO UPDATE SET " + updates);
}

bool ProjectorDatabaseWriter::DeleteRow(const string& table, const DatabaseRow& keys, string* message) {
  if (!database_) return Fail(message, "database not open");
  const TableLayout layout = ReadTableLayout(database_.get(), table);
  const auto fitted = FittedRow(layout, keys, message);
  if (!fitted) return false;
  // By now each name is a column of the table, none occurs twice and no key is missing, so equal
  // counts mean the keys and nothing else. For a key of two columns, three fields are refused
  // instead of narrowing the WHERE.
  if (fitted->size() != layout.keys.size())
    return Fail(message, "more than the key of a row of the table " + table);
  return Delete(database_.get(), QuotedName(table), *fitted, message);
}

}  // namespace quern
