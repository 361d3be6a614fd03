/*
 * Compares the installed projector database with the server's and replaces it where wanted.
 * Synchronise copies the shared setup, claims the one download slot and runs Compare, then
 * Install, which needs the manifest and the work folder that Compare leaves behind. Install first
 * tries to apply only the changed rows to a copy, and otherwise loads the whole file. A step that
 * fails returns false and leaves its text in the status, which goes back to the caller.
 */
#include "networkconfig/database_update.h"

#include <algorithm>
#include <atomic>
#include <exception>
#include <filesystem>
#include <fstream>
#include <functional>
#include <mutex>
#include <optional>
#include <sstream>
#include <utility>

#include "networkconfig/http_get.h"
#include "projectordatabase/catalogue/loader.h"
#include "projectordatabase/catalogue/service.h"
#include "projectordatabase/delta/package.h"
#include "projectordatabase/delta/row_changes.h"
#include "projectordatabase/file/database_file.h"
#include "projectordatabase/file/fail.h"
#include "projectordatabase/file/private_folder.h"
#include "projectordatabase/install/database_candidates.h"
#include "projectordatabase/install/install.h"
#include "text/numbers.h"

namespace quern {
namespace {

namespace fs = std::filesystem;

constexpr const char* kWorkFolder = "halvo-update-";
constexpr std::uint64_t kLargestManifest = 64 << 10;
// This is 1,073,741,824 bytes. The shift is done in int, where 30 is the largest that fits.
constexpr std::uint64_t kLargestDatabase = 1 << 30;

struct SharedSetup {
  std::mutex mutex;
  DatabaseUpdateSetup setup;
};

// Never destroyed: the update check runs on a detached thread.
SharedSetup& Shared() {
  static SharedSetup& shared = *new SharedSetup;
  return shared;
}

// Hands out a copy, so the lock is not held while a caller waits for the network.
DatabaseUpdateSetup CurrentSetup() {
  const std::scoped_lock lock(Shared().mutex);
  return Shared().setup;
}

// Marks that a download runs, unless one does already.
class DownloadRun {
 public:
  // The exchange sets the flag and tells its former value in one step, so of two threads that
  // arrive together only one finds it unset.
  DownloadRun() : is_ours_(!DatabaseDownloadFlag().exchange(true)) {}
  ~DownloadRun() {
    // A run that was refused must leave the flag alone, or it would open the way for a second
    // download beside the first.
    if (is_ours_) DatabaseDownloadFlag() = false;
  }
  DownloadRun(const DownloadRun&) = delete;
  DownloadRun& operator=(const DownloadRun&) = delete;

  bool IsOurs() const { return is_ours_; }

 private:
  const bool is_ours_;
};

std::string FeedAddress(const NetworkSettings& settings, std::int32_t channel) {
  return settings.server + "/api/downloads/db/" + DatabaseChannelPath(channel);
}

// One comparison with the server, and what it needs.
class Synchronisation {
 public:
  // The settings are read once here, so the manifest, the changes and the whole file are asked of
  // the same server even if the settings change meanwhile.
  explicit Synchronisation(
      const DatabaseUpdateSetup& setup, ShowProgress show_progress = [](const std::string&) {})
      : log_(setup.log),
        show_progress_(std::move(show_progress)),
        installed_(MakeDatabaseFilePaths(fs::path(setup.module_root) / "modules/common_quern/data/db")),
        settings_(CurrentNetworkSettings()),
        feed_(FeedAddress(settings_, setup.channel)) {
    status.local_version = LocalDatabaseVersion(installed_.database);
  }

