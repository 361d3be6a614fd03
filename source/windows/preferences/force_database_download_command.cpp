/*
 * Registers a command that updates the projector database on a background thread. Execute returns
 * at once; the text from Update, success or error, is what the user sees at the end.
 */
#include "windows/preferences/force_database_download_command.h"

#include <memory>
#include <string>

#include "drawing/command_icons.h"
#include "host/application.h"
#include "host/registration.h"
#include "networkconfig/database_update.h"
#include "networkconfig/settings.h"
#include "windows/preferences/background_report.h"

namespace halvo {
namespace {

std::string Update(const ShowProgress& show_progress) {
  std::string version, error;
  bool needs_newer_module = false;
  if (!quern::ForceUpdate(version, error, needs_newer_module, show_progress)) return error;
  // Reached only after a successful update; a failed one has already returned its error text.
  host::PostChangeEvent();  // windows and scenes take up the new catalogue
  const std::string own = quern::CurrentNetworkSettings().database;
  return "The projector database has been updated to version " + version + "." +
         (own.empty() ? "" : "\n\nThe database of your company goes before it: " + own);
}

class ForceDatabaseUpdateCommand : public host::CommandPlugin {
 public:
  bool Execute(host::Document*) override { return ReportFromBackground(Update); }
};

}  // namespace

bool RegisterForceDatabaseUpdateCommand() {
  const auto icon = LoadCommandIcon(CommandIconId::ic_db_update);
  host::PluginInfo info;
  info.id = 1069365;
  info.name = "Force Database Update";
  // The info only borrows the picture, so icon has to live until RegisterCommand has returned.
  info.icon = icon.get();
  return host::RegisterCommand(info, std::make_unique<ForceDatabaseUpdateCommand>());
}

}  // namespace halvo
