#pragma once

#include <memory>
#include <string>
#include <vector>

#include "host/module.h"

namespace host {

// A module loaded from its library. The library stays in the process for good, as threads of the module may
// still run at the end.
class LoadedModule {
 public:
  // Null, and why in `error`, when there is no module in the file.
  static std::unique_ptr<LoadedModule> Load(const Location& library, std::string& error);

  bool Start();
  bool Send(std::int32_t message, void* data = nullptr);
  bool SendCommandLine(std::vector<std::string> arguments);
  void End();

 private:
  using Entry = std::int32_t (*)(std::int32_t event, std::int32_t id, void* data);
  explicit LoadedModule(Entry entry) : entry_(entry) {}
  Entry entry_;
};

// What a module's library exports, under the name `c4d_main`.
enum ModuleEvent : std::int32_t { kModuleStart, kModuleMessage, kModuleEnd };

void SetModuleFolder(const Location& folder);
bool HasFailedRun();

}  // namespace host