  // Fills the status. False when the server's database cannot be used.
  bool Compare() {
    show_progress_("Projector database: asking the server");
    // The folder is made only now: a program that ends while the server keeps it waiting leaves nothing
    // behind.
    std::ostringstream text;
    if (!Download("/projectors.manifest", kLargestManifest, text)) return false;
    folder_.emplace(kWorkFolder);
    // ReadManifest and MatchesPayload take a path, so the text goes to a file that stays for
    // Install.
    manifest_path_ = *folder_ / "projectors.manifest";
    std::ofstream file(manifest_path_, std::ios::binary);
    file << text.view();
    if (!IsWritten(file)) return false;
    std::string reason;
    if (!ReadManifest(manifest_path_, manifest_, &reason)) {
      return Fail(&status.error, "The manifest of the database server cannot be read: " + reason + ".");
    }
    status.remote_version = manifest_.version;
    // The versions are compared only for being different, not for which is later. Where they are
    // equal, the installed file is checked too, and a damaged one counts as an update.
    status.has_update = manifest_.version != status.local_version || !IsInstalledDatabaseWhole();
    // An equal or lower major number passes. On a refusal the remote version and has_update stay
    // filled in for the caller.
    status.needs_newer_module = manifest_.schema.major > kSchemaMajor;
    if (status.needs_newer_module) {
      return Fail(&status.error, "The new projector database needs a newer version of Halvo Engine.");
    }
    status.ok = true;
    return true;
  }

  // Call it only after Compare has returned true: it uses the folder without asking whether there
  // is one. Refusals that need no download come first.
  bool Install() {
    // A database that cannot be opened must not take the place of one that can.
    if (!HasDatabaseKey() && !LoadDatabaseKey()) {
      return Fail(&status.error, "The projector database is encrypted, and no key for it has been set.");
    }
    if (manifest_.payload_bytes > kLargestDatabase) {
      return Fail(&status.error, "The database server announces a database that is too large.");
    }
    std::string reason;
    if (!CanInstall(installed_.database, manifest_.payload_bytes, &reason)) return FailToInstall(reason);
    // A failure here is not the end; the whole file follows.
    if (InstallChanges()) return true;
    const fs::path download = *folder_ / "projectors.db.enc";
    std::ofstream file(download, std::ios::binary);
    if (!Download("/projectors.db.enc", manifest_.payload_bytes, file, ShowReceived(manifest_.payload_bytes)))
      return false;
    // This closes the file, so that its last buffered bytes are on the disk before it is read
    // again.
    if (!IsWritten(file)) return false;
    show_progress_("Projector database: checking what has come");
    if (!MatchesPayload(download, manifest_path_, &reason)) {
      return Fail(&status.error, "The downloaded database is refused: " + reason + ".");
    }
    if (!IsUsable(download)) return false;
    // The call also gets the paths of the installed files, and its answer is taken as whether the
    // new database is in place.
    return IsInstalled(
        VerifyDownloadedDatabase(download, manifest_path_, installed_.database, installed_.manifest, &reason),
        reason);
  }

  DatabaseUpdateStatus status;

 private:
  // A local manifest that cannot be read counts as damage as well, which leads to loading the
  // whole file.
  bool IsInstalledDatabaseWhole() const {
    DatabaseManifest manifest;
    return ReadManifest(installed_.manifest, manifest) && IsFileOfManifest(installed_.database, manifest);
  }

  // Where the installed database is known to be whole and another version than the server's, the rows that
  // changed may do. Whatever is wrong with them, the whole file is still to be had.
  bool InstallChanges() {
    const DeltaVersions versions{status.local_version, manifest_.version};
    // Without the public key a package of changes cannot be checked. Equal versions, as in a
    // forced update of the same one, have no changes between them, and a damaged file is no base
    // for any.
    if (settings_.public_key.empty() || versions.from == versions.to || !IsInstalledDatabaseWhole())
      return false;
    if (ChangeRows(versions)) return true;
    log_("[Projector] the changes of the database from version " + versions.from + " to " + versions.to +
         " cannot be used, so it is loaded whole: " + std::exchange(status.error, {}));
    return false;
  }

