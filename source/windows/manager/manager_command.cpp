/*
 * Registers the command that opens the projector manager. Opening it and restoring it from a saved
 * layout go through the same dialog member and the same id, so both reach one window.
 */
#include "windows/manager/manager_command.h"

#include "drawing/command_icons.h"
#include "host/registration.h"
#include "windows/manager/projector_manager_dialog.h"

namespace halvo {
namespace {

class ProjectorManagerCommand final : public host::CommandPlugin {
 public:
  bool Execute(host::Document*) override { return dialog_.Open(kProjectorManager, {500, 560}); }
  bool RestoreLayout(int32_t, void* layout) override { return dialog_.Restore(kProjectorManager, layout); }

 private:
  ProjectorManagerDialog dialog_;
};

}  // namespace

bool RegisterProjectorManager() {
  // The local owns the icon until the function returns; the registration gets only a raw pointer
  // to it.
  const auto icon = LoadCommandIcon(CommandIconId::ic_manager);
  return host::RegisterCommand(
      {.id = kProjectorManager,
       .name = "Projector Manager",
       .help =
           "Every projector in the scene on one list: what each one sees, whether it is active, whether its "
           "lamp is on, whether it projects its slide or a flat colour -- plus lock, solo and groups.",
       .icon = icon.get()},
      std::make_unique<ProjectorManagerCommand>());
}

}  // namespace halvo
