/*
 * Registers commands that do nothing when run, so that their ids, names and icons are taken in the
 * host.
 */
#include "reserved_ids.h"

#include <memory>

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
bool Reserve(const ReservedId& reserved, Register register_plugin) {
  // Kept in a local until register_plugin has returned, because info holds only a plain pointer to
  // it. Without an icon that pointer is null.
  const auto icon = reserved.icon ? LoadCommandIcon(*reserved.icon) : nullptr;
  host::PluginInfo info;
  info.id = reserved.id;
  info.name = reserved.name;
  info.flags = reserved.flags;
  info.description = reserved.description;
  info.icon = icon.get();
  return register_plugin(info);
}

}  // namespace

bool ReserveCommand(const ReservedId& reserved) {
  return Reserve(reserved,
                 [](const auto& info) { return host::RegisterCommand(info, std::make_unique<NoCommand>()); });
}

}  // namespace halvo
