/*
 * Registers the panel's command with the host and hands the panel's opening function to the
 * projector code, so that both ways lead to the same panel.
 */
#include "windows/configuration/projector_config_command.h"

#include "drawing/command_icons.h"
#include "host/registration.h"
#include "projector/generator/configuration.h"
#include "windows/configuration/projector_config_dialog.h"

namespace halvo {
namespace {

class ProjectorConfigCommand final : public host::CommandPlugin {
 public:
  // Without a projector of its own to name, the command lets the panel follow the active one.
  bool Execute(host::Document*) override { return OpenProjectorConfigDialog(nullptr); }
  bool RestoreLayout(int32_t, void* layout) override { return RestoreProjectorConfigDialog(layout); }
};

}  // namespace

bool RegisterProjectorConfigCommand() {
  SetConfigurationPanel(OpenProjectorConfigDialog);
  // Has to live until the registration call returns, since that is given the raw pointer.
  const auto icon = LoadCommandIcon(CommandIconId::ic_configure);
  return host::RegisterCommand(
      {.id = kProjectorConfiguration,
       .name = "Projector Configuration",
       .flags = 0x20000000,
       .help = "Open the floating Projector Configuration panel for the selected projector",
       .icon = icon.get()},
      std::make_unique<ProjectorConfigCommand>());
}

}  // namespace halvo
