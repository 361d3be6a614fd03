// Keeps programs apart that work in the same folder. The lock leaves no file behind and ends with its
// program, however that ends.
#pragma once

#include <filesystem>

namespace quern {

class FolderLock {
 public:
  enum class WhenTaken { kWait, kGiveUp };

  FolderLock(const std::filesystem::path& folder, WhenTaken when_taken);
  ~FolderLock();
  FolderLock(const FolderLock&) = delete;
  FolderLock& operator=(const FolderLock&) = delete;

  // False also where the folder's file system knows no locks.
  bool IsHeld() const { return is_held_; }

 private:
  int folder_;
  bool is_held_;
};

}  // namespace quern
