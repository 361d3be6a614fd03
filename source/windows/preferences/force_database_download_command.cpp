#include "windows/preferences/force_database_download_command.h"

#include <exception>
#include <memory>
#include <string>
#include <system_error>
#include <thread>

#include "drawing/command_icons.h"
#include "host/main_loop.h"
#include "host/questions.h"
#include "host/registration.h"
#include "networkconfig/database_update.h"

namespace halvo {
namespace {

void UpdateAndReport() {
  std::string report;
  try {
    std::string version, error;
    bool needs_newer_module = false;
    report = quern::ForceUpdate(version, error, needs_newer_module)
                 ? "The projector database has been updated to version " + version + "."
                 : error;
  } catch (const std::exception& error) {
    report = error.what();
  }
  host::PostJob([report] { host::ShowMessage(report); });
}

class ForceDatabaseUpdateCommand : public host::CommandPlugin {
 public:
  // A download may take minutes, in which the host stays usable.
  bool Execute(host::Document*) override {
    try {
      std::thread(UpdateAndReport).detach();
      return true;
    } catch (const std::system_error&) {
      return false;
    }
  }
};

}  // namespace

bool RegisterForceDatabaseUpdateCommand() {
  const auto icon = LoadCommandIcon(CommandIconId::ic_db_update);
  host::PluginInfo info;
  info.id = 1069365;
  info.name = "Force Database Update";
  info.icon = icon.get();
  return host::RegisterCommand(info, std::make_unique<ForceDatabaseUpdateCommand>());
}

}  // namespace halvo
