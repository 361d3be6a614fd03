/*
 * Finds the rows in which two plain databases differ, and replays such differences on a database.
 * To find them, the older file is attached to a connection on the newer one, and SQL yields the
 * keys to delete and the full rows to put. To replay them, the writer applies the whole list in
 * one transaction. Both sides run ContentDigest: the finder stores the newer database's digest in
 * the document, the other side compares it with what it ended up with. A change to what goes into
 * the digest therefore makes that check fail for documents made before.
 */
#include "projectordatabase/delta/row_changes.h"

#include <charconv>
#include <cstdint>
#include <nlohmann/json.hpp>
#include <span>
#include <string_view>
#include <vector>

#include "projectordatabase/file/fail.h"
#include "projectordatabase/file/sha256.h"
#include "projectordatabase/file/sqlite.h"
#include "projectordatabase/writer/projector_database_writer.h"
#include "projectordatabase/writer/table_layout.h"
#include "text/hex.h"

namespace quern {
namespace {

using nlohmann::json;

constexpr const char* kFormat = "halvo.delta";
constexpr std::size_t kMostChanges = 1'000'000;

std::span<const std::uint8_t> AsBytes(std::string_view text) {
  return {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()};
}

// The type of the stored value decides, not the column's declared one. JSON has no form for bytes,
// so a blob of 00 and FF becomes an object with its digits under "hex", which no other value looks
// like.
json ValueToJson(sqlite3_stmt* row, int column) {
  switch (sqlite3_column_type(row, column)) {
    case SQLITE_INTEGER:
      return sqlite3_column_int64(row, column);
    case SQLITE_FLOAT:
      return sqlite3_column_double(row, column);
    case SQLITE_TEXT:
      return BytesOf(row, column);
    case SQLITE_BLOB:
      return {{"hex", HexText(AsBytes(BytesOf(row, column)))}};
    default:
      return nullptr;
  }
}

// Throws, as the JSON library does, for anything else than a value that a field can have.
DatabaseValue ValueFromJson(const json& value) {
  // The order matters, as is_number also holds for integers: 3 has to become an integer and 3.0 a
  // double. Text under "hex" that isn't hexadecimal gives an empty blob instead of an exception.
  if (value.is_null()) return {};
  if (value.is_number_integer()) return value.get<std::int64_t>();
  if (value.is_number()) return value.get<double>();
  if (value.is_string()) return value.get<std::string>();
  return ParseHex(value.at("hex").get_ref<const std::string&>()).value_or(Bytes());
}

DatabaseRow RowFromJson(const json& object) {
  DatabaseRow row;
  for (const auto& [column, value] : object.items()) row.push_back({column, ValueFromJson(value)});
  return row;
}

// Tells the contents of two databases apart, and nothing else: neither how SQLite laid out the file nor
// columns that one of them has only by a later upgrade. Empty when the rows cannot be read to their end.
class ContentDigest {
 public:
  static std::string Of(sqlite3* database) {
    if (!database) return {};
    ContentDigest digest;
    // The schema's version counts as content, so equal rows under different versions give
    // different digests.
    digest.Add(std::to_string(ReadUserVersion(database).value_or(0)));
    for (const TableLayout& table : ReadTableLayouts(database)) {
      // Sorted by key, as the order in which SQLite would otherwise return rows can depend on how
      // the file came about.
      const DatabaseStatement rows =
          PrepareStatement(database, "SELECT " + QuotedNames(table.columns) + " FROM " +
                                         QuotedName(table.name) + " ORDER BY " + QuotedNames(table.keys));
      // Starts as an error, so that a statement that couldn't be prepared isn't taken for a table
      // without rows.
      int step = SQLITE_ERROR;
      while (rows && (step = sqlite3_step(rows.get())) == SQLITE_ROW) digest.AddRow(table, rows.get());
      if (step != SQLITE_DONE) return {};
    }
    return digest.sha256_.FinishedHex();
  }

