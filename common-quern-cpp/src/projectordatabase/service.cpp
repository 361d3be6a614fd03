/*
 * Keeps one loaded projector catalogue for the process and hands it out as a shared handle.
 * CurrentProjectorDatabase asks the shared service to refresh, which reuses the last attempt while
 * that is current, or else scans the candidate paths and loads the one chosen. mutex_ guards the
 * candidates, the last attempt and the set of preloaded projectors, and isn't held during a load.
 * StartDatabaseWorker reads the models of a projector's lenses ahead of need, in a detached
 * thread.
 */
#include "projectordatabase/service.h"

#include <exception>
#include <system_error>
#include <thread>
#include <utility>

#include "projectordatabase/database_candidates.h"
#include "projectordatabase/database_key.h"
#include "projectordatabase/loader.h"
#include "projectordatabase/lookups.h"
#include "projectordatabase/models.h"

namespace quern {

void ProjectorDatabaseService::SetDatabaseCandidates(std::vector<std::filesystem::path> candidates) {
  auto shared = std::make_shared<const Candidates>(std::move(candidates));
  {
    const std::lock_guard lock(mutex_);
    candidates_ = std::move(shared);
  }
  // Takes mutex_ itself, so the block above has to let go of it first. Even a list with equal
  // paths is a new object, by which a refresh under way notices the change.
  DropLoadedDatabase();
}

std::vector<std::filesystem::path> ProjectorDatabaseService::DatabaseCandidates() const {
  const std::lock_guard lock(mutex_);
  return *candidates_;
}

void ProjectorDatabaseService::DropLoadedDatabase() {
  std::shared_ptr<const Attempt> dropped;  // released after the lock: a catalogue takes a while to destroy
  const std::lock_guard lock(mutex_);
  dropped = std::exchange(attempt_, nullptr);
  preloaded_.clear();
}

// The file of the attempt that is kept, even one whose catalogue didn't load; empty when there is
// none.
std::filesystem::path ProjectorDatabaseService::LoadedDatabasePath() const {
  const std::lock_guard lock(mutex_);
  return attempt_ ? attempt_->catalogue->path : std::filesystem::path();
}

// True only for a projector's first call since the set was last cleared; ids below 1 are refused.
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
  // After status 3 a new key generation is reason enough to load again, though the file is the
  // same. Other failures stay current until the file's time changes.
  const bool locked = !attempt.catalogue->loaded && attempt.catalogue->status == 3;
  return !locked || DatabaseKeyGeneration() == attempt.key_generation;
}

std::shared_ptr<const ProjectorDatabaseService::Attempt> ProjectorDatabaseService::Load(
    const Candidates& candidates) {
  DatabaseCandidateScan scan = ScanDatabaseCandidates(candidates);
  if (scan.outcome != CandidateOutcome::kChosen) return nullptr;
  auto attempt = std::make_shared<Attempt>();
  std::error_code error;
  // The time and the key generation are taken before the load, so a change made while it runs
  // shows as a difference in the next IsCurrent.
  attempt->file_time = std::filesystem::last_write_time(scan.chosen, error);
  attempt->key_generation = DatabaseKeyGeneration();
  auto catalogue = std::make_shared<ProjectorDatabase>(std::move(scan.chosen));
  LoadProjectorDatabase(*catalogue);
  attempt->catalogue = std::move(catalogue);
  return attempt;
}

// Two callers may load at once, since the lock isn't held meanwhile. A failed attempt is kept too:
// while it is current, calls give null without loading again.
CatalogueHandle ProjectorDatabaseService::RefreshProjectorDatabase() {
  const auto usable = [](const std::shared_ptr<const Attempt>& attempt) -> CatalogueHandle {
    return attempt && attempt->catalogue->loaded ? attempt->catalogue : nullptr;
  };
  std::shared_ptr<const Attempt> attempt;
  {
    const std::lock_guard lock(mutex_);
    attempt = attempt_;
  }
  if (attempt && IsCurrent(*attempt)) return usable(attempt);

  std::shared_ptr<const Candidates> candidates;
  {
    const std::lock_guard lock(mutex_);
    candidates = candidates_;
  }
  attempt = Load(*candidates);
  std::shared_ptr<const Attempt> replaced;  // released after the lock
  const std::lock_guard lock(mutex_);
  // Somebody may have set other candidates meanwhile; what was loaded then serves this caller alone.
  if (candidates == candidates_) {
    replaced = std::exchange(attempt_, attempt);
    if (attempt) preloaded_.clear();
  }
  return usable(attempt);
}

ProjectorDatabaseService& SharedDatabaseService() {
  // Never destroyed: detached threads may still ask while the process ends.
  static ProjectorDatabaseService& service = *new ProjectorDatabaseService;
  return service;
}

CatalogueHandle CurrentProjectorDatabase() {
  return SharedDatabaseService().RefreshProjectorDatabase();
}

std::filesystem::path ProjectorDatabasePath() {
  return SharedDatabaseService().LoadedDatabasePath();
}

void StartDatabaseWorker(RowId projector, RowId lens) {
  if (!SharedDatabaseService().MarkProjectorPreloaded(projector)) return;
  CatalogueHandle catalogue = CurrentProjectorDatabase();
  if (!catalogue) return;
  try {
    // The thread owns a handle of its own, so the catalogue lives on while models are read, even
    // if the service replaces it.
    std::thread([catalogue = std::move(catalogue), projector, lens] {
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
  // Views of the rows' own strings; views of those in names could dangle when that vector grows.
  // Models A, B, A give A, B.
  std::unordered_set<std::string_view> kept;
  for (const LensRow* lens : LensesOfProjector(catalogue, projector)) {
    if (lens->IdLens == except_lens || lens->Model3DName.empty()) continue;
    if (kept.insert(lens->Model3DName).second) names.push_back(lens->Model3DName);
  }
  return names;
}

unsigned PreloadLensModels(const ProjectorDatabase& catalogue, RowId projector, RowId except_lens) {
  unsigned found = 0;
  for (const std::string& name : LensModelNamesOfProjector(catalogue, projector, except_lens)) {
    if (GetModel3D(catalogue, name)) ++found;
  }
  return found;
}

std::atomic<bool>& DatabaseDownloadFlag() {
  static std::atomic<bool> running = false;
  return running;
}

bool IsDatabaseDownloadRunning() {
  return DatabaseDownloadFlag();
}

}  // namespace quern
