// Where the database file and its manifest lie, and which of several files is to be used.
#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "projectordatabase/install/manifest.h"

namespace quern {

struct DatabaseFilePaths {
  std::filesystem::path database;
  std::filesystem::path manifest;
};

// Of the installed database. Its name says "enc" whether or not it is encrypted.
DatabaseFilePaths MakeDatabaseFilePaths(const std::filesystem::path& folder);

std::filesystem::path ManifestPathBeside(const std::filesystem::path& database);

// As the manifest beside the file has it; empty without one.
std::string LocalDatabaseVersion(const std::filesystem::path& database);

// False only for a readable database with a schema that this build doesn't know. What cannot be read (a
// missing or encrypted file) may still turn out to be acceptable.
bool DatabaseSchemaAcceptable(const std::filesystem::path& database);

enum class CandidateOutcome { kChosen = 0, kNone = 1, kUnsupportedOnly = 2 };

struct DatabaseCandidateScan {
  CandidateOutcome outcome = CandidateOutcome::kNone;
  std::filesystem::path chosen;
  std::vector<std::filesystem::path> unsupported;  // passed over for their schema
  SchemaVersion unsupported_version;               // of the first of them
};

// Takes the first existing file with an acceptable schema.
DatabaseCandidateScan ScanDatabaseCandidates(const std::vector<std::filesystem::path>& candidates);

}  // namespace quern
