// A catalogue file as large as any user will have.
#pragma once

#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <iterator>
#include <stdexcept>
#include <string>

#include "paths.h"
#include "projectordatabase/file/sqlite.h"

namespace quern {

// 2,000 projectors with ten lenses each, and 500 accessories.
inline constexpr const char* kRows = R"(
  PRAGMA foreign_keys = OFF;
  CREATE TEMP TABLE N AS WITH RECURSIVE Count(n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM Count WHERE n < 2000)
    SELECT n FROM Count;
  INSERT INTO Brands SELECT n, 'Brand ' || n FROM N WHERE n <= 20;
  INSERT INTO Projectors (IdProjector, IdBrand, Label, Ref, MatrixH, MatrixV, Width, Height, Depth, Model3DName,
      LumensNormalISO, LumensNormalANSI, Weight, PowerNormal220, ContrastRatio, IdChipTechnology, IdLampType)
    SELECT n, n % 20 + 1, 'Projector ' || n, 'REF-' || n * 7919 % 10007, 1920, 1200, 0.5, 0.2, 0.6, 'body ' || n,
      12000 + n, 11000 + n, 25.5, 1450, 10000, 3, 1 FROM N;
  INSERT INTO Lenses (IdLens, Ref, Label, IdBrand, Weight, MinFValue, MaxFValue)
    SELECT n, 'L-' || n, 'Lens ' || n, n % 20 + 1, 2.5, 1.8, 2.4 FROM N WHERE n <= 200;
  INSERT INTO Relations
    SELECT P.n, (P.n * 3 + L.n) % 200 + 1, 1.3, 1.7,
      '(1.1186*SW*RACINE(1+MV*MV/(MH*MH))-0.0857)/SW', '(1.4458*SW*RACINE(1+MV*MV/(MH*MH))-0.1085)/SW',
      '1.1186*L*RACINE(1+MV*MV/(MH*MH))/(L+0.0857)', '1.4458*L*RACINE(1+MV*MV/(MH*MH))/(L+0.1085)',
      '[{"x":0.65,"y":0.31},{"x":0.6,"y":0.55},{"x":-0.6,"y":0.55},{"x":-0.65,"y":0.31},' ||
      '{"x":-0.65,"y":-0.31},{"x":-0.6,"y":-0.55},{"x":0.6,"y":-0.55},{"x":0.65,"y":-0.31}]',
      L.n = 1, 0, 0, L.n, 5, 9
    FROM N AS P JOIN N AS L ON L.n <= 10;
  INSERT INTO Accessories (IdAccessory, Label, Ref, IdBrand, Weight)
    SELECT n, 'Accessory ' || n, 'A-' || n, n % 20 + 1, 3 FROM N WHERE n <= 500;
  INSERT INTO ProjectorAccessories
    SELECT P.n, (P.n + A.n * 50) % 500 + 1 FROM N AS P JOIN N AS A ON A.n <= 5;
)";

inline void Execute(sqlite3* database, const std::string& sql) {
  // One call runs the statements of the text in order and stops at the first that fails.
  if (sqlite3_exec(database, sql.c_str(), nullptr, nullptr, nullptr) != SQLITE_OK) {
    // The message belongs to the connection; the exception keeps a copy, which is still there once
    // unwinding has closed the database.
    throw std::runtime_error(sqlite3_errmsg(database));
  }
}

// Creates the file if there is none yet, which is how LargeDatabase gets an empty one. The handle
// belongs to the returned connection.
inline DatabaseConnection Open(const std::filesystem::path& path) {
  sqlite3* handle = nullptr;
  sqlite3_open(path.c_str(), &handle);
  return DatabaseConnection(handle);
}

class LargeDatabase {
 public:
  LargeDatabase() {
    std::ifstream schema(HALVO_SOURCE_DIR "/common-quern-cpp/data/sample/schema.sql");
    // Local to the constructor, so the connection is closed before anyone gets the path.
    const DatabaseConnection database = Open(path);
    // A schema that can't be read comes out as empty text, which runs without an error; the rows
    // then fail for want of tables, and Execute throws.
    Execute(database.get(), std::string(std::istreambuf_iterator<char>(schema), {}));
    // One transaction around the rows spares SQLite a commit to disk after each statement.
    Execute(database.get(), std::string("BEGIN;") + kRows + "COMMIT");
  }
  ~LargeDatabase() { std::filesystem::remove(path); }

  // Set before the constructor's body runs, though declared below it. The process id keeps two
  // benchmark programs running at once from writing to the same file.
  const std::filesystem::path path =
      std::filesystem::temp_directory_path() / ("halvo-bench-" + std::to_string(::getpid()) + ".db");
};

// Builds the file at the first call and returns the same path afterwards. The static object
// deletes the file at normal program exit, so nothing may rely on the path after that. As the
// function is inline, the source files that include it share one object.
inline const std::filesystem::path& LargeDatabasePath() {
  static const LargeDatabase database;
  return database.path;
}

}  // namespace quern
