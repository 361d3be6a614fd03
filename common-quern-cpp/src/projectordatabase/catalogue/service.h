// Holds the current catalogue for the whole process, and loads a fresh one when the database file changes.
#pragma once

#include <atomic>
#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <unordered_set>
#include <vector>

#include "projectordatabase/catalogue/catalogue.h"

namespace quern {

// Whoever holds the handle reads this one catalogue, whatever happens to the file.
using CatalogueHandle = std::shared_ptr<const ProjectorDatabase>;

// Any thread may call.
class ProjectorDatabaseService {
 public:
  // In order of preference: the first that can be loaded is used.
  void SetDatabaseCandidates(std::vector<std::filesystem::path> candidates);
  std::vector<std::filesystem::path> DatabaseCandidates() const;

  // Takes a line for each database that lacks something. Any thread may call it.
  void SetLog(std::function<void(const std::string& line)> log);

  // Null when there is no usable database. While the file is unchanged this costs one lock and one look at
  // the file's time, also when it couldn't be loaded.
  CatalogueHandle RefreshProjectorDatabase();

  // Makes the next reader load the file anew, also in the midst of the calling thread's piece of work.
  void DropLoadedDatabase();

  std::filesystem::path LoadedDatabasePath() const;

  // True at the first call for a projector since the catalogue was loaded.
  bool MarkProjectorPreloaded(RowId projector);

 private:
  // The outcome of one attempt to load a file.
  struct Attempt {
    std::shared_ptr<const ProjectorDatabase> catalogue;
    std::filesystem::file_time_type file_time;  // read, like the key's generation, before the load began
    std::uint64_t key_generation = 0;
  };
  // Only the last may have succeeded. Those that failed are kept, so as not to try again in vain.
  using Attempts = std::vector<Attempt>;
  using Candidates = std::vector<std::filesystem::path>;
  using Log = std::function<void(const std::string& line)>;

  static bool IsCurrent(const Attempt& attempt);
  static Attempt Load(std::filesystem::path path);
  static std::shared_ptr<const Attempts> LoadFirst(const Candidates& candidates, const Log& log);

  mutable std::mutex mutex_;
  std::shared_ptr<const Candidates> candidates_ = std::make_shared<Candidates>();
  std::shared_ptr<const Attempts> attempts_;
  Log log_ = [](const std::string&) {};
  std::unordered_set<RowId> preloaded_;
};

ProjectorDatabaseService& SharedDatabaseService();

// Those of the shared service.
CatalogueHandle CurrentProjectorDatabase();
std::filesystem::path ProjectorDatabasePath();

// To look at the file's time, on a network folder, takes longer than most of what the catalogue is needed
// for. With a number for what the calling thread is doing, it is done once for each such piece of work; 0 is
// none.
void SetCurrentWork(std::uint64_t (*number_of_work)());

// Reads the models of a projector's other lenses ahead of their use, in the background; once for each
// projector and catalogue.
void StartDatabaseWorker(RowId projector, RowId lens);

// Of the projector's other lenses.
std::vector<std::string> LensModelNamesOfProjector(const ProjectorDatabase& catalogue, RowId projector,
                                                   RowId except_lens);
// How many of them have a usable model.
unsigned PreloadLensModels(const ProjectorDatabase& catalogue, RowId projector, RowId except_lens);

// Set while a database is downloaded, by an exchange, so that a second download is refused.
std::atomic<bool>& DatabaseDownloadFlag();
bool IsDatabaseDownloadRunning();

}  // namespace quern
