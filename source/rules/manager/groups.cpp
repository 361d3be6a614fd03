/*
 * Edits the list of groups by value, with the name as the key. Only adding looks for duplicates,
 * so a list may hold a name twice; renaming, deleting and toggling then act on each entry of that
 * name, while moving takes the first.
 */
#include "rules/manager/groups.h"

#include <algorithm>
#include <iterator>
#include <utility>

namespace halvo {
namespace {

constexpr int kLargestNameNumber = 999;

bool Holds(const ManagerGroups& groups, const std::string& name) {
  return std::ranges::find(groups, name, &ManagerGroup::name) != groups.end();
}

}  // namespace

ManagerGroups ReconcileGroups(const ManagerGroups& stored, std::span<const std::string> names) {
  ManagerGroups groups;
  std::ranges::copy_if(stored, std::back_inserter(groups),
                       [](const ManagerGroup& group) { return !group.name.empty(); });
  // AddGroup passes over empty and known names: stored A and B with the names B, C, C give A, B,
  // C.
  for (const std::string& name : names) groups = AddGroup(std::move(groups), name);
  return groups;
}

std::string UniqueGroupName(const ManagerGroups& groups, const std::string& base) {
  const std::string wanted = base.empty() ? "Group" : base;
  if (!Holds(groups, wanted)) return wanted;
  // With "Group" and "Group.1" taken, the result is "Group.2".
  for (int number = 1; number <= kLargestNameNumber; ++number) {
    std::string numbered = wanted + "." + std::to_string(number);
    if (!Holds(groups, numbered)) return numbered;
  }
  return wanted;
}

ManagerGroups AddGroup(ManagerGroups groups, const std::string& name) {
  if (!name.empty() && !Holds(groups, name)) groups.push_back({name});
  return groups;
}

ManagerGroups RenameGroup(ManagerGroups groups, const std::string& from, const std::string& to) {
  for (ManagerGroup& group : groups) {
    if (group.name == from) group.name = to;
  }
  return groups;
}

ManagerGroups DeleteGroup(ManagerGroups groups, const std::string& name) {
  std::erase_if(groups, [&](const ManagerGroup& group) { return group.name == name; });
  return groups;
}

ManagerGroups ToggleGroupCollapsed(ManagerGroups groups, const std::string& name) {
  for (ManagerGroup& group : groups) {
    if (group.name == name) group.collapsed = !group.collapsed;
  }
  return groups;
}

ManagerGroups PruneEmptyGroups(ManagerGroups groups, std::span<const std::string> names) {
  std::erase_if(
      groups, [&](const ManagerGroup& group) { return std::ranges::find(names, group.name) == names.end(); });
  return groups;
}

MovedGroup MoveGroup(const ManagerGroups& groups, const std::string& name, std::int32_t delta) {
  MovedGroup moved{groups};
  const auto from = std::ranges::find(moved.groups, name, &ManagerGroup::name);
  if (from == moved.groups.end()) return moved;
  // Signed, so that a move beyond the front shows as a negative target.
  const std::ptrdiff_t target = std::distance(moved.groups.begin(), from) + delta;
  if (target < 0 || target >= std::ssize(moved.groups)) return moved;
  // A swap, not a shift: moving C by -2 in A, B, C gives C, B, A.
  std::iter_swap(from, moved.groups.begin() + target);
  // Compared rather than assumed, since a delta of 0 or a swap of equal entries leaves the list as
  // it was.
  moved.changed = moved.groups != groups;
  return moved;
}

}  // namespace halvo
