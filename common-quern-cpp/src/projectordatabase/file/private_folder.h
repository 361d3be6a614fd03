// A folder in the system's temporary folder that only this user can read. It goes away with the object; what
// programs left behind that were stopped goes with the next one of the same name.
#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

#include "projectordatabase/file/folder_lock.h"

namespace quern {

class PrivateFolder {
 public:
  // Where it cannot be made, nothing can be written below it either.
  explicit PrivateFolder(std::string_view name);
  ~PrivateFolder();
  PrivateFolder(const PrivateFolder&) = delete;
  PrivateFolder& operator=(const PrivateFolder&) = delete;

  std::filesystem::path operator/(const std::string& file) const { return path_ / file; }

 private:
  bool made_ = false;
  std::filesystem::path path_;
  std::optional<FolderLock> lock_;
};

}  // namespace quern
