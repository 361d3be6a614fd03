/*
 * Checks the edits of the manager's list of groups, where order matters and a name may occur more
 * than once. Each function takes a list and returns a new one, so the tests compare whole lists
 * instead of following a state.
 */
#include "rules/manager/groups.h"

#include <gmock/gmock.h>

namespace halvo {

// GoogleTest finds this by the namespace of its argument, so it has to stay outside the unnamed
// namespace below.
static void PrintTo(const ManagerGroup& group, std::ostream* out) {
  *out << group.name << (group.collapsed ? " (folded)" : "");
}

namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using Names = std::vector<std::string>;

TEST(ManagerGroups, ReadingCompletesTheStoredListWithTheProjectorsNames) {
  EXPECT_THAT(ReconcileGroups({}, Names{"B", "", "A", "B"}),
              ElementsAre(ManagerGroup{"B"}, ManagerGroup{"A"}));
  // Stored entries come first and keep their order and folding, the empty name is dropped, and
  // only names not yet listed are appended.
  EXPECT_THAT(ReconcileGroups({{"A", true}, {""}, {"C"}}, Names{"C", "D"}),
              ElementsAre(ManagerGroup{"A", true}, ManagerGroup{"C"}, ManagerGroup{"D"}));
  EXPECT_THAT(ReconcileGroups({{"A"}, {"A", true}}, {}),
              ElementsAre(ManagerGroup{"A"}, ManagerGroup{"A", true}));
}

TEST(ManagerGroups, NewGroupsGetAFreeName) {
  EXPECT_EQ(UniqueGroupName({}, ""), "Group");
  // The suffix counts up from 1 until a name is free; the comparison heeds case.
  EXPECT_EQ(UniqueGroupName({{"Group"}, {"Group.1"}}, ""), "Group.2");
  EXPECT_EQ(UniqueGroupName({{"Stage"}}, "Stage"), "Stage.1");
  EXPECT_EQ(UniqueGroupName({{"stage"}}, "Stage"), "Stage");
}

TEST(ManagerGroups, MovingSwapsTwoPlacesInsideTheList) {
  const ManagerGroups groups{{"A"}, {"B"}, {"C"}};
  struct Case {
    const char* name;
    std::int32_t delta;
    ManagerGroups after;
  };
  // A move swaps rather than shifts: A by 2 gives C, B, A. A target outside the list or an unknown
  // name leaves everything as it was.
  const Case cases[] = {{"A", 1, {{"B"}, {"A"}, {"C"}}},
                        {"A", 2, {{"C"}, {"B"}, {"A"}}},
                        {"A", -1, groups},
                        {"C", 1, groups},
                        {"A", 2147483647, groups},
                        {"D", 1, groups}};
  for (const Case& c : cases) {
    const MovedGroup moved = MoveGroup(groups, c.name, c.delta);
    EXPECT_EQ(moved.groups, c.after) << c.name << " by " << c.delta;
    EXPECT_EQ(moved.changed, c.after != groups) << c.name << " by " << c.delta;
  }
  // The two entries are equal, so swapping them changes nothing.
  EXPECT_FALSE(MoveGroup({{"A"}, {"A"}}, "A", 1).changed);
}

TEST(ManagerGroups, EditsReachEveryEntryOfTheName) {
  const ManagerGroups groups{{"A", true}, {"B"}, {"A"}};
  EXPECT_EQ(AddGroup(groups, "B"), groups);
  EXPECT_EQ(AddGroup(groups, ""), groups);
  EXPECT_EQ(AddGroup({}, "B"), ManagerGroups{{"B"}});
  // Renaming to a name in use doesn't merge the entries.
  EXPECT_EQ(RenameGroup(groups, "A", "B"), (ManagerGroups{{"B", true}, {"B"}, {"B"}}));
  EXPECT_EQ(DeleteGroup(groups, "A"), ManagerGroups{{"B"}});
  // Each entry is flipped by itself, so two of the same name that differ still differ afterwards.
  EXPECT_EQ(ToggleGroupCollapsed(groups, "A"), (ManagerGroups{{"A"}, {"B"}, {"A", true}}));
  EXPECT_EQ(PruneEmptyGroups(groups, Names{"C", "B"}), ManagerGroups{{"B"}});
  EXPECT_THAT(PruneEmptyGroups(groups, {}), IsEmpty());
}

}  // namespace
}  // namespace halvo
