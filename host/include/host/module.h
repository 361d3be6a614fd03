// How the host and a module meet. The module defines `GetModuleEvents`; the rest is the host's.
#pragma once

#include <cstdint>
#include <string_view>

#include "host/location.h"

namespace host {

struct ModuleEvents {
  bool (*start)();
  void (*end)();
  bool (*message)(std::int32_t id, void* data);
};
ModuleEvents GetModuleEvents();

namespace module_message {
inline constexpr std::int32_t kInitResources = 1;
inline constexpr std::int32_t kWindDown = 1001;
inline constexpr std::int32_t kCommandLine = 1002;  // a CommandLine, or null
inline constexpr std::int32_t kProgramStarted = 450000215;
}  // namespace module_message

struct CommandLine {
  std::int32_t count;
  char** arguments;  // some may be null
};

// The folder that the module was loaded from.
Location ModuleFolder();

// Where the host lets modules keep files of the user from one run to the next: "halvo-host" in the user's
// data folder. Nowhere when there is no such folder.
Location StartupWriteFolder();

// Makes the module's descriptions known. False when it has none.
bool InitModuleResources();

// A switch of the host's own configuration. In the headless host those are set that the environment variable
// HOST_FLAGS lists, separated by commas.
bool IsFlagSet(std::string_view name);

// Something that the command line asked for didn't take place: a host without a user ends with a failure.
void ReportFailedRun();

}  // namespace host
