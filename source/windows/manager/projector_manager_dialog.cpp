/*
 * Turns what the user does in the three panes into changes of the scene, and keeps the rows in
 * step with it. Command reads each message and offers it to ContinueGesture first; what is left
 * goes to RunAction, or for a row to ShowRowPopup or RunRowAction. Finished changes go through
 * Finish, which posts the change event and rebuilds the list at once. Changes reported by
 * SceneChanged only set dirty_, and wait for the next Tick.
 */
#include "windows/manager/projector_manager_dialog.h"

#include <algorithm>
#include <numbers>
#include <utility>

#include "host/application.h"
#include "host/questions.h"
#include "host/viewport.h"
#include "scene/manager_groups.h"

namespace halvo {
namespace {

using enum ManagerActionCode;

// Items of a row's menu.
enum MenuId : int32_t {
  kRename = 900100,
  kSelectMembers,
  kRemoveFromGroup,
  kDeleteGroup,
  kMoveUp,
  kMoveDown,
  // Stays last, because the ids after it are handed out by position: the third group gets 900106 +
  // 2 = 900108.
  kMoveToGroup,  // and on, one for each group
};

// Null when the row's link no longer leads to an object in the document. FindActionRow tests for
// that before a row is acted on.
host::Object* ProjectorOf(const ManagerRow& row, const host::Document& document) {
  return row.projector.ResolveAs<host::Object>(&document);
}

void RedrawActiveView() {
  host::RedrawViews(host::redraw_flag::kActiveViewOnly | host::redraw_flag::kNoThread |
                    host::redraw_flag::kNoAnimation);
}

}  // namespace

void ProjectorManagerDialog::CreateLayout() {
  SetTitle("Projector Manager");
  Group(0, {.fit = host::Fit::kBoth, .spacing = {0, 0}});
  AddArea(kHeader, header_, {host::Fit::kAcross});
  AddArea(kRows, rows_, {host::Fit::kBoth});
  AddArea(kToolbar, toolbar_, {host::Fit::kAcross});
  EndGroup();
}

bool ProjectorManagerDialog::InitValues() {
  RebuildManagerRows();
  return true;
}

void ProjectorManagerDialog::Tick() {
  // However many scene changes come between two ticks, they cost one rebuild.
  if (dirty_) RebuildManagerRows();
}

void ProjectorManagerDialog::RebuildManagerRows() {
  // Cleared before the scene is read, so a change reported during the reading still brings another
  // rebuild.
  dirty_ = false;
  ManagerList list = ListProjectors(host::ActiveDocument());
  header_.Show(list.count, list.total);
  // Has to look at the rows before they are moved into the pane below.
  toolbar_.Enable(
      std::any_of(list.rows.begin(), list.rows.end(), [](const ManagerRow& row) { return row.selected; }));
  rows_.SetManagerRows(std::move(list.rows));
}

void ProjectorManagerDialog::Finish() {
  host::PostChangeEvent();
  RebuildManagerRows();
}

// The index comes from a message and may be out of date, so both its range and the projector are
// checked. A group header passes without a projector. The row is returned as a copy, because many
// actions rebuild the list and go on using the row afterwards.
std::optional<ManagerRow> ProjectorManagerDialog::FindActionRow(const host::Document& document,
                                                                int index) const {
  const ManagerRows& rows = rows_.Rows();
  if (index < 0 || index >= static_cast<int>(rows.size())) return std::nullopt;
  const ManagerRow& row = rows[static_cast<std::size_t>(index)];
  return row.is_group_header || ProjectorOf(row, document) ? std::optional(row) : std::nullopt;
}

bool ProjectorManagerDialog::Command(int32_t gadget, const host::Container& container) {
  if (gadget != kHeader && gadget != kRows && gadget != kToolbar) return false;
  host::Document* document = host::ActiveDocument();
  if (!document) return true;
  const PaneAction action = ReadPaneAction(container);
  const auto code = static_cast<ManagerActionCode>(action.action);
  // Steps of a gesture return here, before the status line is cleared. A locked notice shown when
  // a switch paint begins therefore stays while the mouse moves on.
  if (!action.right_button && ContinueGesture(*document, code, action)) return true;

  toolbar_.SetStatus("");
  if (gadget != kRows) {
    RunAction(*document, code);
  } else if (const auto row = FindActionRow(*document, action.value)) {
    action.right_button ? ShowRowPopup(*document, *row) : RunRowAction(*document, code, *row, action);
  } else if (action.value >= 0) {
    RebuildManagerRows();  // it was deleted since
  } else if (code == kSelect && !action.right_button) {
    // A negative index means no row was hit, so a plain click there clears the selection.
    SelectRow(*document, nullptr);
  }
  return true;
}

bool ProjectorManagerDialog::ContinueGesture(host::Document& document, ManagerActionCode code,
                                             const PaneAction& action) {
  switch (code) {
    case kScreenWidth:
      drag_.SetScreenWidth(document, action.second_value);
      break;
    case kBanking:
      // The value comes in hundredths of a degree: 4500 gives pi / 4, which is 45 degrees.
      drag_.SetBanking(document, action.second_value * std::numbers::pi / 18000);
      break;
    case kDragHandle:
      drag_.MoveHandle(document, action.second_value, action.third_value);
      break;
    case kPaintSwitch:
      // If the row has gone in the meantime this step paints nothing, but the gesture goes on.
      if (const auto row = FindActionRow(document, action.value)) {
        // Here a selected row doesn't speak for the others.
        const Projectors targets =
            row->is_group_header ? Targets(document, *row) : Projectors{ProjectorOf(*row, document)};
        PaintSwitch(document, targets, static_cast<ManagerActionCode>(action.second_value),
                    action.third_value != 0);
      }
      break;
    case kEndParameterDrag:
    case kEndHandleDrag:
      // Returns instead of breaking, since Finish already rebuilds the rows and an ended drag
      // needs no further step.
      if (drag_.End(document)) Finish();
      return true;
    case kEndSwitchPaint:
      // Each painted step has rebuilt the rows already, so only the change event is left to post.
      host::PostChangeEvent();
      return true;
    default:
      return false;
  }
  // Runs for each step of a drag or paint. The change event is left for the end of the gesture.
  RedrawActiveView();
  RebuildManagerRows();
  return true;
}

void ProjectorManagerDialog::RunAction(host::Document& document, ManagerActionCode code) {
  switch (code) {
    case kCutAll:
      CutAllAction(document);
      return Finish();
    case kGroupSelected:
      return GroupSelected(document);
    case kUngroupSelected:
      // An empty group name takes the projectors out of their group.
      MoveToGroup(document, SelectedProjectors(rows_.Rows(), document), "");
      return Finish();
    default:
      return;
  }
}

void ProjectorManagerDialog::RunRowAction(host::Document& document, ManagerActionCode code,
                                          const ManagerRow& row, const PaneAction& action) {
  switch (code) {
    case kFoldGroup:
      ToggleGroupFoldAction(document, row.name);
      return RebuildManagerRows();
    case kSelect:
      SelectRow(document, &row);
      // SelectRow has rebuilt the list by now, so the index in the action may no longer fit and
      // the row is looked up again.
      if (action.double_click && !row.is_group_header) rows_.BeginInlineRename(FindRow(rows_.Rows(), row));
      return;
    case kBeginSwitchPaint: {
      const auto kind = static_cast<ManagerActionCode>(action.second_value);
      if (!BeginSwitchPaint(document, Targets(document, row), kind, !row.state.solo)) {
        return ShowLockedNotice();
      }
      return Finish();
    }
    case kCommitRename:
      return CommitInlineRename(document, row);
    case kDropRow: {
      const auto target = FindActionRow(document, action.second_value);
      // Dropping on a header or on a member both give that row's group. A drop where no row is
      // found gives "", which takes the projectors out of their group.
      MoveToGroup(document, Targets(document, row), target ? target->Group() : "");
      return Finish();
    }
    default:
      // Without a projector, as on a group header, the remaining codes do nothing.
      if (host::Object* projector = ProjectorOf(row, document)) {
        RunPlacementAction(document, code, row, *projector);
      }
  }
}

void ProjectorManagerDialog::RunPlacementAction(host::Document& document, ManagerActionCode code,
                                                const ManagerRow& row, host::Object& projector) {
  // Stands before the lock test, so a locked projector can still be looked through. Choosing it
  // again while it is in use sets an empty link.
  if (code == kViewThrough) {
    document.ActiveView().SetSceneCamera(row.viewing_through ? host::Link() : host::Link(&projector));
    return Finish();
  }
  if (row.state.locked) return ShowLockedNotice();
  switch (code) {
    case kColour:
      return PickSlideColour(document, row);
    case kBeginParameterDrag:
      return drag_.Begin(projector);
    case kResetBanking:
      // Goes through a complete drag of one step, so the reset takes the same path as a banking
      // drag.
      drag_.Begin(projector);
      drag_.SetBanking(document, 0);
      drag_.End(document);
      return Finish();
    case kBeginHandleDrag:
      drag_.BeginHandle(document, projector);
      return Finish();
    default:
      return;
  }
}

void ProjectorManagerDialog::ShowLockedNotice() {
  toolbar_.SetStatus("Locked -- unlock the row to change it");
}

void ProjectorManagerDialog::PickSlideColour(host::Document& document, const ManagerRow& row) {
  const auto colour = host::AskForColour(row.slide_colour);
  // Cancelling the question leaves the scene untouched and posts no event.
  if (!colour) return;
  SetSlideColour(document, Targets(document, row), *colour);
  Finish();
}

void ProjectorManagerDialog::SelectRow(host::Document& document, const ManagerRow* row) {
  const bool adds = (rows_.Qualifiers() & (host::kShift | host::kCtrl)) != 0;
  // Shift or Ctrl keeps what is selected and adds to it. Without a row there is nothing to add, so
  // the selection is dropped whatever keys are held.
  if (!row || !adds) document.SetActiveObject(nullptr);
  if (row && row->is_group_header) {
    for (host::Object* member : Targets(document, *row)) member->SetBits(host::bit::kSelected);
  } else if (row) {
    // The row passed FindActionRow in the same message, so its projector is there.
    ProjectorOf(*row, document)->SetBits(host::bit::kSelected);
  }
  Finish();
}

void ProjectorManagerDialog::GroupSelected(host::Document& document) {
  const auto name = host::AskForText("Group", UniqueGroupName(ReadManagerGroups(document), "Group"));
  // An empty name is refused like a cancel, because "" stands for no group.
  if (!name || name->empty()) return;
  GroupProjectors(document, SelectedProjectors(rows_.Rows(), document), *name);
  Finish();
}

void ProjectorManagerDialog::CommitInlineRename(host::Document& document, const ManagerRow& row) {
  const std::string& name = rows_.EnteredName();
  // Nothing changes in the scene, so no event is posted; the rebuild just brings the rows back as
  // they were.
  if (name.empty() || name == row.name) return RebuildManagerRows();
  if (row.is_group_header) {
    RenameGroupAction(document, row.name, name);
  } else {
    RenameProjector(document, *ProjectorOf(row, document), name);
  }
  Finish();
}

void ProjectorManagerDialog::ShowRowPopup(host::Document& document, const ManagerRow& row) {
  // Read once for both the menu and the choice, so that an id leads back to the group whose name
  // was shown.
  const ManagerGroups groups = ReadManagerGroups(document);
  std::vector<host::MenuItem> menu;
  if (row.is_group_header) {
    menu = {{kRename, "Rename group..."},
            {kSelectMembers, "Select members"},
            {kMoveUp, "Move up"},
            {kMoveDown, "Move down"},
            {kDeleteGroup, "Delete group"}};
  } else {
    menu = {{kRename, "Rename..."}, {}};
    for (const ManagerGroup& group : groups) {
      // Rename and the separator already fill two places, hence the 2: the first group meets a
      // size of 2 and gets kMoveToGroup itself, the next one a size of 3 and kMoveToGroup + 1.
      // Another item above the groups would have to be counted here too.
      menu.push_back(
          {kMoveToGroup + static_cast<int32_t>(menu.size()) - 2, "Move to \"" + group.name + "\""});
    }
    menu.push_back({kRemoveFromGroup, "Remove from group"});
  }

  // A menu closed without a choice gives 0, which is none of the ids above.
  const int32_t chosen = host::ChooseFromMenu(menu).value_or(0);
  switch (chosen) {
    case 0:
      return;
    case kRename:
      // Only opens the field. The scene changes later, when kCommitRename arrives.
      return rows_.BeginInlineRename(FindRow(rows_.Rows(), row));
    case kSelectMembers:
      return SelectRow(document, &row);
    case kDeleteGroup:
      DeleteGroupAction(document, row.name);
      return Finish();
    case kMoveUp:
    case kMoveDown:
      if (MoveGroupAction(document, row.name, chosen == kMoveUp ? -1 : 1)) RebuildManagerRows();
      return;
    case kRemoveFromGroup:
      MoveToGroup(document, Targets(document, row), "");
      return Finish();
    default:
      MoveToGroup(document, Targets(document, row),
                  groups.at(static_cast<std::size_t>(chosen - kMoveToGroup)).name);
      return Finish();
  }
}

}  // namespace halvo
