// What the projector manager does to the scene. Each call is one undo step, or joins the one that is open;
// only folding a group is none.
#pragma once

#include <optional>
#include <string>

#include "host/document.h"
#include "rules/projector/parameters.h"
#include "windows/manager/manager_action_code.h"
#include "windows/manager/manager_rows.h"

namespace halvo {

// Switches. A locked projector keeps its activity, lamp and colour.

// Off while any projector emits, else on.
void CutAllAction(host::Document& document);
// One of the four kinds, in the first row of a gesture. Activity and lamp go on unless all are on, each lock
// turns for itself, and solo follows the pressed row. The undo step serves the whole gesture. False: all of
// them are locked.
bool BeginSwitchPaint(host::Document& document, const Projectors& targets, ManagerActionCode kind, bool solo);
// In its other rows.
void PaintSwitch(host::Document& document, const Projectors& targets, ManagerActionCode kind, bool value);
void SetSlideColour(host::Document& document, const Projectors& targets, host::Rgb8 colour);

// Groups.

// A new group, or one that is there.
void GroupProjectors(host::Document& document, const Projectors& targets, const std::string& group);
// Into one that is there, or out of all groups without a name. Groups that nobody is in any more go.
void MoveToGroup(host::Document& document, const Projectors& targets, const std::string& group);
// To the name of another group: they become one.
void RenameGroupAction(host::Document& document, const std::string& from, const std::string& to);
void DeleteGroupAction(host::Document& document, const std::string& group);
void ToggleGroupFoldAction(host::Document& document, const std::string& group);
// False: it was at the end.
bool MoveGroupAction(host::Document& document, const std::string& group, int delta);

void RenameProjector(host::Document& document, host::Object& projector, const std::string& name);

// A projector is dragged from the list. It is recorded for undo and taken when it first changes: a click
// leaves it as it is.
class ManagerDrag {
 public:
  void Begin(const host::Object& projector);
  // By its screen point, which the active view shows. It becomes the only selected object.
  void BeginHandle(host::Document& document, host::Object& projector);
  // True: something was changed.
  bool End(const host::Document& document);

  // Nothing before Begin, or when the projector is gone.
  void SetScreenWidth(host::Document& document, double width);
  void SetBanking(host::Document& document, double angle);
  // Pixels since the beginning.
  void MoveHandle(host::Document& document, int right, int down);

 private:
  // Where the handle was.
  struct HandleDragState {
    host::Vector on_screen;
    std::optional<host::Vector> axis;  // of the projector, in the world, once it is taken
  };
  // Ready to be changed.
  host::Object* Take(host::Document& document);

  std::optional<host::Link> projector_;
  std::optional<HandleDragState> handle_;
  bool undo_taken_ = false;
};

}  // namespace halvo
