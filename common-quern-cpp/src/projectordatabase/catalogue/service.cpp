/*
 * Keeps one loaded projector database for the process and hands out shared handles to it.
 * RefreshProjectorDatabase returns the stored catalogue as long as its files are unchanged, and
 * otherwise tries the candidates in turn until one loads. The stored state is guarded by a mutex
 * that is not held while files are read, so a reload can overlap with other calls.
 * CurrentProjectorDatabase adds a per-thread answer, so that one piece of work sees the same
 * catalogue from start to end. A detached worker can read the lens models of a projector ahead of
 * need.
 */
#include "projectordatabase/catalogue/service.h"

#include <algorithm>
#include <exception>
#include <system_error>
#include <thread>
#include <utility>

#include "projectordatabase/catalogue/loader.h"
#include "projectordatabase/catalogue/lookups.h"
#include "projectordatabase/catalogue/models.h"
#include "projectordatabase/file/database_key.h"
#include "projectordatabase/install/database_candidates.h"

namespace quern {
namespace {

// While this is null, or the function returns 0, no work is under way and each request goes to the
// service.
std::atomic<std::uint64_t (*)()> current_work = nullptr;

// What this thread's present piece of work reads.
struct Answer {
  std::uint64_t work = 0;
  CatalogueHandle catalogue = nullptr;
};
// Holds a shared handle, so a replaced catalogue stays alive until this thread moves on to other
// work or drops the answer.
thread_local Answer last_answer;

}  // namespace

void ProjectorDatabaseService::SetDatabaseCandidates(std::vector<std::filesystem::path> candidates) {
  // A new object on each call, even for an equal list: RefreshProjectorDatabase compares the
  // pointers to notice that the candidates were set again.
  auto shared = std::make_shared<const Candidates>(std::move(candidates));
  {
    const std::lock_guard lock(mutex_);
    candidates_ = std::move(shared);
  }
  // Locks mutex_ itself, hence the inner block above that ends the first lock.
  DropLoadedDatabase();
}

std::vector<std::filesystem::path> ProjectorDatabaseService::DatabaseCandidates() const {
  const std::lock_guard lock(mutex_);
  return *candidates_;
}

void ProjectorDatabaseService::SetLog(Log log) {
  const std::lock_guard lock(mutex_);
  log_ = std::move(log);
}

void ProjectorDatabaseService::DropLoadedDatabase() {
  // Clears the calling thread's answer only. Other threads keep theirs until their work number
  // changes.
  last_answer = {};
  std::shared_ptr<const Attempts> dropped;  // released after the lock: a catalogue takes a while to destroy
  const std::lock_guard lock(mutex_);
  dropped = std::exchange(attempts_, nullptr);
  preloaded_.clear();
}

std::filesystem::path ProjectorDatabaseService::LoadedDatabasePath() const {
  const std::lock_guard lock(mutex_);
  // attempts_ is either null or not empty, so back() is valid. The last attempt may be one that
  // failed; its path is returned all the same.
  return attempts_ ? attempts_->back().catalogue->path : std::filesystem::path();
}

// True only the first time for a projector since the marks were last cleared, which makes the
// caller that gets true the one to preload.
bool ProjectorDatabaseService::MarkProjectorPreloaded(RowId projector) {
  if (projector < 1) return false;
  const std::lock_guard lock(mutex_);
  return preloaded_.insert(projector).second;
}

// Whether loading again would end as this attempt did.
bool ProjectorDatabaseService::IsCurrent(const Attempt& attempt) {
  std::error_code error;
  const auto file_time = std::filesystem::last_write_time(attempt.catalogue->path, error);
  if (error || file_time != attempt.file_time) return false;
  const bool locked = !attempt.catalogue->loaded && attempt.catalogue->status == 3;
  // A new key can change the outcome only for an attempt that ended as locked; the others depend
  // on the file time alone.
  return !locked || DatabaseKeyGeneration() == attempt.key_generation;
}

ProjectorDatabaseService::Attempt ProjectorDatabaseService::Load(std::filesystem::path path) {
  Attempt attempt;
  std::error_code error;
  // Time and key generation are taken before loading. If either changes during the load, the
  // attempt looks outdated at the next check instead of passing for current.
  attempt.file_time = std::filesystem::last_write_time(path, error);
  attempt.key_generation = DatabaseKeyGeneration();
  auto catalogue = std::make_shared<ProjectorDatabase>(std::move(path));
  LoadProjectorDatabase(*catalogue);
  attempt.catalogue = std::move(catalogue);
  return attempt;
}

std::shared_ptr<const ProjectorDatabaseService::Attempts> ProjectorDatabaseService::LoadFirst(
    const Candidates& candidates, const Log& log) {
  const auto attempts = std::make_shared<Attempts>();
  for (Candidates left = candidates;;) {
    const DatabaseCandidateScan scan = ScanDatabaseCandidates(left);
    if (scan.outcome != CandidateOutcome::kChosen) break;
    attempts->push_back(Load(scan.chosen));
    if (attempts->back().catalogue->loaded) break;
    // Drops the failed candidate and all before it, so the list shrinks each round and the loop
    // ends. With A, B and C, a failure of B leaves just C.
    left.erase(left.begin(), std::find(left.begin(), left.end(), scan.chosen) + 1);
  }
  // Null instead of an empty list: the callers use back() without checking the size.
  if (attempts->empty()) return nullptr;

  const ProjectorDatabase& last = *attempts->back().catalogue;
  if (last.loaded && attempts->size() > 1) {
    log("[Projector] the database " + attempts->front().catalogue->path.string() +
        " cannot be read; in its place: " + last.path.string());
  }
  if (!last.damage.empty()) {
    log("[Projector] the database " + last.path.string() + " is damaged and lacks rows: " + last.damage);
  }
  return attempts;
}

CatalogueHandle ProjectorDatabaseService::RefreshProjectorDatabase() {
  // Only the last attempt can have loaded, because LoadFirst stops at the first success.
  const auto usable = [](const std::shared_ptr<const Attempts>& attempts) -> CatalogueHandle {
    return attempts && attempts->back().catalogue->loaded ? attempts->back().catalogue : nullptr;
  };
  std::shared_ptr<const Attempts> attempts;
  {
    const std::lock_guard lock(mutex_);
    attempts = attempts_;
  }
  // Failed attempts are checked too: when an unreadable file ahead of the loaded one changes, it
  // gets another chance. If nothing has changed, a known failure is returned without loading
  // again.
  if (attempts && std::all_of(attempts->begin(), attempts->end(), IsCurrent)) return usable(attempts);

  std::shared_ptr<const Candidates> candidates;
  Log log;
  {
    const std::lock_guard lock(mutex_);
    candidates = candidates_;
    log = log_;
  }
  // Runs without the lock, so two threads may load at the same time. Each gets a usable handle of
  // its own, and the later one to finish is stored.
  attempts = LoadFirst(*candidates, log);
  std::shared_ptr<const Attempts> replaced;  // released after the lock
  const std::lock_guard lock(mutex_);
  // Somebody may have set other candidates meanwhile; what was loaded then serves this caller alone.
  if (candidates == candidates_) {
    replaced = std::exchange(attempts_, attempts);
    // The marks belong to the replaced catalogue; its successor may be preloaded anew.
    if (attempts) preloaded_.clear();
  }
  return usable(attempts);
}

ProjectorDatabaseService& SharedDatabaseService() {
  // Never destroyed: detached threads may still ask while the process ends.
  static ProjectorDatabaseService& service = *new ProjectorDatabaseService;
  return service;
}

CatalogueHandle CurrentProjectorDatabase() {
  const auto number_of_work = current_work.load();
  const std::uint64_t work = number_of_work ? number_of_work() : 0;
  if (work == 0) return SharedDatabaseService().RefreshProjectorDatabase();
  // An answer of null is kept as well. All calls within work 7 get what the first one got, even if
  // the file changes meanwhile; work 8 asks the service again.
  if (work != last_answer.work) last_answer = {work, SharedDatabaseService().RefreshProjectorDatabase()};
  return last_answer.catalogue;
}

void SetCurrentWork(std::uint64_t (*number_of_work)()) {
  current_work = number_of_work;
}

std::filesystem::path ProjectorDatabasePath() {
  return SharedDatabaseService().LoadedDatabasePath();
}

void StartDatabaseWorker(RowId projector, RowId lens) {
  if (!SharedDatabaseService().MarkProjectorPreloaded(projector)) return;
  CatalogueHandle catalogue = CurrentProjectorDatabase();
  if (!catalogue) return;
  try {
    // The thread owns a share of the catalogue, so a reload or drop can't destroy it while models
    // are being read.
    std::thread([catalogue = std::move(catalogue), projector, lens] {
      // An exception that leaves a thread's function ends the process, so it has to be caught in
      // here.
      try {
        PreloadLensModels(*catalogue, projector, lens);
      } catch (const std::exception&) {
        // Out of memory, most likely. The models are read when they are needed.
      }
    }).detach();
  } catch (const std::system_error&) {
    // No thread to be had: likewise.
  }
}

std::vector<std::string> LensModelNamesOfProjector(const ProjectorDatabase& catalogue, RowId projector,
                                                   RowId except_lens) {
  std::vector<std::string> names;
  if (projector < 1) return names;
  // The views point into the lens rows, not into names, whose strings may move when the vector
  // grows.
  std::unordered_set<std::string_view> kept;
  for (const LensRow* lens : LensesOfProjector(catalogue, projector)) {
    if (lens->IdLens == except_lens || lens->Model3DName.empty()) continue;
    if (kept.insert(lens->Model3DName).second) names.push_back(lens->Model3DName);
  }
  return names;
}

// Asks for each model for the sake of having it read; the count covers only those that were found.
unsigned PreloadLensModels(const ProjectorDatabase& catalogue, RowId projector, RowId except_lens) {
  unsigned found = 0;
  for (const std::string& name : LensModelNamesOfProjector(catalogue, projector, except_lens)) {
    if (GetModel3D(catalogue, name)) ++found;
  }
  return found;
}

// Returned by reference, so the caller can set the flag as well as read it.
std::atomic<bool>& DatabaseDownloadFlag() {
  static std::atomic<bool> running = false;
  return running;
}

bool IsDatabaseDownloadRunning() {
  return DatabaseDownloadFlag();
}

}  // namespace quern
