// The projector manager's groups: an ordered list that is stored with the scene. A projector belongs to the
// group that it names, so a list is only complete with the names that the projectors carry. Every operation
// returns a new list.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

namespace halvo {

struct ManagerGroup {
  std::string name;
  bool collapsed = false;

  friend bool operator==(const ManagerGroup&, const ManagerGroup&) = default;
};

using ManagerGroups = std::vector<ManagerGroup>;

// The stored groups, then those that only projectors name. Entries without a name drop out.
ManagerGroups ReconcileGroups(const ManagerGroups& stored, std::span<const std::string> names);

// `base` (or "Group"), with a number behind it when it is taken. With a thousand of them taken it gives up
// and returns the taken name.
std::string UniqueGroupName(const ManagerGroups& groups, const std::string& base);

ManagerGroups AddGroup(ManagerGroups groups, const std::string& name);
// Doesn't look whether the new name is free.
ManagerGroups RenameGroup(ManagerGroups groups, const std::string& from, const std::string& to);
ManagerGroups DeleteGroup(ManagerGroups groups, const std::string& name);
ManagerGroups ToggleGroupCollapsed(ManagerGroups groups, const std::string& name);
// Keeps the groups that are named, in their own order.
ManagerGroups PruneEmptyGroups(ManagerGroups groups, std::span<const std::string> names);

struct MovedGroup {
  ManagerGroups groups;
  bool changed = false;
};

// The group and the one `delta` places on trade places; a move beyond the list changes nothing.
MovedGroup MoveGroup(const ManagerGroups& groups, const std::string& name, std::int32_t delta);

}  // namespace halvo
