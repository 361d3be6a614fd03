#include "reserved_ids.h"

#include <memory>

#include "host/attribute_page.h"
#include "host/registration.h"

namespace halvo {
namespace {

class NoCommand : public host::CommandPlugin {
 public:
  bool Execute(host::Document*) override { return false; }
  int State(host::Document*) override { return 0; }
};

// Passes the registration on with its icon, which the host copies.
template <typename Register>
bool Reserve(const ReservedId& reserved, Register register_plugin, int priority = 0) {
  const auto icon = reserved.icon ? LoadCommandIcon(*reserved.icon) : nullptr;
  host::PluginInfo info;
  info.id = reserved.id;
  info.name = reserved.name;
  info.flags = reserved.flags;
  info.description = reserved.description;
  info.icon = icon.get();
  info.priority = priority;
  return register_plugin(info);
}

template <typename Plugin>
std::unique_ptr<Plugin> Make() {
  return std::make_unique<Plugin>();
}

}  // namespace

bool ReserveSceneHook(const ReservedId& reserved, int priority) {
  return Reserve(
      reserved, [](const auto& info) { return host::RegisterSceneHook(info, Make<host::SceneHookPlugin>); },
      priority);
}

bool ReserveCommand(const ReservedId& reserved) {
  return Reserve(reserved,
                 [](const auto& info) { return host::RegisterCommand(info, std::make_unique<NoCommand>()); });
}

bool ReserveGadget(const ReservedId& reserved) {
  const auto no_gui = [] { return std::unique_ptr<host::CustomGui>(); };
  return Reserve(reserved, [&](const auto& info) { return host::RegisterGui(info, no_gui); });
}

}  // namespace halvo
