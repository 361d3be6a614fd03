/*
 * Counts and searches the switch states of several projectors to settle what the manager shows and
 * what a click does next; no state is kept between calls.
 */
#include "rules/manager/switches.h"

#include <algorithm>

namespace halvo {

ManagerCount CountManager(std::span<const ManagerSwitchStates> projectors) {
  const auto live = static_cast<std::int32_t>(std::ranges::count_if(projectors, Emits));
  return {live, live == 0};
}

// A single emitting projector makes this false. It is true only when none emits, which includes an
// empty list.
bool ManagerCutAllTarget(std::span<const ManagerSwitchStates> projectors) {
  return std::ranges::none_of(projectors, Emits);
}

bool SwitchToggleTarget(const std::vector<bool>& switches) {
  return std::ranges::find(switches, false) != switches.end();
}

std::vector<bool> MutedFromSolo(const std::vector<bool>& solo) {
  std::vector<bool> muted(solo.size(), false);
  // Without this exit, a list with nobody soloed would come out with everybody muted.
  if (std::ranges::find(solo, true) == solo.end()) return muted;
  for (std::size_t i = 0; i < solo.size(); ++i) muted[i] = !solo[i];
  return muted;
}

ManagerTriState GroupTriState(std::int32_t on, std::int32_t count) {
  // In an empty group on == count holds too, as 0 == 0, and it must not pass for kAll.
  if (count > 0 && on == count) return ManagerTriState::kAll;
  return on > 0 ? ManagerTriState::kMixed : ManagerTriState::kNone;
}

GroupSwitches GroupTriStates(std::span<const ManagerSwitchStates> members) {
  std::int32_t active = 0;
  std::int32_t lit = 0;
  for (const ManagerSwitchStates& member : members) {
    active += member.active;
    lit += member.active && member.lamp;
  }
  const auto count = static_cast<std::int32_t>(members.size());
  return {GroupTriState(active, count), GroupTriState(lit, count)};
}

}  // namespace halvo
