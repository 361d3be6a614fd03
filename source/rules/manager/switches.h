// What the projector manager concludes from the switches of several projectors.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

namespace halvo {

struct ManagerSwitchStates {
  bool active = true;
  bool lamp = true;
  bool muted = false;  // because another projector is soloed
};

constexpr bool EmitsFromFlags(bool active, bool lamp, bool muted) {
  return active && lamp && !muted;
}
constexpr bool Emits(const ManagerSwitchStates& states) {
  return EmitsFromFlags(states.active, states.lamp, states.muted);
}

struct ManagerCount {
  std::int32_t live = 0;  // projectors that emit
  bool all_cut = true;    // also without any projector
};

ManagerCount CountManager(std::span<const ManagerSwitchStates> projectors);

// What the cut-all switch makes of every projector's active switch.
bool ManagerCutAllTarget(std::span<const ManagerSwitchStates> projectors);

// What a click on a switch makes of the switches that it reaches: off when all are on.
bool SwitchToggleTarget(const std::vector<bool>& switches);

// Whom the solo switches of all projectors mute: everybody else, or nobody without a solo.
std::vector<bool> MutedFromSolo(const std::vector<bool>& solo);

enum class ManagerTriState : std::int32_t { kNone = 0, kAll = 1, kMixed = 2 };

ManagerTriState GroupTriState(std::int32_t on, std::int32_t count);

struct GroupSwitches {
  ManagerTriState active = ManagerTriState::kNone;
  ManagerTriState lamp = ManagerTriState::kNone;  // a lamp only counts in an active projector
};

GroupSwitches GroupTriStates(std::span<const ManagerSwitchStates> members);

}  // namespace halvo
