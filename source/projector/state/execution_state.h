// What a projector's part in the last evaluation of its document was based on, so that nothing is done again
// for one that stayed as it was.
#pragma once

#include <cstdint>
#include <optional>

#include "engine/geometry/space_box.h"

namespace halvo {

struct ExecutionState {
  std::optional<std::uint64_t> materials_for;      // ProjectorChangeHash
  std::optional<std::uint32_t> stack_checked_for;  // change count of the data
  std::uint64_t rig = 0;                           // Node::Id() of its root
  SpaceBox bounds;
};

}  // namespace halvo
