/*
 * Installs a database by copying it to a staging file beside the target, giving the old file a
 * second name and renaming the staging file over the target, with the folder's lock requested
 * first. A download gets there by one of two ways. Either its size and hash are checked as it came
 * and it is installed together with its manifest, or it is decrypted beside the target, verified
 * in that form and installed plain, with the local manifest left alone.
 */
#include "projectordatabase/install/install.h"

#include <fcntl.h>
#include <unistd.h>

#include <array>
#include <cerrno>
#include <chrono>
#include <memory>
#include <system_error>
#include <vector>

#include "projectordatabase/file/database_file.h"
#include "projectordatabase/file/fail.h"
#include "projectordatabase/file/folder_lock.h"
#include "projectordatabase/install/manifest.h"

namespace quern {
namespace {

namespace fs = std::filesystem;

// SQLite's write-ahead log and the shared memory that indexes it, both named after the database
// file.
constexpr std::array<const char*, 2> kSideFiles = {"-wal", "-shm"};

fs::path With(fs::path path, const std::string& suffix) {
  return path += suffix;
}

void Remove(const fs::path& path) {
  std::error_code ignored;
  fs::remove(path, ignored);
}

// Where a new file is written before it takes the place of the target. The name is this program's alone, as
// not every file system knows locks.
fs::path StagingPath(const fs::path& target) {
  // For process 4321, `projectors.db.enc` becomes `projectors.db.enc.4321.new`. It lies in the
  // target's folder, so the later rename doesn't cross file systems.
  return With(target, "." + std::to_string(::getpid()) + ".new");
}

// Matches the staging files of all process numbers. Paths are collected before the first removal,
// because it is unspecified whether a directory iterator notices files removed during its walk.
void RemoveOldStaging(const fs::path& target) {
  std::error_code error;
  const std::string name = target.filename().string() + ".";
  std::vector<fs::path> old;
  for (fs::directory_iterator entry(target.parent_path(), error), end; !error && entry != end;
       entry.increment(error)) {
    const std::string other = entry->path().filename().string();
    if (other.starts_with(name) && other.ends_with(".new")) old.push_back(entry->path());
  }
  for (const fs::path& path : old) Remove(path);
}

void RemoveWithSideFiles(const fs::path& path) {
  Remove(path);
  for (const char* suffix : kSideFiles) Remove(With(path, suffix));
}

fs::path BackupPath(const fs::path& target) {
  return With(target, ".bak");
}

// Of programs that ended while they installed. Needs the lock of the target's folder.
void RemoveLeftovers(const fs::path& target) {
  RemoveOldStaging(target);
  RemoveWithSideFiles(BackupPath(target));
}

// The old file stays where it is, so that there is a database at every moment.
bool BackUp(const fs::path& target, std::string* message) {
  const fs::path backup = BackupPath(target);
  std::error_code error;
  // A second name takes no room for data and leaves the target as it is. The full copy is for file
  // systems that refuse the link.
  fs::create_hard_link(target, backup, error);
  if (error) fs::copy_file(target, backup, fs::copy_options::overwrite_existing, error);
  if (!error) return true;
  Remove(backup);
  return Fail(message, error == std::errc::no_space_on_device
                           ? "there is no room for a copy of the current database"
                           : "unable to backup current database");
}

// What the backup of the target takes: nothing, where one file can have two names.
std::uint64_t BackupBytes(const fs::path& target, const fs::path& staging) {
  std::error_code error;
  const std::uintmax_t size = fs::file_size(target, error);
  if (error) return 0;
  const fs::path second_name = BackupPath(target);
  // Tries a link with the staging file, which the caller has just created, rather than with the
  // database itself. If the link is refused, a target of 300 MB adds 300 MB to the room needed.
  fs::create_hard_link(staging, second_name, error);
  Remove(second_name);
  return error ? size : 0;
}

// SQLite would read the old file's log into the new file.
bool MoveSideFiles(const fs::path& from, const fs::path& to) {
  bool moved = true;
  for (const char* suffix : kSideFiles) {
    std::error_code error;
    fs::rename(With(from, suffix), With(to, suffix), error);
    // A side file that doesn't exist counts as moved, since a closed database usually has none.
    moved = moved && (!error || error == std::errc::no_such_file_or_directory);
  }
  return moved;
}

// Whoever reads the target meanwhile reads the old file or the new one.
std::error_code ReplaceFile(const fs::path& source, const fs::path& target) {
  // Needs no backup: the target isn't touched before the rename, so after a failure only the
  // staging file has to go.
  const fs::path staging = StagingPath(target);
  RemoveOldStaging(target);
  std::error_code error;
  fs::copy_file(source, staging, fs::copy_options::overwrite_existing, error);
  if (!error) fs::rename(staging, target, error);
  if (error) Remove(staging);
  return error;
}

// Needs the lock of the target's folder.
bool ReplaceDatabase(const fs::path& source, const fs::path& target, std::string* message) {
  const fs::path staging = StagingPath(target);
  const fs::path backup = BackupPath(target);
  RemoveLeftovers(target);
  std::error_code error;
  fs::copy_file(source, staging, fs::copy_options::overwrite_existing, error);
  if (error) {
    Remove(staging);
    return Fail(message, "unable to copy update package to staging path");
  }

  // Looks at the name itself without following it, so a symbolic link whose destination is gone
  // still counts as present.
  if (fs::exists(fs::symlink_status(target, error)) && !BackUp(target, message)) {
    Remove(staging);
    return false;
  }

  // The side files take the backup's names, `x-wal` becoming `x.bak-wal`, so they can be put back
  // after a failure or deleted along with the backup.
  bool promoted = MoveSideFiles(target, backup);
  if (promoted) {
    fs::rename(staging, target, error);
    promoted = !error;
  }
  // A failed rename leaves the old target in place, so only its side files must return. This has
  // to come before the backup's files are removed, or they would be deleted with it.
  if (!promoted) {
    MoveSideFiles(backup, target);
    Remove(staging);
  }
  RemoveWithSideFiles(backup);
  return promoted || Fail(message, "unable to promote staged database");
}

// Null when there can be no such folder.
std::unique_ptr<FolderLock> LockFolderOf(const fs::path& target, std::string* message) {
  std::error_code error;
  fs::create_directories(target.parent_path(), error);
  // The lock is handed back even when it isn't held, so file systems without locks can still be
  // installed to. Callers test only for null.
  if (!error) return std::make_unique<FolderLock>(target.parent_path(), FolderLock::WhenTaken::kWait);
  Fail(message, "unable to create target directory");
  return nullptr;
}

}  // namespace

// Finds out by trying: it makes the folder, creates an empty staging file and removes it again.
// Leftovers go before the free space is read, so the room they took counts as available.
bool CanInstall(const fs::path& target, std::uint64_t bytes, std::string* message) {
  const fs::path folder = target.parent_path();
  const fs::path staging = StagingPath(target);
  std::error_code error;
  fs::create_directories(folder, error);
  if (!error) {
    const FolderLock lock(folder, FolderLock::WhenTaken::kWait);
    RemoveLeftovers(target);
    const int file = ::open(staging.c_str(), O_WRONLY | O_CREAT | O_CLOEXEC, 0666);
    // Saved before another call can change errno; the checks at the end use it to tell a full disk
    // from other failures.
    if (file < 0) error.assign(errno, std::generic_category());
    if (file >= 0) ::close(file);
    bytes += BackupBytes(target, staging);
    Remove(staging);
  }
  std::error_code unknown;
  const fs::space_info disk = fs::space(folder, unknown);
  // Free space that can't be determined doesn't stand in the way; only a known shortage does.
  if (error == std::errc::no_space_on_device || (!error && !unknown && disk.available < bytes)) {
    // Whole megabytes plus one, so the figure is never too low: 1,500,000 bytes are reported as 2
    // MB.
    return Fail(message, "there is no room for " + std::to_string(bytes / 1'000'000 + 1) + " MB in " +
                             folder.string());
  }
  return !error || Fail(message, "there is no permission to write into " + folder.string() + " (" +
                                     error.message() + ")");
}

bool InstallDatabaseFile(const fs::path& source, const fs::path& target, std::string* message) {
  const auto lock = LockFolderOf(target, message);
  return lock && ReplaceDatabase(source, target, message);
}

// Judges the download as it came, still undecrypted. The size is compared first, which spares
// hashing a file that was cut short.
bool MatchesPayload(const fs::path& download, const fs::path& remote_manifest, std::string* message) {
  std::error_code error;
  if (!fs::exists(download, error)) return Fail(message, "downloaded encrypted database does not exist");
  DatabaseManifest manifest;
  std::string reason;
  if (!ReadManifest(remote_manifest, manifest, &reason)) {
    return Fail(message, "cannot parse remote manifest: " + reason);
  }
  if (manifest.payload_hash.empty() || manifest.payload_bytes == 0) {
    return Fail(message,
                "remote manifest carries no payload_hash/payload_bytes: the CDN is not published for "
                "encrypted-at-rest clients");
  }
  const std::uintmax_t size = fs::file_size(download, error);
  // The announced size isn't zero at this point, so an empty download can't pass.
  if (error || size != manifest.payload_bytes) {
    return Fail(message, "downloaded file size does not match payload_bytes (truncated download?)");
  }
  if (FileSha256Hex(download) != manifest.payload_hash) {
    return Fail(message, "downloaded file hash does not match payload_hash");
  }
  return true;
}

bool VerifyDownloadedDatabase(const fs::path& download, const fs::path& remote_manifest,
                              const fs::path& target, const fs::path& local_manifest, std::string* message) {
  return MatchesPayload(download, remote_manifest, message) &&
         InstallWithManifest(download, remote_manifest, target, local_manifest, message);
}

bool InstallWithManifest(const fs::path& source, const fs::path& manifest, const fs::path& target,
                         const fs::path& local_manifest, std::string* message) {
  std::string reason;
  // Held until the function returns, so that another program waiting for this lock doesn't start
  // between the database and its manifest.
  const auto lock = LockFolderOf(target, &reason);
  if (!lock || !ReplaceDatabase(source, target, &reason)) {
    return Fail(message, "unable to install encrypted database: " + reason);
  }
  // The database goes first. If this step fails, the result is false although the new database is
  // already in place beside the old manifest.
  const std::error_code error = ReplaceFile(manifest, local_manifest);
  if (error) return Fail(message, "database installed but manifest update failed: " + error.message());
  return true;
}

bool ApplyVerifiedUpdate(const fs::path& download, const fs::path& remote_manifest, const fs::path& target,
                         const Bytes& key, const Bytes& iv, std::string* message) {
  if (!IsDatabaseKeyUsable(key, iv)) return Fail(message, kWrongKeyLength);
  std::error_code error;
  if (!fs::exists(download, error)) return Fail(message, "encrypted database file does not exist");
  if (!fs::exists(remote_manifest, error)) return Fail(message, "manifest file does not exist");

  const auto now = std::chrono::steady_clock::now().time_since_epoch().count();
  // The clock reading tells attempts apart. The ending must not be `.new`: the install clears such
  // files beside the target before it copies, and would delete its own source.
  const fs::path decrypted = With(With(target, "."), std::to_string(now) + ".dec");
  // Decryption writes into this folder before the install would create it. A failure here shows up
  // as a failed decryption.
  fs::create_directories(target.parent_path(), error);

  std::string reason;
  std::string failure;
  if (!DecryptFileAes256Cbc(download, decrypted, key, iv, &reason)) {
    failure = "unable to decrypt update file: ";
  } else if (!VerifyDatabaseFile(remote_manifest, decrypted, &reason)) {
    failure = "manifest verification failed after decrypt: ";
  } else if (!InstallDatabaseFile(decrypted, target, &reason)) {
    failure = "unable to apply verified update: ";
  }
  // Needed on every path: a failed decryption may leave half a file, and a successful install
  // copies its source instead of moving it.
  Remove(decrypted);
  return failure.empty() || Fail(message, failure + reason);
}

bool RewriteLocalManifest(const fs::path& database, const fs::path& manifest, const std::string& version,
                          std::string* message) {
  return WriteLocalManifest(database, manifest, version, false, message);
}

}  // namespace quern
