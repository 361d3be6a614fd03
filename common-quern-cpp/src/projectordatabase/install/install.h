// Puts a new database file in the place of the current one. Whatever fails, and whenever the process ends,
// there is a whole database at the target: the old one or the new one. Programs that install at once wait for
// each other.
#pragma once

#include <cstdint>
#include <filesystem>
#include <string>

#include "projectordatabase/file/database_key.h"

namespace quern {

// Whether a file of that size can be installed there, as far as that can be told without one.
bool CanInstall(const std::filesystem::path& target, std::uint64_t bytes, std::string* message = nullptr);

// Copies the source; an open connection to the old file keeps reading the old file.
bool InstallDatabaseFile(const std::filesystem::path& source, const std::filesystem::path& target,
                         std::string* message = nullptr);

// Whether an encrypted download is the one that the server's manifest announces in its payload fields.
bool MatchesPayload(const std::filesystem::path& download, const std::filesystem::path& remote_manifest,
                    std::string* message = nullptr);

// Keeps the database encrypted on the disk: installs the download as it is, once it matches, with that
// manifest beside it. This is how the updater installs a whole database.
bool VerifyDownloadedDatabase(const std::filesystem::path& download,
                              const std::filesystem::path& remote_manifest,
                              const std::filesystem::path& target,
                              const std::filesystem::path& local_manifest, std::string* message = nullptr);

// Installs a database file and the manifest that describes it, so that other programs find both or neither.
bool InstallWithManifest(const std::filesystem::path& source, const std::filesystem::path& manifest,
                         const std::filesystem::path& target, const std::filesystem::path& local_manifest,
                         std::string* message = nullptr);

// Leaves a plain database on the disk: decrypts the download and installs that, once it matches the manifest.
// The local manifest is left to the caller. The updater doesn't call this.
bool ApplyVerifiedUpdate(const std::filesystem::path& download, const std::filesystem::path& remote_manifest,
                         const std::filesystem::path& target, const Bytes& key, const Bytes& iv,
                         std::string* message = nullptr);

// After a plain database was changed in place.
bool RewriteLocalManifest(const std::filesystem::path& database, const std::filesystem::path& manifest,
                          const std::string& version, std::string* message = nullptr);

}  // namespace quern
