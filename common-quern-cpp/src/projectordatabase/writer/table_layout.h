// What the tables of a database file are made of, for those who treat all of them alike.
#pragma once

#include <sqlite3.h>

#include <string>
#include <vector>

namespace quern {

struct TableLayout {
  std::string name;
  std::vector<std::string> columns;  // by name, as files of different age have them in different orders
  std::vector<std::string> keys;     // those of the columns that tell one row from another
};

// Without columns when the file has no such table.
TableLayout ReadTableLayout(sqlite3* database, std::string table);

// Every table whose rows can be told apart, by name.
std::vector<TableLayout> ReadTableLayouts(sqlite3* database);

// As SQL has it, whatever the name holds.
std::string QuotedName(const std::string& name);
std::string QuotedNames(const std::vector<std::string>& names);  // between commas

}  // namespace quern
