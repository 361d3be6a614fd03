// SQLite's handles, which close themselves.
#pragma once

#include <sqlite3.h>

#include <cstdint>
#include <filesystem>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "projectordatabase/file/database_key.h"

namespace quern {

struct CloseDatabase {
  // What an in-memory database reads in place; it outlives the connection.
  std::shared_ptr<const Bytes> image;

  void operator()(sqlite3* database) const { sqlite3_close(database); }
};
using DatabaseConnection = std::unique_ptr<sqlite3, CloseDatabase>;

struct FinalizeStatement {
  void operator()(sqlite3_stmt* statement) const { sqlite3_finalize(statement); }
};
// Must be gone before its connection is.
using DatabaseStatement = std::unique_ptr<sqlite3_stmt, FinalizeStatement>;

// Opens a plain file for reading; null when that fails. Whoever holds the file locked is waited for a while,
// as a short write mustn't look like a missing database.
inline DatabaseConnection OpenPlainDatabase(const std::filesystem::path& path) {
  constexpr int kPatienceMs = 1000;
  sqlite3* handle = nullptr;
  const int opened = sqlite3_open_v2(path.string().c_str(), &handle, SQLITE_OPEN_READONLY, nullptr);
  DatabaseConnection database(handle);
  if (opened != SQLITE_OK) return nullptr;
  sqlite3_busy_timeout(handle, kPatienceMs);
  return database;
}

// Null when the text doesn't prepare, as when it names a column that the file doesn't have.
inline DatabaseStatement PrepareStatement(sqlite3* database, const std::string& sql) {
  sqlite3_stmt* statement = nullptr;
  sqlite3_prepare_v2(database, sql.c_str(), -1, &statement, nullptr);
  return DatabaseStatement(statement);
}

// Of a text or a blob, until the statement moves on.
inline std::string_view BytesOf(sqlite3_stmt* row, int column) {
  const auto* bytes = static_cast<const char*>(sqlite3_column_blob(row, column));
  return bytes ? std::string_view(bytes, sqlite3_column_bytes(row, column)) : std::string_view();
}

// Nothing when the file isn't a database, which SQLite finds out only now.
inline std::optional<std::int32_t> ReadUserVersion(sqlite3* database) {
  const DatabaseStatement query = PrepareStatement(database, "PRAGMA user_version");
  if (!query || sqlite3_step(query.get()) != SQLITE_ROW) return std::nullopt;
  return sqlite3_column_int(query.get(), 0);
}

}  // namespace quern
