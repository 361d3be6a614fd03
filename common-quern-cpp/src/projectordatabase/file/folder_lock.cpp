/*
 * Takes an exclusive flock on a descriptor of the folder itself, so closing that descriptor in the
 * destructor also gives up the lock.
 */
#include "projectordatabase/file/folder_lock.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

namespace quern {

FolderLock::FolderLock(const std::filesystem::path& folder, WhenTaken when_taken)
    : folder_(::open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC)),
      is_held_(folder_ >= 0 &&
               ::flock(folder_, when_taken == WhenTaken::kWait ? LOCK_EX : LOCK_EX | LOCK_NB) == 0) {}

FolderLock::~FolderLock() {
  if (folder_ >= 0) ::close(folder_);
}

}  // namespace quern
