/*
 * Builds the rows that the manager's list shows, and later turns a row back into the projectors it
 * stands for. ListProjectors reads the scene into vectors that share one index, then writes out
 * the rows group by group. A row keeps a link instead of a pointer, so the action functions
 * resolve it against the document at the time of the click. Both of them search the rows they are
 * given, not the scene, so a projector without a row isn't reached.
 */
#include "windows/manager/manager_rows.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <set>

#include "host/viewport.h"
#include "interaction/view_resolution.h"
#include "rules/projector/parameters.h"
#include "scene/manager_groups.h"
#include "scene/projector_name.h"
#include "scene/rig_search.h"
#include "windows/panes/list_colours.h"

namespace halvo {
namespace {

// `viewed` may be null; then no row is marked as viewed through.
ManagerRow MakeProjectorRow(const host::Object& projector, const ProjectorManagerState& state,
                            const host::Object* viewed) {
  ManagerRow row;
  row.projector = host::Link(&projector);
  row.name = projector.Name();
  row.state = state;
  const host::Vector colour = projector.Data().GetVector(param::kColour, host::Vector(1));
  row.slide_colour = ToRgb8(colour.x, colour.y, colour.z);
  row.selected = projector.HasBits(host::bit::kSelected);
  row.viewing_through = &projector == viewed;
  const AutoNameParts parts = AutoNamePartsOfObject(projector);
  // Named "Left X1" with the parts "X1" and "0.8", a projector gets the detail " – 0.8". The dash
  // leads because the detail is drawn directly behind the name.
  for (const std::string& part : {parts.model, parts.lens}) {
    if (!part.empty() && row.name.find(part) == std::string::npos) row.detail += " – " + part;
  }
  return row;
}

template <typename Condition>
Projectors ProjectorsWhere(const ManagerRows& rows, const host::Document& document, const Condition& holds) {
  Projectors projectors;
  for (const ManagerRow& row : rows) {
    if (row.is_group_header || !holds(row)) continue;
    // A link that no longer resolves yields null here and is left out.
    if (auto* projector = row.projector.ResolveAs<host::Object>(&document)) projectors.push_back(projector);
  }
  return projectors;
}

ManagerSwitchStates SwitchesOf(const ProjectorManagerState& state) {
  return {state.active, state.lamp, state.muted};
}

}  // namespace

ManagerList ListProjectors(host::Document* document) {
  ManagerList list;
  if (!document) return list;
  const std::vector<host::Object*> projectors = CollectProjectorsUnder(document->FirstObject());
  const host::Object* viewed = ProjectorOfCamera(document->ActiveView().SceneCamera());

  // Who belongs to which group, and how many of all emit.
  std::vector<ProjectorManagerState> states;
  std::vector<ManagerSwitchStates> switches;
  // Holds ascending indices, so a group keeps the order in which the projectors were collected.
  std::map<std::string, std::vector<std::size_t>> members;
  for (std::size_t i = 0; i < projectors.size(); ++i) {
    states.push_back(ReadProjectorManagerState(*projectors[i]));
    switches.push_back(SwitchesOf(states[i]));
    members[states[i].group_name].push_back(i);
  }
  list.count = CountManager(switches);
  list.total = static_cast<std::int32_t>(projectors.size());

  const auto add_projector = [&](std::size_t i, bool in_group) {
    list.rows.push_back(MakeProjectorRow(*projectors[i], states[i], viewed));
    list.rows.back().in_group = in_group;
  };

  // Older scenes may have stored a group twice.
  std::set<std::string> listed;
  for (const ManagerGroup& group : ReadManagerGroups(*document)) {
    // The first entry of a name wins, with its folded state; a second header would repeat the same
    // members.
    if (!listed.insert(group.name).second) continue;
    const std::vector<std::size_t>& of_group = members[group.name];
    std::vector<ManagerSwitchStates> of_members;
    for (const std::size_t i : of_group) of_members.push_back(switches[i]);

    ManagerRow header;
    header.is_group_header = true;
    header.name = group.name;
    header.member_count = static_cast<std::int32_t>(of_group.size());
    header.collapsed = group.collapsed;
    header.switches = GroupTriStates(of_members);
    list.rows.push_back(std::move(header));
    // Without members, `back()` below would be the header itself and would get the mark of a last
    // member.
    if (group.collapsed || of_group.empty()) continue;
    for (const std::size_t i : of_group) add_projector(i, true);
    list.rows.back().last_in_group = true;
  }
  for (const std::size_t i : members[""]) add_projector(i, false);
  return list;
}

// A projector is matched by its link and so is found again under a new name; a header is matched
// by its name.
int FindRow(const ManagerRows& rows, const ManagerRow& like) {
  const auto row =
      std::find_if(rows.begin(), rows.end(), [&](const ManagerRow& each) { return each.IsAbout(like); });
  return row == rows.end() ? -1 : static_cast<int>(row - rows.begin());
}

Projectors ActionTargets(const ManagerRows& rows, const ManagerRow& row, const host::Document& document) {
  if (row.is_group_header) {
    return ProjectorsWhere(rows, document,
                           [&](const ManagerRow& each) { return each.state.group_name == row.name; });
  }
  if (row.selected) return SelectedProjectors(rows, document);
  return ProjectorsWhere(rows, document, [&](const ManagerRow& each) { return each.IsAbout(row); });
}

Projectors SelectedProjectors(const ManagerRows& rows, const host::Document& document) {
  return ProjectorsWhere(rows, document, [](const ManagerRow& each) { return each.selected; });
}

}  // namespace halvo
