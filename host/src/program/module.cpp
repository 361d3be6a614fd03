/*
 * Loads a plug-in library and passes start, message and end calls to its single entry function.
 * Load also records the library's folder, and InitModuleResources derives the description folder
 * from it, so Load or SetModuleFolder has to come first. The remaining functions answer from the
 * environment or from a process-wide mark of a failed run.
 */
#include "host/module.h"
#include "headless/program.h"

#include <dlfcn.h>

#include <atomic>
#include <cstdlib>
#include <string>

#include "headless/module_loader.h"
#include "host/description.h"

namespace host {
namespace {

// Never destroyed: threads of the module may outlive the program's statics.
Location& Folder() {
  static auto& folder = *new Location;
  return folder;
}

std::atomic<bool> has_failed_run = false;

}  // namespace

Location ModuleFolder() {
  return Folder();
}
void SetModuleFolder(const Location& folder) {
  Folder() = folder;
}

// An empty variable counts as unset. With HOME=/root and no XDG_DATA_HOME the result is
// /root/.local/share/halvo-host; with neither, it is an empty location.
Location StartupWriteFolder() {
  const char* data = std::getenv("XDG_DATA_HOME");
  if (data && *data) return Location(data) / "halvo-host";
  const char* home = std::getenv("HOME");
  return home && *home ? Location(home) / ".local" / "share" / "halvo-host" : Location();
}

bool InitModuleResources() {
  const Location descriptions = ModuleFolder() / "res" / "description";
  if (KindOf(descriptions) != ItemKind::kDirectory) return false;
  SetDescriptionFolder(descriptions);
  return true;
}

bool IsFlagSet(std::string_view name) {
  const char* flags = std::getenv("HOST_FLAGS");
  if (!flags || name.empty()) return false;
  // The added commas let only whole names match: for HOST_FLAGS=a,bc the text searched is
  // ",a,bc,", which holds ",bc," but not ",b,".
  return ("," + std::string(flags) + ",").find("," + std::string(name) + ",") != std::string::npos;
}

void ReportFailedRun() {
  has_failed_run = true;
}
bool HasFailedRun() {
  return has_failed_run;
}

std::unique_ptr<LoadedModule> LoadedModule::Load(const Location& library, std::string& error) {
  // RTLD_NOW makes an unresolved function fail here instead of at its first call. RTLD_NODELETE
  // keeps the code mapped for threads that still run in it.
  void* handle = dlopen(library.c_str(), RTLD_NOW | RTLD_LOCAL | RTLD_NODELETE);
  void* entry = handle ? dlsym(handle, "c4d_main") : nullptr;
  if (!entry) {
    error = dlerror();
    return nullptr;
  }
  // Made absolute so that a later change of the working directory doesn't move it.
  SetModuleFolder(std::filesystem::absolute(library).parent_path());
  return std::unique_ptr<LoadedModule>(new LoadedModule(reinterpret_cast<Entry>(entry)));
}

bool LoadedModule::Start() {
  return entry_(kModuleStart, 0, nullptr);
}
bool LoadedModule::Send(std::int32_t message, void* data) {
  return entry_(kModuleMessage, message, data);
}
void LoadedModule::End() {
  entry_(kModuleEnd, 0, nullptr);
}

// Taken by value because the entry gets writable pointers into the strings. They hold only until
// Send returns. The closing null is not counted.
bool LoadedModule::SendCommandLine(std::vector<std::string> arguments) {
  std::vector<char*> pointers;
  for (std::string& argument : arguments) pointers.push_back(argument.data());
  pointers.push_back(nullptr);
  CommandLine line{static_cast<std::int32_t>(arguments.size()), pointers.data()};
  return Send(module_message::kCommandLine, &line);
}

}  // namespace host