  // Works on a copy, which then takes the place of the installed database. Whatever comes of it, its files
  // are gone before the whole database needs their room.
  bool ChangeRows(const DeltaVersions& versions) {
    show_progress_("Projector database: loading the changes");
    const PrivateFolder work(kWorkFolder);
    const fs::path package = work / "delta.zip", plain = work / "changed.db";
    std::ofstream file(package, std::ios::binary);
    // Larger than the whole database, they are of no use.
    const std::uint64_t most_bytes = std::min(kLargestDeltaPackage, manifest_.payload_bytes);
    // The versions are free text from manifests and may hold characters that an address does not
    // allow.
    const std::string name = EscapedForAddress(DeltaPackageName(versions.from, versions.to));
    if (!Download("/deltas/" + name, most_bytes, file) || !IsWritten(file)) return false;

    show_progress_("Projector database: making the changes");
    std::string document;
    // The installed file is only read here; the rows change in the plain copy. The first step that
    // fails ends the chain, so the error is that step's own.
    if (!ReadDeltaPackage(package, settings_.public_key, CopyDatabaseKey(), &document, &status.error) ||
        !CopyAsPlainDatabase(installed_.database, plain, &status.error) ||
        !ApplyRowChanges(plain, document, versions, &status.error)) {
      return false;
    }
    // What was encrypted on this disk stays so.
    const bool is_encrypted = !IsPlainSqliteFile(installed_.database);
    const fs::path changed = is_encrypted ? work / "changed.db.enc" : plain;
    const fs::path manifest = work / "changed.manifest";
    if (is_encrypted &&
        !EncryptFileAes256Cbc(plain, changed, CopyDatabaseKey(), CopyDatabaseIv(), &status.error)) {
      return false;
    }
    std::string reason;
    // The changed file gets a manifest of its own, against which IsInstalledDatabaseWhole checks
    // it later. Both take their places only after the copy has been read completely.
    return IsUsable(changed) &&
           WriteLocalManifest(changed, manifest, versions.to, is_encrypted, &status.error) &&
           IsInstalled(
               InstallWithManifest(changed, manifest, installed_.database, installed_.manifest, &reason),
               reason);
  }

  // Takes note of how an installation ended.
  bool IsInstalled(bool installed, const std::string& reason) {
    // Done after a failure too.
    SharedDatabaseService().DropLoadedDatabase();
    // The reason comes by reference, so it holds what the installation wrote, whichever argument
    // the caller evaluated first.
    if (!installed) return FailToInstall(reason);
    status.local_version = manifest_.version;
    return true;
  }

  bool FailToInstall(const std::string& reason) {
    return Fail(&status.error, "The new database cannot be installed: " + reason + ".");
  }

  // Reads all of it: a database that lacks something must not take the place of one that is whole.
  bool IsUsable(const fs::path& download) {
    ProjectorDatabase catalogue(download);
    if (!LoadProjectorDatabase(catalogue)) {
      if (catalogue.status == 2) {
        return Fail(&status.error,
                    "The downloaded database has a schema that this version of Halvo Engine cannot read.");
      }
      // Status 1 means damage by itself. With another status the key decides: if it fits this
      // file, the file is at fault, else the key is.
      return Fail(&status.error,
                  catalogue.status == 1 || HasKeyOfDatabase(download)
                      ? "The downloaded database is damaged."
                      : "The downloaded database cannot be opened with the key that has been set.");
    }
    // Loading can succeed and still report damage, so both are asked.
    if (!catalogue.damage.empty()) {
      return Fail(&status.error, "The downloaded database is damaged: " + catalogue.damage + ".");
    }
    return !catalogue.Projectors.empty() || Fail(&status.error, "The downloaded database has no projectors.");
  }

  // Shows how much of a document of known size has come.
  std::function<void(std::uint64_t)> ShowReceived(std::uint64_t total) {
    const auto megabytes = [](std::uint64_t bytes) { return FixedText(static_cast<double>(bytes) / 1e6, 1); };
    // The function keeps a pointer to this object and must not outlive it; here it lives only as
    // long as the call of Download.
    return [this, all = " of " + megabytes(total) + " MB", megabytes,
            shown = std::string()](std::uint64_t received) mutable {
      const std::string now = megabytes(received);
      // Called for each piece that arrives, but a line is shown only when its figure differs from
      // the last one shown.
      if (now != std::exchange(shown, now)) show_progress_("Projector database: " + now + all);
    };
  }

  bool Download(const std::string& name, std::uint64_t most_bytes, std::ostream& target,
                const std::function<void(std::uint64_t)>& tell_received = {}) {
    const HttpResult result = HttpGet(feed_ + name, settings_, most_bytes, target, tell_received);
    return result.IsOk() || Fail(&status.error, result.Message() + " (" + result.detail + ")");
  }

