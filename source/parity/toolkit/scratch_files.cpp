/*
 * Hands out numbered paths in one folder per program, and puts copies of the projector database
 * there for cases to change and load.
 */
#include "parity/toolkit/scratch_files.h"

#include <stdexcept>
#include <system_error>

#include "projectordatabase/catalogue/loader.h"
#include "projectordatabase/catalogue/lookups.h"
#include "projectordatabase/file/private_folder.h"

namespace halvo::parity {

std::filesystem::path NewScratchFile(const std::string& name) {
  // Made at the first call and kept until the program ends, so paths stay usable across cases.
  static const quern::PrivateFolder folder("halvo-parity-");
  static int files = 0;
  // The number keeps equal names apart: "1-projectors.db", then "2-projectors.db".
  return folder / (std::to_string(++files) + "-" + name);
}

void CheckScratchStep(bool succeeded, const std::string& step, const std::string& detail) {
  if (succeeded) return;
  throw std::runtime_error("scratch database: " + step + (detail.empty() ? "" : ": " + detail));
}

std::filesystem::path CopyDatabase() {
  std::filesystem::path path = NewScratchFile("projectors.db");
  std::error_code error;
  const std::filesystem::path source = quern::DefaultProjectorDatabasePath();
  // Nothing has to be removed first, since the path is new with each call.
  std::filesystem::copy_file(source, path, error);
  CheckScratchStep(!error, "copy of " + source.string(), error.message());
  return path;
}

std::shared_ptr<const quern::ProjectorDatabase> LoadScratchCatalogue(const std::filesystem::path& path) {
  auto catalogue = std::make_shared<quern::ProjectorDatabase>(path);
  const bool loaded = quern::LoadProjectorDatabase(*catalogue);
  // The message of a failed load ends with the status number of the catalogue.
  CheckScratchStep(loaded, "load", std::to_string(quern::DatabaseStatus(*catalogue)));
  return catalogue;
}

}  // namespace halvo::parity
