#include "projectordatabase/file/private_folder.h"

#include <cstdlib>
#include <system_error>
#include <vector>

namespace quern {
namespace {

namespace fs = std::filesystem;

// A folder in use is locked.
void RemoveAbandoned(const fs::path& temporary, std::string_view name) {
  std::error_code error;
  std::vector<fs::path> old;
  for (fs::directory_iterator entry(temporary, error), end; !error && entry != end; entry.increment(error)) {
    if (entry->path().filename().string().starts_with(name)) old.push_back(entry->path());
  }
  for (const fs::path& folder : old) {
    const FolderLock lock(folder, FolderLock::WhenTaken::kGiveUp);
    if (lock.IsHeld()) fs::remove_all(folder, error);
  }
}

}  // namespace

PrivateFolder::PrivateFolder(std::string_view name) {
  std::error_code error;
  const fs::path temporary = fs::temp_directory_path(error);
  RemoveAbandoned(temporary, name);
  do {
    std::string path = (temporary / name).string() + "XXXXXX";
    made_ = ::mkdtemp(path.data()) != nullptr;
    path_ = path;
    if (made_) lock_.emplace(path_, FolderLock::WhenTaken::kWait);
    // Another program may have taken the new folder for an old one before it was locked.
  } while (made_ && !fs::exists(path_, error));
}

PrivateFolder::~PrivateFolder() {
  std::error_code ignored;
  if (made_) fs::remove_all(path_, ignored);
}

}  // namespace quern