  bool IsWritten(std::ofstream& file) {
    // Closing writes out what is still buffered. If that fails the stream goes bad, so the test
    // below covers it along with the earlier writes.
    file.close();
    return file || Fail(&status.error, "The download cannot be written to the disk.");
  }

  const std::function<void(const std::string&)> log_;
  const ShowProgress show_progress_;
  std::optional<PrivateFolder> folder_;
  fs::path manifest_path_;
  const DatabaseFilePaths installed_;
  // Must stay above feed_, which is built from it: members are initialised in the order of their
  // declaration.
  const NetworkSettings settings_;
  const std::string feed_;
  DatabaseManifest manifest_;
};

// Whether the user has been told in this run that the server's database needs a newer module.
std::atomic<bool> is_newer_module_told = false;

constexpr const char* kNoRoot = "Plugin root path is not set.";

DatabaseUpdateStatus Refusal(const char* error) {
  DatabaseUpdateStatus status;
  status.error = error;
  return status;
}

DatabaseUpdateStatus Synchronise(bool is_forced, const ShowProgress& show_progress) {
  const DatabaseUpdateSetup setup = CurrentSetup();
  if (setup.module_root.empty()) return Refusal(kNoRoot);
  // Declared before the synchronisation and so destroyed after it: the flag falls only when that
  // object and its work folder are gone.
  const DownloadRun run;
  if (!run.IsOurs()) return Refusal("A database download is already running.");
  Synchronisation synchronisation(setup, show_progress);
  // Without force, an installed database that is current counts as success with nothing installed.
  // With force, Install runs in any case once Compare has succeeded.
  synchronisation.status.ok =
      synchronisation.Compare() &&
      ((!is_forced && !synchronisation.status.has_update) || synchronisation.Install());
  return synchronisation.status;
}

}  // namespace

void SetUpDatabaseUpdates(DatabaseUpdateSetup setup) {
  // Its answer is not needed here: Install tries again where there is still no key.
  LoadDatabaseKey();
  const std::scoped_lock lock(Shared().mutex);
  Shared().setup = std::move(setup);
}

std::string DatabaseChannelPath(std::int32_t channel) {
  // Any number other than 1 means the normal channel, so 0 and 7 give the same.
  return channel == 1 ? "test" : "prod";
}

std::string DatabaseFeedUrl(std::int32_t channel) {
  return FeedAddress(CurrentNetworkSettings(), channel);
}

bool ForceUpdate(std::string& version, std::string& error, bool& needs_newer_module,
                 const ShowProgress& show_progress) {
  const DatabaseUpdateStatus status = Synchronise(true, show_progress);
  needs_newer_module = status.needs_newer_module;
  // The caller gets the text here, so the check at startup need not tell it again.
  if (needs_newer_module) is_newer_module_told = true;
  (status.ok ? version : error) = status.ok ? status.local_version : status.error;
  return status.ok;
}

DatabaseUpdateStatus CheckDatabaseUpdateStatus() {
  const DatabaseUpdateSetup setup = CurrentSetup();
  if (setup.module_root.empty()) return Refusal(kNoRoot);
  // Claims no download slot, so it also answers while a download runs.
  Synchronisation synchronisation(setup);
  synchronisation.Compare();
  return synchronisation.status;
}

void StartupUpdateCheckThread(bool is_switched_on) {
  // An exception that left the body of a thread would end the whole program.
  try {
    const DatabaseUpdateSetup setup = CurrentSetup();
    if (!is_switched_on)
      return setup.log("[Projector] update check skipped: switched off in the preferences");
    const NetworkSettings settings = CurrentNetworkSettings();
    // No server is a normal state and stays silent. A problem with the deployment goes on, so that
    // the failed request writes it to the log.
    if (settings.server.empty() && settings.deployment_problem.empty()) return;
    const DatabaseUpdateStatus status = Synchronise(false, [](const std::string&) {});
    if (!status.ok) setup.log("[Projector] database update failed: " + status.error);
    // The flag is touched only when there is something to tell, and the exchange lets one thread
    // alone tell it.
    if (status.needs_newer_module && !is_newer_module_told.exchange(true)) setup.notify(status.error);
  } catch (const std::exception&) {
    // Out of memory, most likely. Nobody waits for this thread, and the old database is still there.
  }
}

}  // namespace quern
