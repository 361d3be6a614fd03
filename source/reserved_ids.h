// Plug-ins that this version of the module does not have yet. Their ids, names, flags and icons are
// registered all the same, so that menus, layouts and scenes keep their places; they do nothing.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "drawing/command_icons.h"

namespace halvo {

struct ReservedId {
  std::int32_t id;
  std::string name;
  std::string description = {};
  std::int32_t flags = 0;
  std::optional<CommandIconId> icon = {};
};

bool ReserveCommand(const ReservedId& reserved);

}  // namespace halvo
