// Keeps the installed projector database current with the server. Everything here blocks; one download runs
// at a time.
#pragma once

#include <cstdint>
#include <functional>
#include <string>

namespace quern {

struct DatabaseUpdateSetup {
  std::string module_root;   // in UTF-8; the database lies in a folder below it
  std::int32_t channel = 0;  // 1 for the test channel
  // Any thread may call these: a line for the console, and something that the user should read.
  std::function<void(const std::string& line)> log = [](const std::string&) {};
  std::function<void(const std::string& notice)> notify = [](const std::string&) {};
};

// Once, when the module starts. Also hands over the key of encrypted databases, where one is configured.
void SetUpDatabaseUpdates(DatabaseUpdateSetup setup);

std::string DatabaseChannelPath(std::int32_t channel);
std::string DatabaseFeedUrl(std::int32_t channel);

// Downloads and installs the server's database, also when it is the installed version. Only one of the texts
// is set: the installed version on success, else the error. Tells, in a line for the user, how far it is.
using ShowProgress = std::function<void(const std::string& line)>;
bool ForceUpdate(
    std::string& version, std::string& error, bool& needs_newer_module,
    const ShowProgress& show_progress = [](const std::string&) {});

struct DatabaseUpdateStatus {
  bool ok = false;
  bool has_update = false;  // also to an earlier version
  bool needs_newer_module = false;
  std::string local_version;
  std::string remote_version;
  std::string error;
};

// Downloads no more than the manifest.
DatabaseUpdateStatus CheckDatabaseUpdateStatus();

// The body of the thread that the module starts with the program. Installs the server's database when that
// has another version than the installed one, so that a company can also go back to an earlier one, or when
// the installed one is damaged; writes what goes wrong to the log. Without a server there is nothing to
// check. That the server's database needs a newer module is told once, as the user can do something about it.
void StartupUpdateCheckThread(bool is_switched_on);

}  // namespace quern
