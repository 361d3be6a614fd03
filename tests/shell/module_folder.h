#pragma once

#include <filesystem>
#include <string>

#include "files.h"
#include "shell/plugin_root.h"

namespace halvo {

// An empty folder that the module takes for its own while this lives.
class ModuleFolder {
 public:
  ModuleFolder() : before_(PluginRootPath()) { SetPluginRootPath(folder_.path.string()); }
  ~ModuleFolder() { SetPluginRootPath(before_); }
  ModuleFolder(const ModuleFolder&) = delete;
  ModuleFolder& operator=(const ModuleFolder&) = delete;

  const std::filesystem::path& Path() const { return folder_.path; }

 private:
  test::TemporaryFolder folder_;
  std::string before_;
};

}  // namespace halvo
