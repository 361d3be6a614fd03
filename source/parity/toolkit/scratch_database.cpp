/*
 * Gives a case its own copy of the projector database and loads a catalogue from it. Rows have to
 * be added between CopyDatabase and LoadScratchCatalogue to be in the catalogue when it loads.
 */
#include "parity/toolkit/scratch_database.h"

#include <stdexcept>
#include <system_error>

#include "projectordatabase/catalogue/loader.h"
#include "projectordatabase/catalogue/lookups.h"

namespace halvo::parity {

void CheckScratchStep(bool succeeded, const std::string& step, const std::string& detail) {
  if (succeeded) return;
  throw std::runtime_error("scratch database: " + step + (detail.empty() ? "" : ": " + detail));
}

std::filesystem::path CopyDatabase(std::string_view lot, int number) {
  const std::filesystem::path path =
      std::filesystem::temp_directory_path() /
      ("halvo_parity_" + std::string(lot) + "_" + std::to_string(number) + ".db");
  std::error_code error;
  // SQLite would take side files of an earlier run for those of the new copy, so they go too. The
  // database itself has to go because copy_file fails when its target exists.
  for (const char* suffix : {"", "-wal", "-shm"}) {
    std::filesystem::path old = path;
    // A failure here isn't reported; a database left in place makes the copy below fail.
    std::filesystem::remove(old += suffix, error);
  }
  const std::filesystem::path source = quern::DefaultProjectorDatabasePath();
  std::filesystem::copy_file(source, path, error);
  CheckScratchStep(!error, "copy of " + source.string(), error.message());
  return path;
}

std::shared_ptr<const quern::ProjectorDatabase> LoadScratchCatalogue(const std::filesystem::path& path) {
  auto catalogue = std::make_shared<quern::ProjectorDatabase>(path);
  const bool loaded = quern::LoadProjectorDatabase(*catalogue);
  CheckScratchStep(loaded, "load", std::to_string(quern::DatabaseStatus(*catalogue)));
  return catalogue;
}

}  // namespace halvo::parity
