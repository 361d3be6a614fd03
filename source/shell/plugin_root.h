#pragma once

#include <filesystem>
#include <string>

namespace halvo {

// The module's own folder, in UTF-8: resources and the database lie below it. Empty until the module has
// started, then fixed, so any thread may read it.
const std::string& PluginRootPath();
void SetPluginRootPath(std::string path);

// The module's folder in the source tree it was built from, for work on the module itself.
std::filesystem::path SourceTreePath();

// A folder or file of the module, by its path below the module's folder: where it is installed, or else in
// the source tree. Empty when it is in neither.
std::filesystem::path FindModuleFile(const std::filesystem::path& relative);

}  // namespace halvo
