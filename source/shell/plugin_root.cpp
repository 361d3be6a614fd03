#include "shell/plugin_root.h"

#include <system_error>
#include <utility>

namespace halvo {
namespace {

// Never destroyed: the update check reads it on a thread that may outlive the program's statics.
std::string& Root() {
  static auto& root = *new std::string;
  return root;
}

}  // namespace

const std::string& PluginRootPath() {
  return Root();
}
void SetPluginRootPath(std::string path) {
  Root() = std::move(path);
}

std::filesystem::path SourceTreePath() {
  return HALVO_SOURCE_TREE;
}

std::filesystem::path FindModuleFile(const std::filesystem::path& relative) {
  std::error_code error;
  if (!PluginRootPath().empty()) {
    const auto installed = std::filesystem::path(PluginRootPath()) / relative;
    if (std::filesystem::exists(installed, error)) return installed;
  }
  const auto source = SourceTreePath() / relative;
  return std::filesystem::exists(source, error) ? source : std::filesystem::path();
}

}  // namespace halvo
