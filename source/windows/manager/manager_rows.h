// The list of the projector manager: a header for each group, its projectors unless it is folded, then those
// without a group.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "host/bitmap.h"
#include "host/document.h"
#include "rules/manager/switches.h"
#include "scene/manager_state.h"

namespace halvo {

struct ManagerRow {
  bool is_group_header = false;
  std::string name;

  // Of a group header. They count all members, also while the group is folded.
  std::int32_t member_count = 0;
  bool collapsed = false;
  GroupSwitches switches;

  // Of a projector. It may be gone by the time that the row is clicked.
  host::Link projector;
  std::string detail;  // parts of its automatic name that it isn't called by
  ProjectorManagerState state;
  host::Rgb8 slide_colour;
  bool selected = false;
  bool viewing_through = false;
  bool in_group = false;
  bool last_in_group = false;

  // Whether it is about the same projector or group as a row of another list.
  bool IsAbout(const ManagerRow& other) const {
    return is_group_header == other.is_group_header && projector == other.projector &&
           (!is_group_header || name == other.name);
  }
  // The group that something dropped here joins. Empty: none.
  const std::string& Group() const { return is_group_header ? name : state.group_name; }
};
using ManagerRows = std::vector<ManagerRow>;
using Projectors = std::vector<host::Object*>;

struct ManagerList {
  ManagerRows rows;
  ManagerCount count;
  std::int32_t total = 0;
};
// Without a document it is empty.
ManagerList ListProjectors(host::Document* document);

// -1: there is none.
int FindRow(const ManagerRows& rows, const ManagerRow& like);

// Whom a click on the row reaches: the members that are listed below a header; with a selected projector all
// that are selected. Only those that are still in the document.
Projectors ActionTargets(const ManagerRows& rows, const ManagerRow& row, const host::Document& document);
Projectors SelectedProjectors(const ManagerRows& rows, const host::Document& document);

}  // namespace halvo
