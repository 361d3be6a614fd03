/*
 * Carries out on the document what the manager's panes ask for: switches, slide colour, groups,
 * names and drags. Changes to a list of projectors go through ChangeEach, which records each one
 * before it is written. Calls that also alter the stored list of groups do both inside
 * ChangeGroups, so that the names on the projectors and the list change together. A switch gesture
 * has to start with BeginSwitchPaint, because PaintSwitch records nothing for undo. A ManagerDrag
 * runs from Begin or BeginHandle through its moves to End.
 */
#include "windows/manager/manager_actions.h"

#include <set>
#include <utility>

#include "host/application.h"
#include "host/viewport.h"
#include "projector/handles/manager_services.h"
#include "rules/manager/switches.h"
#include "scene/manager_groups.h"
#include "scene/manager_state.h"
#include "scene/rig_search.h"

namespace halvo {
namespace {

Projectors AllProjectors(const host::Document& document) {
  return CollectProjectorsUnder(document.FirstObject());
}

bool IsLocked(const host::Object& projector) {
  return projector.Data().GetBool(param::kLocked);
}

// Takes its list by value, so the caller's list keeps the locked ones.
Projectors Unlocked(Projectors projectors) {
  std::erase_if(projectors, [](const host::Object* projector) { return IsLocked(*projector); });
  return projectors;
}

// Lock and solo are not held back: a locked projector could otherwise never be unlocked from its
// row.
bool KeepsWhenLocked(ManagerActionCode kind) {
  return kind == ManagerActionCode::kActive || kind == ManagerActionCode::kLamp;
}

// Whatever is not one of the first three kinds ends as solo, so pass only the four switch kinds.
param::Id ParameterOf(ManagerActionCode kind) {
  switch (kind) {
    case ManagerActionCode::kActive:
      return param::kActive;
    case ManagerActionCode::kLamp:
      return param::kLamp;
    case ManagerActionCode::kLock:
      return param::kLocked;
    default:
      return param::kSolo;
  }
}

// In one undo step.
template <typename Change>
void ChangeEach(host::Document& document, const Projectors& projectors, const Change& change,
                host::UndoType type = host::UndoType::kParameters) {
  // AddUndo comes before the change for each projector, as it has to record the state that undo
  // brings back.
  document.StartUndo();
  for (host::Object* projector : projectors) {
    document.AddUndo(type, *projector);
    change(*projector);
  }
  document.EndUndo();
}

std::string GroupOf(const host::Object& projector) {
  return projector.Data().GetText(param::kGroupName);
}

Projectors MembersOf(const host::Document& document, const std::string& group) {
  Projectors members = AllProjectors(document);
  std::erase_if(members, [&](const host::Object* projector) { return GroupOf(*projector) != group; });
  return members;
}

void SetGroup(host::Document& document, const Projectors& projectors, const std::string& group) {
  ChangeEach(document, projectors,
             [&](host::Object& projector) { projector.Data().Set(param::kGroupName, group); });
}

// What becomes of the list of groups, and of the projectors with it, in one undo step.
template <typename Change>
void ChangeGroups(host::Document& document, const Change& change) {
  // The list is recorded before it is written. The change runs in between and may call ChangeEach,
  // whose own start and end then lie nested within this pair.
  document.StartUndo();
  RecordManagerGroups(document);
  WriteManagerGroups(document, change(ReadManagerGroups(document)));
  document.EndUndo();
}

}  // namespace

void CutAllAction(host::Document& document) {
  // Locked projectors count when the target is chosen, but are left out when it is written. One
  // that is locked and emitting therefore still has a say in the new value.
  const Projectors projectors = AllProjectors(document);
  std::vector<ManagerSwitchStates> states;
  for (const host::Object* projector : projectors) {
    const ProjectorManagerState state = ReadProjectorManagerState(*projector);
    states.push_back({state.active, state.lamp, state.muted});
  }
  const bool active = ManagerCutAllTarget(states);
  ChangeEach(document, Unlocked(projectors),
             [&](host::Object& projector) { SetProjectorManagerFlag(projector, param::kActive, active); });
}

bool BeginSwitchPaint(host::Document& document, const Projectors& targets, ManagerActionCode kind,
                      bool solo) {
  const Projectors unlocked = KeepsWhenLocked(kind) ? Unlocked(targets) : targets;
  // Returns before any undo step is opened. With no targets at all the answer is true, with
  // nothing but locked ones it is false.
  if (unlocked.empty()) return targets.empty();

  document.StartUndo();
  // Records all projectors and not just the targets: the gesture may go on to other rows, and solo
  // is worked out anew over the whole scene. Later calls of PaintSwitch count on this.
  for (host::Object* projector : AllProjectors(document)) {
    document.AddUndo(host::UndoType::kParameters, *projector);
  }
  document.EndUndo();

  if (kind == ManagerActionCode::kLock) {
    // Each target is painted alone with its own opposite: of two rows, one locked and one not, the
    // first is unlocked and the second locked.
    for (host::Object* target : targets) PaintSwitch(document, {target}, kind, !IsLocked(*target));
  } else if (kind == ManagerActionCode::kSolo) {
    PaintSwitch(document, targets, kind, solo);
  } else {
    std::vector<bool> switches;
    for (const host::Object* target : targets) {
      // A projector without a stored value counts as on. Locked targets are in this vote too,
      // though PaintSwitch then passes over them.
      switches.push_back(target->Data().GetBool(ParameterOf(kind), true));
    }
    PaintSwitch(document, targets, kind, SwitchToggleTarget(switches));
  }
  return true;
}

void PaintSwitch(host::Document& document, const Projectors& targets, ManagerActionCode kind, bool value) {
  for (host::Object* target : KeepsWhenLocked(kind) ? Unlocked(targets) : targets) {
    SetProjectorManagerFlag(*target, ParameterOf(kind), value);
  }
  // One projector's solo bears on the others, so this runs over the whole scene, after the flags
  // of all targets are set.
  if (kind == ManagerActionCode::kSolo) ApplySoloToProjectors(AllProjectors(document));
}

void SetSlideColour(host::Document& document, const Projectors& targets, host::Rgb8 colour) {
  // Brings the channels from 0..255 to 0..1: 255 becomes 1.0 and 51 becomes 0.2.
  const host::Vector value = host::Vector(colour.r, colour.g, colour.b) * (1 / 255.0);
  ChangeEach(document, Unlocked(targets),
             [&](host::Object& projector) { projector.EditParameter(param::kColour, value); });
}

void GroupProjectors(host::Document& document, const Projectors& targets, const std::string& group) {
  ChangeGroups(document, [&](const ManagerGroups& groups) {
    SetGroup(document, targets, group);
    return AddGroup(groups, group);
  });
}

void MoveToGroup(host::Document& document, const Projectors& targets, const std::string& group) {
  ChangeGroups(document, [&](const ManagerGroups& groups) {
    SetGroup(document, targets, group);
    std::vector<std::string> names;
    // The names are read after SetGroup, so a group that has just lost its last projector is
    // missing from them and gets pruned.
    for (const host::Object* projector : AllProjectors(document)) names.push_back(GroupOf(*projector));
    return PruneEmptyGroups(groups, names);
  });
}

void RenameGroupAction(host::Document& document, const std::string& from, const std::string& to) {
  ChangeGroups(document, [&](const ManagerGroups& before) {
    SetGroup(document, MembersOf(document, from), to);
    ManagerGroups groups = RenameGroup(before, from, to);
    std::set<std::string> seen;
    // Renaming onto a name in use leaves it in the list twice. The first entry stays: B, B, C
    // becomes B, C.
    std::erase_if(groups, [&](const ManagerGroup& group) { return !seen.insert(group.name).second; });
    return groups;
  });
}

void DeleteGroupAction(host::Document& document, const std::string& group) {
  ChangeGroups(document, [&](const ManagerGroups& groups) {
    // An empty name means no group; the members stay in the scene.
    SetGroup(document, MembersOf(document, group), "");
    return DeleteGroup(groups, group);
  });
}

void ToggleGroupFoldAction(host::Document& document, const std::string& group) {
  WriteManagerGroups(document, ToggleGroupCollapsed(ReadManagerGroups(document), group));
}

bool MoveGroupAction(host::Document& document, const std::string& group, int delta) {
  const MovedGroup moved = MoveGroup(ReadManagerGroups(document), group, delta);
  // The move is worked out beforehand, so a group that can't go further leaves no empty undo step.
  // The new list is already complete, hence the unused argument.
  if (moved.changed) ChangeGroups(document, [&](const ManagerGroups&) { return moved.groups; });
  return moved.changed;
}

void RenameProjector(host::Document& document, host::Object& projector, const std::string& name) {
  // The name is set on the object itself, not among its parameters, so the whole object is
  // recorded.
  ChangeEach(
      document, {&projector}, [&](host::Object& object) { object.SetName(name); },
      host::UndoType::kWholeObject);
}

void ManagerDrag::Begin(const host::Object& projector) {
  *this = {};
  projector_ = host::Link(&projector);
}

void ManagerDrag::BeginHandle(host::Document& document, host::Object& projector) {
  Begin(projector);
  document.SetActiveObject(&projector);
  // Without a screen point handle_ stays empty, and MoveHandle then does nothing for this drag.
  if (const auto point = ProjectorScreenPoint(projector)) {
    handle_.emplace().on_screen = document.ActiveView().WorldToScreen(*point);
  }
}

bool ManagerDrag::End(const host::Document& document) {
  // The drag is reset before the message goes out, so it is idle again whichever way this returns.
  const ManagerDrag ended = std::exchange(*this, {});
  if (!ended.undo_taken_) return false;
  // undo_taken_ is set only once the link has resolved, so projector_ holds a link here. The
  // object may have gone since; the result is true even then.
  if (auto* projector = ended.projector_->ResolveAs<host::Object>(&document)) {
    projector->Send(host::message::kInteractionEnded);
  }
  return true;
}

host::Object* ManagerDrag::Take(host::Document& document) {
  auto* projector = projector_ ? projector_->ResolveAs<host::Object>(&document) : nullptr;
  // The exchange lets only the first successful call record the projector. Every mover comes
  // through here before it writes, so the record holds the state before the drag.
  if (projector && !std::exchange(undo_taken_, true)) {
    document.AddUndo(host::UndoType::kWholeObject, *projector);
  }
  return projector;
}

void ManagerDrag::SetScreenWidth(host::Document& document, double width) {
  if (host::Object* projector = Take(document)) SetProjectorImageWidth(*projector, width);
}

void ManagerDrag::SetBanking(host::Document& document, double angle) {
  if (host::Object* projector = Take(document)) projector->SetParameter(param::kBanking, angle);
}

void ManagerDrag::MoveHandle(host::Document& document, int right, int down) {
  host::Object* projector = handle_ ? Take(document) : nullptr;
  if (!projector) return;
  // A projector that is free from its target keeps its axis, away from the handle.
  if (!handle_->axis) {
    ResolveAimKeepTarget(*projector);
    handle_->axis = projector->Global().off;
  }
  const host::View& view = document.ActiveView();
  const host::Vector& start = handle_->on_screen;
  // Both points have the same third coordinate, so their difference is the way in the world for
  // that many pixels at the handle's depth.
  const host::Vector way =
      view.ScreenToWorld(start + host::Vector(right, down, 0)) - view.ScreenToWorld(start);
  // Counts from the stored axis, not from the present position: moves of 10 and then 15 pixels end
  // at 15, not at 25.
  projector->SetGlobalPosition(*handle_->axis + way);
  projector->MarkChanged(host::change::kData);
}

}  // namespace halvo
