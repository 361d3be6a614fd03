#include "projectordatabase/delta/publish.h"

#include <system_error>

#include "projectordatabase/delta/package.h"
#include "projectordatabase/delta/row_changes.h"
#include "projectordatabase/file/database_file.h"
#include "projectordatabase/file/fail.h"
#include "projectordatabase/file/private_folder.h"
#include "projectordatabase/install/database_candidates.h"

namespace quern {

std::filesystem::path PublishDelta(const std::filesystem::path& before, const std::filesystem::path& now,
                                   const std::filesystem::path& private_key, std::string* message) {
  const std::filesystem::path old_database = MakeDatabaseFilePaths(before).database;
  const std::filesystem::path new_database = MakeDatabaseFilePaths(now).database;
  const DeltaVersions versions{LocalDatabaseVersion(old_database), LocalDatabaseVersion(new_database)};
  if (versions.from.empty() || versions.to.empty()) {
    Fail(message, "a folder lacks its manifest");
    return {};
  }
  const std::string name = DeltaPackageName(versions.from, versions.to);
  if (name.find('/') != std::string::npos) {
    Fail(message, "a version with a / cannot name a file");
    return {};
  }

  const PrivateFolder work("halvo-delta-");
  const std::filesystem::path old_copy = work / "before.db", new_copy = work / "now.db";
  const std::filesystem::path package = now / "deltas" / name;
  std::error_code error;
  std::filesystem::create_directories(package.parent_path(), error);
  std::string document;
  // Applied here first: no client is to find out that the changes don't lead there.
  const bool made = CopyAsPlainDatabase(old_database, old_copy, message) &&
                    CopyAsPlainDatabase(new_database, new_copy, message) &&
                    FindRowChanges(old_copy, new_copy, versions, &document, message) &&
                    ApplyRowChanges(old_copy, document, versions, message) &&
                    WriteDeltaPackage(package, private_key, CopyDatabaseKey(), document, message);
  return made ? package : std::filesystem::path();
}

}  // namespace quern
