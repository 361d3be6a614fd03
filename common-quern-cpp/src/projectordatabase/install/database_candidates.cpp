/*
 * Picks a database by trying the candidates in order and stopping at the first whose schema major
 * fits or whose version can't be read. A manifest is looked for under one fixed name in the
 * database's own folder.
 */
#include "projectordatabase/install/database_candidates.h"

#include <system_error>

namespace quern {
namespace {

constexpr const char* kManifestName = "projectors.manifest";

}  // namespace

DatabaseFilePaths MakeDatabaseFilePaths(const std::filesystem::path& folder) {
  return {folder / "projectors.db.enc", folder / kManifestName};
}

std::filesystem::path ManifestPathBeside(const std::filesystem::path& database) {
  return database.parent_path() / kManifestName;
}

std::string LocalDatabaseVersion(const std::filesystem::path& database) {
  DatabaseManifest manifest;
  if (database.empty() || !ReadManifest(ManifestPathBeside(database), manifest)) return {};
  return manifest.version;
}

bool DatabaseSchemaAcceptable(const std::filesystem::path& database) {
  SchemaVersion schema;
  return !ReadDatabaseUserVersion(database, &schema) || schema.major == kSchemaMajor;
}

DatabaseCandidateScan ScanDatabaseCandidates(const std::vector<std::filesystem::path>& candidates) {
  DatabaseCandidateScan scan;
  for (const std::filesystem::path& candidate : candidates) {
    std::error_code error;
    // With the error code given, a path that can't be examined is skipped like a missing one
    // instead of throwing.
    if (candidate.empty() || !std::filesystem::is_regular_file(candidate, error)) continue;
    SchemaVersion schema;
    if (!ReadDatabaseUserVersion(candidate, &schema) || schema.major == kSchemaMajor) {
      scan.outcome = CandidateOutcome::kChosen;
      scan.chosen = candidate;
      return scan;
    }
    // The list is empty only before the first refused file is added, so later ones don't overwrite
    // its version.
    if (scan.unsupported.empty()) scan.unsupported_version = schema;
    scan.unsupported.push_back(candidate);
  }
  // Reached only when nothing was chosen; if no file existed, the outcome stays kNone.
  if (!scan.unsupported.empty()) scan.outcome = CandidateOutcome::kUnsupportedOnly;
  return scan;
}

}  // namespace quern