 private:
  // Only fields with a value go in, each with its column's name. A column that an upgrade added
  // and that holds nothing but NULL thus leaves the digest as it was. The table's name goes in
  // with each row, so an empty table adds nothing either.
  void AddRow(const TableLayout& table, sqlite3_stmt* row) {
    Add(table.name);
    for (int column = 0; column < sqlite3_column_count(row); ++column) {
      const int type = sqlite3_column_type(row, column);
      if (type == SQLITE_NULL) continue;
      Add(table.columns[static_cast<std::size_t>(column)]);
      // Keeps the integer 1 and the text "1" apart, whose digits are the same.
      Add(std::to_string(type));
      if (type == SQLITE_FLOAT) {
        char digits[32];
        // Gives the shortest digits that read back as the same double, whatever the locale. They
        // take at most 24 characters, so 32 are enough.
        const char* const end = std::to_chars(digits, digits + 32, sqlite3_column_double(row, column)).ptr;
        Add(std::string_view(digits, end));
      } else if (type == SQLITE_INTEGER) {
        Add(std::to_string(sqlite3_column_int64(row, column)));
      } else {
        Add(BytesOf(row, column));
      }
    }
  }

  // With its length, so that no two lists of texts look alike.
  void Add(std::string_view text) {
    // "ab" and "c" go in as 2:ab1:c, "a" and "bc" as 1:a2:bc. Without the lengths both would be
    // abc.
    sha256_.Add(AsBytes(std::to_string(text.size()) + ":"));
    sha256_.Add(AsBytes(text));
  }

