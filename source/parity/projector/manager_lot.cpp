/*
 * Applies the manager's rules for switches and groups to JSON cases. RunManagerLotCase first
 * offers the operation to AnswerAboutSwitches, which returns nothing for a name it doesn't know,
 * and then to ChangeGroups, which throws for one. Switch operations answer in a shape of their
 * own, group operations with the whole table after the change. The table travels in the input and
 * the answer, and nothing is kept here.
 */
#include "parity/projector/manager_lot.h"

#include <optional>
#include <stdexcept>

#include "parity/toolkit/operations.h"
#include "rules/manager/groups.h"
#include "rules/manager/switches.h"

namespace halvo::parity {
namespace {

// The library walks over any value; only an array is a list.
const json::array_t& Elements(const json& list) {
  // Throws for anything else, where a plain loop would take a number for a single element and null
  // for an empty list.
  return list.get_ref<const json::array_t&>();
}

std::vector<ManagerSwitchStates> ReadStates(const json& list) {
  std::vector<ManagerSwitchStates> states;
  for (const json& triple : Elements(list)) {
    // The three booleans are matched by position. A shorter entry throws, and elements after the
    // third are ignored.
    states.push_back({triple.at(0).get<bool>(), triple.at(1).get<bool>(), triple.at(2).get<bool>()});
  }
  return states;
}

// Reads pairs of name and collapsed flag, the form TableToJson writes, so the table of one answer
// can serve as the input of the next case.
ManagerGroups ReadTable(const json& list) {
  ManagerGroups groups;
  for (const json& pair : Elements(list)) {
    groups.push_back({pair.at(0).get<std::string>(), pair.at(1).get<bool>()});
  }
  return groups;
}

json TableToJson(const ManagerGroups& groups) {
  json list = json::array();
  for (const ManagerGroup& group : groups) list.push_back(json::array({group.name, group.collapsed}));
  return list;
}

const char* Name(ManagerTriState state) {
  switch (state) {
    case ManagerTriState::kAll:
      return "All";
    case ManagerTriState::kMixed:
      return "Mixed";
    default:
      return "None";
  }
}

std::optional<json> AnswerAboutSwitches(const std::string& operation, const json& input) {
  if (operation == "CountManager") {
    const auto states = ReadStates(input.at("states"));
    const ManagerCount count = CountManager(states);
    // The total counts all entries, live or not.
    return json{{"live", count.live}, {"total", states.size()}, {"all_cut", count.all_cut}};
  }
  if (operation == "ManagerCutAllTarget") {
    return json{{"value", ManagerCutAllTarget(ReadStates(input.at("states")))}};
  }
  if (operation == "SwitchToggleTarget") {
    return json{{"value", SwitchToggleTarget(input.at("switch_on").get<std::vector<bool>>())}};
  }
  if (operation == "GroupTriState") {
    // Read ahead of the call because C++ leaves the order of arguments open: with both keys
    // missing, the error is then about "on" every time. ChangeGroups does the same with "old" and
    // "name".
    const auto on = Integer(input, "on");
    return json{{"tri", Name(GroupTriState(on, Integer(input, "count")))}};
  }
  if (operation == "GroupTriStates") {
    const GroupSwitches group = GroupTriStates(ReadStates(input.at("members")));
    return json{{"active", Name(group.active)}, {"lamp", Name(group.lamp)}};
  }
  return std::nullopt;
}

ManagerGroups ChangeGroups(const std::string& operation, const json& input) {
  // Comes before the operation is looked at, so an unknown name without a table raises the JSON
  // library's error, not the one at the end.
  const ManagerGroups table = ReadTable(input.at("table"));
  // Both helpers read their key only when called, so an operation needs just the keys it uses.
  const auto text = [&](const char* name) { return input.at(name).get<std::string>(); };
  const auto member_groups = [&] { return input.at("member_groups").get<std::vector<std::string>>(); };

  if (operation == "PruneEmptyGroups") return PruneEmptyGroups(table, member_groups());
  if (operation == "ReconcileGroups") return ReconcileGroups(table, member_groups());
  if (operation == "AddGroup") return AddGroup(table, text("name"));
  if (operation == "RenameGroup") {
    const std::string old_name = text("old");
    return RenameGroup(table, old_name, text("new"));
  }
  if (operation == "DeleteGroup") return DeleteGroup(table, text("name"));
  if (operation == "ToggleGroupCollapsed") return ToggleGroupCollapsed(table, text("name"));
  if (operation == "MoveGroup") {
    const std::string name = text("name");
    // The result holds more than the table, but only the groups are passed on.
    return MoveGroup(table, name, Integer(input, "delta")).groups;
  }
  throw std::runtime_error("manager: no L16 function " + operation);
}

}  // namespace

json RunManagerLotCase(const std::string& operation, const json& input) {
  // Moves the answer out of the optional, which spares a copy of the JSON.
  if (std::optional<json> answer = AnswerAboutSwitches(operation, input)) return *std::move(answer);
  return {{"table", TableToJson(ChangeGroups(operation, input))}};
}

}  // namespace halvo::parity
