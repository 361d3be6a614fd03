/*
 * Reads from SQLite's own catalogue which columns and keys a table has, and quotes names for use
 * in SQL that is put together at run time. When a query can't be prepared, the result is simply
 * without columns or tables.
 */
#include "projectordatabase/writer/table_layout.h"

#include <utility>

#include "projectordatabase/file/sqlite.h"
#include "text/utf8.h"

namespace quern {
namespace {

std::string TextOf(const DatabaseStatement& query, int column) {
  const auto* text = reinterpret_cast<const char*>(sqlite3_column_text(query.get(), column));
  // SQL NULL comes as a null pointer, from which no string may be built.
  return text ? text : "";
}

}  // namespace

TableLayout ReadTableLayout(sqlite3* database, std::string table) {
  TableLayout layout{std::move(table), {}, {}};
  const DatabaseStatement query =
      PrepareStatement(database, "SELECT name, pk FROM pragma_table_info(?) ORDER BY name");
  if (!query) return layout;
  sqlite3_bind_text(query.get(), 1, layout.name.c_str(), -1, SQLITE_TRANSIENT);
  while (sqlite3_step(query.get()) == SQLITE_ROW) {
    layout.columns.push_back(TextOf(query, 0));
    // pk is 0 outside the primary key. The keys come by name, not as declared: a key of
    // IdProjector, IdLens reads as IdLens, IdProjector.
    if (sqlite3_column_int(query.get(), 1)) layout.keys.push_back(layout.columns.back());
  }
  return layout;
}

std::vector<TableLayout> ReadTableLayouts(sqlite3* database) {
  std::vector<TableLayout> layouts;
  const DatabaseStatement query =
      PrepareStatement(database, "SELECT name FROM sqlite_master WHERE type = 'table' ORDER BY name");
  while (query && sqlite3_step(query.get()) == SQLITE_ROW) {
    TableLayout layout = ReadTableLayout(database, TextOf(query, 0));
    // Leaves out tables without a declared primary key, such as SQLite's own sqlite_sequence.
    if (!layout.keys.empty()) layouts.push_back(std::move(layout));
  }
  return layouts;
}

std::string QuotedName(const std::string& name) {
  // A quote inside the name is doubled: a"b becomes "a""b".
  return '"' + ReplaceAll(name, "\"", "\"\"") + '"';
}

std::string QuotedNames(const std::vector<std::string>& names) {
  std::string list;
  for (const std::string& name : names) list += (list.empty() ? "" : ", ") + QuotedName(name);
  return list;
}

}  // namespace quern