  Sha256 sha256_;
};

// Leaves the file without a write-ahead log, which a reader of a protected folder couldn't open.
void CloseForGood(ProjectorDatabaseWriter& writer) {
  // Has to run while the connection is open: on leaving write-ahead mode, SQLite brings the log's
  // contents into the main file and removes the log.
  writer.ExecSql("PRAGMA journal_mode=DELETE;");
  writer.CloseWriter();
}

bool BringUpToDate(const std::filesystem::path& database, std::string* message) {
  ProjectorDatabaseWriter writer(database);
  if (!writer.OpenForWriting(message)) return false;
  CloseForGood(writer);
  return true;
}

// Appends a change for each row that the first part of the query has and the second hasn't.
bool AddChanges(sqlite3* database, const char* change, const TableLayout& table,
                const std::vector<std::string>& columns, const std::string& here, const std::string& there,
                json& changes, std::string* message) {
  // EXCEPT compares just the columns asked for and treats two NULLs as equal. With the keys alone
  // it finds rows that are gone; with all columns it finds new rows as well as altered ones.
  const std::string select = "SELECT " + QuotedNames(columns) + " FROM ";
  const std::string name = "." + QuotedName(table.name);
  const DatabaseStatement rows =
      PrepareStatement(database, select + here + name + " EXCEPT " + select + there + name);
  int step = SQLITE_ERROR;
  while (rows && (step = sqlite3_step(rows.get())) == SQLITE_ROW) {
    json row = json::object();
    for (std::size_t i = 0; i < columns.size(); ++i)
      row[columns[i]] = ValueToJson(rows.get(), static_cast<int>(i));
    changes.push_back({{"table", table.name}, {change, std::move(row)}});
  }
  return step == SQLITE_DONE || Fail(message, sqlite3_errmsg(database));
}

// Each change is one operation of the writer.
bool Apply(ProjectorDatabaseWriter& writer, const json& change, std::string* message) {
  // A change without a table, or with neither "put" nor "delete", makes at() throw, which
  // ApplyRowChanges turns into a failure. If both are there, "put" is taken.
  const auto& table = change.at("table").get_ref<const std::string&>();
  const auto row = change.find("put");
  return row != change.end() ? writer.PutRow(table, RowFromJson(*row), message)
                             : writer.DeleteRow(table, RowFromJson(change.at("delete")), message);
}

// All of the changes or none. Rows may refer to rows that come later.
bool ApplyAll(ProjectorDatabaseWriter& writer, const json& changes, std::string* message) {
  if (!writer.BeginTransaction(message) || !writer.ExecSql("PRAGMA defer_foreign_keys=ON;", message))
    return false;
  for (const json& change : changes) {
    if (!Apply(writer, change, message)) return false;
  }
  return writer.CommitTransaction(message);
}

}  // namespace

bool FindRowChanges(const std::filesystem::path& before, const std::filesystem::path& after,
                    const DeltaVersions& versions, std::string* document, std::string* message) {
  // The queries below use the newer file's tables and columns on both files, so both need the same
  // layout first. This writes to the files, so callers should pass copies, as PublishDelta does.
  if (!BringUpToDate(before, message) || !BringUpToDate(after, message)) return false;
  const DatabaseConnection database = OpenPlainDatabase(after);
  const DatabaseStatement attach = PrepareStatement(database.get(), "ATTACH ? AS earlier");
  if (!attach) return Fail(message, "unable to open " + after.string());
  // Bound as a value, so a quote in the path cannot upset the statement. From here "main" is the
  // newer database and "earlier" the older.
  sqlite3_bind_text(attach.get(), 1, before.c_str(), -1, SQLITE_TRANSIENT);
  if (sqlite3_step(attach.get()) != SQLITE_DONE) return Fail(message, sqlite3_errmsg(database.get()));

  // What goes makes room for what comes: some labels are unique.
  json changes = json::array();
  const std::vector<TableLayout> tables = ReadTableLayouts(database.get());
  // With rows 1:a and 2:b before and 2:c and 3:d now, this loop gives a delete for key 1, and the
  // next one puts 2:c and 3:d. Row 2 needs no delete, as its key is still there.
  for (const TableLayout& table : tables) {
    if (!AddChanges(database.get(), "delete", table, table.keys, "earlier", "main", changes, message))
      return false;
  }
  for (const TableLayout& table : tables) {
    if (!AddChanges(database.get(), "put", table, table.columns, "main", "earlier", changes, message))
      return false;
  }
  // Text goes into the JSON values unchecked; dump() is what throws when it isn't UTF-8. The
  // digest names its tables without a schema, and SQLite looks in main before attached databases,
  // so it describes the newer one.
  try {
    *document = json{{"format", kFormat},
                     {"from", versions.from},
                     {"to", versions.to},
                     {"content", ContentDigest::Of(database.get())},
                     {"changes", std::move(changes)}}
                    .dump();
    return true;
  } catch (const json::exception&) {
    return Fail(message, "a text of the database is not UTF-8");
  }
}

bool ApplyRowChanges(const std::filesystem::path& database, const std::string& document,
                     const DeltaVersions& versions, std::string* message) {
  try {
    const json delta = json::parse(document);
    // These checks come before the database is opened, so a document of the wrong kind or for
    // other versions leaves the file untouched.
    if (delta.at("format") != kFormat) return Fail(message, "the document has another format");
    if (delta.at("from") != versions.from || delta.at("to") != versions.to)
      return Fail(message, "the changes are for other versions");
    const json& changes = delta.at("changes");
    if (changes.size() > kMostChanges) return Fail(message, "there are too many changes");

    ProjectorDatabaseWriter writer(database);
    if (!writer.OpenForWriting(message)) return false;
    if (!ApplyAll(writer, changes, message)) {
      writer.RollbackTransaction();
      return false;
    }
    // Closed before the digest is taken, as that reads the file through a connection of its own.
    // The changes are committed by now, so a mismatch below can no longer be rolled back.
    CloseForGood(writer);
    const std::string content = ContentDigest::Of(OpenPlainDatabase(database).get());
    // An empty digest means that the rows couldn't be read. It is refused first, or it would match
    // a document whose own digest had failed.
    return (!content.empty() && delta.at("content") == content) ||
           Fail(message, "the changes lead to another database than the server's");
  } catch (const json::exception&) {
    return Fail(message, "the document is no list of row changes");
  }
}

}  // namespace quern
