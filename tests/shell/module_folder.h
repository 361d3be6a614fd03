#pragma once

#include <unistd.h>

#include <filesystem>
#include <string>

#include "shell/plugin_root.h"

namespace halvo {

// An empty folder that the module takes for its own while this lives.
class ModuleFolder {
 public:
  ModuleFolder()
      : path_(std::filesystem::temp_directory_path() / ("halvo-module-" + std::to_string(getpid()))),
        before_(PluginRootPath()) {
    std::filesystem::create_directories(path_);
    SetPluginRootPath(path_.string());
  }
  ~ModuleFolder() {
    SetPluginRootPath(before_);
    std::filesystem::remove_all(path_);
  }
  ModuleFolder(const ModuleFolder&) = delete;
  ModuleFolder& operator=(const ModuleFolder&) = delete;

  const std::filesystem::path& Path() const { return path_; }

 private:
  std::filesystem::path path_;
  std::string before_;
};

}  // namespace halvo
