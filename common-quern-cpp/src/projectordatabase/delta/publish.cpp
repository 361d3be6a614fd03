/*
 * Builds a delta package out of two published folders. It takes a version from each manifest,
 * copies both databases as plain files into a private folder, finds the row changes between the
 * copies and tries them on the older copy before packing them. The work is one chain of
 * conditions, so the first step that fails ends it and no package is written after a failed trial.
 */
#include "projectordatabase/delta/publish.h"

#include <system_error>

#include "projectordatabase/delta/package.h"
#include "projectordatabase/delta/row_changes.h"
#include "projectordatabase/file/database_file.h"
#include "projectordatabase/file/fail.h"
#include "projectordatabase/file/private_folder.h"
#include "projectordatabase/install/database_candidates.h"

namespace quern {
namespace {

// Empty when the manifest is of no use. Clients would refuse a database that it doesn't describe, or take
// changes that were made for another.
std::string PublishedVersion(const DatabaseFilePaths& files, std::string* message) {
  DatabaseManifest manifest;
  if (!ReadManifest(files.manifest, manifest) || manifest.version.empty()) {
    Fail(message, "there is no version in " + files.manifest.string());
    return {};
  }
  if (IsFileOfManifest(files.database, manifest)) return manifest.version;
  Fail(message, files.manifest.string() + " describes another file than the database beside it");
  return {};
}

}  // namespace

std::filesystem::path PublishDelta(const std::filesystem::path& before, const std::filesystem::path& now,
                                   const std::filesystem::path& private_key, std::string* message) {
  const DatabaseFilePaths old_files = MakeDatabaseFilePaths(before), new_files = MakeDatabaseFilePaths(now);
  DeltaVersions versions;
  versions.from = PublishedVersion(old_files, message);
  // Asked only when the first succeeded, so that the first failure's message stays. Otherwise
  // versions.to remains empty, and the one check below covers both.
  if (!versions.from.empty()) versions.to = PublishedVersion(new_files, message);
  if (versions.to.empty()) return {};
  const std::string name = DeltaPackageName(versions.from, versions.to);
  // Going from a/b to c would otherwise give deltas/a/b-to-c.zip, in a folder below the intended
  // one.
  if (name.find('/') != std::string::npos) {
    Fail(message, "a version with a / cannot name a file");
    return {};
  }

  const PrivateFolder work("halvo-delta-");
  const std::filesystem::path old_copy = work / "before.db", new_copy = work / "now.db";
  const std::filesystem::path package = now / "deltas" / name;
  std::error_code error;
  // The error isn't looked at here: without the folder, writing the package fails and says so.
  std::filesystem::create_directories(package.parent_path(), error);
  std::string document;
  // Applied here first: no client is to find out that the changes don't lead there.
  const bool made = CopyAsPlainDatabase(old_files.database, old_copy, message) &&
                    CopyAsPlainDatabase(new_files.database, new_copy, message) &&
                    FindRowChanges(old_copy, new_copy, versions, &document, message) &&
                    ApplyRowChanges(old_copy, document, versions, message) &&
                    WriteDeltaPackage(package, private_key, CopyDatabaseKey(), document, message);
  return made ? package : std::filesystem::path();
}

}  // namespace quern
