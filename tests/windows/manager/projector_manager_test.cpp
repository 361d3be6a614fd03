/*
 * Drives the window that lists a hall's projectors in rows under their groups, and checks that
 * gestures on its cells end up in the scene, in undo and in the stored groups. Add() fills the
 * hall; Press, Drag and DragBy turn a column and a row number into a place in the window. A group
 * heads its members with a row of its own, so grouping shifts the row numbers that later steps
 * use. Scripted answers for menus, colours and names are set before the press that asks for them.
 */
#include <gmock/gmock.h>

#include <functional>
#include <numbers>

#include "headless/gestures.h"
#include "headless/program.h"
#include "headless/script.h"
#include "host/application.h"
#include "interaction/projector_scene_hook.h"
#include "projector/stage.h"
#include "scene/manager_groups.h"
#include "windows/commands/commands.h"
#include "windows/manager/projector_manager_dialog.h"

namespace halvo {
namespace {

using Manager = ProjectorManagerDialog;
using testing::ElementsAre;
using testing::IsEmpty;

// Where a column's cell is in the window of 500 pixels, without a scroll bar.
enum ColumnX {
  kName = 60,
  kLock = 318,
  kSolo = 340,
  kActive = 363,
  kLamp = 385,
  kColour = 409,
  kTarget = 435,
  kWidth = 457,
  kBanking = 479
};

class ProjectorManagerTest : public testing::Test {
 protected:
  ProjectorManagerTest() {
    RegisterProjectorSceneHook();
    RegisterProjectorManager();
    hall = std::make_unique<host::Document>();
    host::SetActiveDocument(hall.get());
  }
  // Closes the window while the hall still exists, as members are destroyed after this body.
  ~ProjectorManagerTest() override {
    if (host::Dialog* dialog = host::OpenDialog(kProjectorManager)) dialog->Close();
  }

  // Appends at the end, so rows without a group follow the order of the calls. The name is set
  // after the model, as a projector may be named after its model.
  host::Object* Add(const std::string& name, const std::string& group = "") {
    host::Object* projector =
        hall->InsertObject(host::NewObject(kCustomProjectorType), nullptr, hall->LastObject());
    projector->EditParameter(param::kProjectorId, kHelio16);
    projector->SetName(name);
    projector->Data().Set(param::kAutoName, "");
    projector->Data().Set(param::kGroupName, group);
    hall->Evaluate();
    return projector;
  }
  // Runs the command even if the window is already open, so the helpers can go through here for
  // each gesture, also after a test has closed the window.
  host::Dialog& Open() {
    host::RunCommand(kProjectorManager);
    return *host::OpenDialog(kProjectorManager);
  }
  // Rows start at 16, are 18 high and are hit in the middle: row 2 is at 16 + 36 + 9 = 61.
  static host::Point At(int x, int row) { return {x, 16 + 18 * row + 9}; }
  void Press(int x, int row, const host::PressOptions& options = {}) {
    EXPECT_TRUE(host::Press(Open(), Manager::kRows, At(x, row), options));
  }
  // To another row, and released there.
  void Drag(int x, int row, int to_row) {
    const host::Point to = At(x, to_row);
    Press(x, row, {.path = {{to.x, to.y}}});
  }
  void DragBy(int x, int row, int right, int down) {
    const host::Point from = At(x, row);
    Press(x, row, {.path = {{from.x + right, from.y + down}}});
  }
  void PressToolbar(int x) { host::Press(Open(), Manager::kToolbar, {x, 12}); }
  void Undo() {
    EXPECT_TRUE(hall->Undo());
    hall->Evaluate();
    user.Advance(140);
  }
  std::vector<std::string> Groups() const {
    std::vector<std::string> names;
    for (const ManagerGroup& group : ReadManagerGroups(*hall)) names.push_back(group.name);
    return names;
  }
  // A flag that was not stored counts as on, which suits kActive and kLamp. kLocked, kSolo and
  // kMuted are read directly, without this default.
  static bool Flag(const host::Object* projector, param::Id id) {
    return projector->Data().GetBool(id, true);
  }
  static std::string Group(const host::Object* projector) {
    return projector->Data().GetText(param::kGroupName);
  }

  Stage stage;
  host::Script user;
  std::unique_ptr<host::Document> hall;
};

TEST_F(ProjectorManagerTest, ADesignerSortsTheHallAndTakesItAllBack) {
  host::Object* left = Add("Left");
  host::Object* right = Add("Right");
  host::Object* floor = Add("Floor");

  // Two of them become a group, which gets a better name.
  Press(kName, 0);
  Press(kName, 1, {.qualifiers = host::kShift});
  user.EnterText("Wal");
  PressToolbar(20);
  EXPECT_EQ(Group(left), "Wal");
  EXPECT_EQ(Group(right), "Wal");
  user.ChooseFromMenu("Rename group...");
  // The new group is row 0 and pushes Left to 1, Right to 2 and Floor to 3.
  Press(kName, 0, {.button = 2});
  host::Type(Open(), "Wall");
  host::PressKey(Open(), host::key::kReturn);
  EXPECT_EQ(Group(right), "Wall");
  EXPECT_THAT(Groups(), ElementsAre("Wall"));

  // One alone, in red, wider, and elsewhere.
  Press(kSolo, 3);
  EXPECT_TRUE(left->Data().GetBool(param::kMuted));
  EXPECT_FALSE(floor->Data().GetBool(param::kMuted));
  user.ChooseColour({255, 0, 0});
  Press(kColour, 3);
  EXPECT_EQ(floor->Data().GetVector(param::kColour), host::Vector(1, 0, 0));
  const double width = floor->Data().GetReal(param::kScreenWidth);
  DragBy(kWidth, 3, -25, 0);
  EXPECT_LT(floor->Data().GetReal(param::kScreenWidth), 0.9 * width);
  const host::Vector place = floor->Global().off;
  const double distance = floor->Data().GetReal(param::kDistance);
  DragBy(kTarget, 3, 60, 0);
  EXPECT_NE(floor->Global().off, place);

  // Target, width, colour and solo are one step each; that solo also muted Left costs no step of
  // its own. The next Undo takes back the renaming, and the last one the grouping.
  for (int step = 0; step < 4; ++step) Undo();
  EXPECT_NEAR(floor->Data().GetReal(param::kScreenWidth), width, 1e-6);
  EXPECT_NEAR(floor->Data().GetReal(param::kDistance), distance, 1e-6);
  EXPECT_EQ(floor->Data().GetVector(param::kColour, host::Vector(1)), host::Vector(1));
  EXPECT_FALSE(floor->Data().GetBool(param::kSolo));
  EXPECT_FALSE(left->Data().GetBool(param::kMuted));
  Undo();
  EXPECT_EQ(Group(left), "Wal");
  EXPECT_THAT(Groups(), ElementsAre("Wal"));
  Undo();
  EXPECT_EQ(Group(left), "");
  EXPECT_THAT(Groups(), IsEmpty());
}

TEST_F(ProjectorManagerTest, OffersAGroupNameThatIsFree) {
  Add("A", "Group");
  Add("B");
  Press(kName, 2);
  PressToolbar(20);
  EXPECT_THAT(user.Questions(), ElementsAre("Group: Group.1"));
}

TEST_F(ProjectorManagerTest, OneGesturePaintsASwitchOverManyRowsButNotOverLockedOnes) {
  std::vector<host::Object*> all;
  for (const char* name : {"A", "B", "C", "D", "E"}) all.push_back(Add(name));
  Press(kLock, 1);
  Press(kActive, 1);
  EXPECT_TRUE(Flag(all[1], param::kActive));
  EXPECT_TRUE(hall->Undo()) << "the lock, as nothing else was done";
  EXPECT_FALSE(all[1]->Data().GetBool(param::kLocked));
  Press(kLock, 1);

  // Crosses rows 0 to 3 in one gesture. Row 1 is locked and stays on, and row 4 lies beyond the
  // path, which gives ".x..x".
  Drag(kActive, 0, 3);
  const auto active = [&] {
    std::string text;
    for (const host::Object* projector : all) text += Flag(projector, param::kActive) ? 'x' : '.';
    return text;
  };
  EXPECT_EQ(active(), ".x..x");
  Undo();
  EXPECT_EQ(active(), "xxxxx") << "in one step";

  host::Press(Open(), Manager::kHeader, {480, 12});
  EXPECT_EQ(active(), ".x...") << "cut all";
}

TEST_F(ProjectorManagerTest, RowsAreDraggedIntoGroupsAndOut) {
  host::Object* a = Add("A", "Stage");
  host::Object* b = Add("B");
  Drag(kName, 2, 0);
  EXPECT_EQ(Group(b), "Stage");
  // Row 12 lies far below the last row, and a drop there takes a projector out of its group. The
  // group loses B, then A, and goes with its last member.
  Drag(kName, 2, 12);
  Drag(kName, 1, 12);
  EXPECT_EQ(Group(a) + Group(b), "");
  EXPECT_THAT(Groups(), IsEmpty()) << "nobody is in it any more";

  DragBy(kName, 0, 2, 2);
  EXPECT_THAT(hall->SelectedObjects(), ElementsAre(a)) << "a click, not a drag";
  host::Press(Open(), Manager::kRows, {60, 400});
  EXPECT_THAT(hall->SelectedObjects(), IsEmpty());
}

TEST_F(ProjectorManagerTest, TwoGroupsOfOneNameBecomeOne) {
  Add("A", "Left");
  Add("B", "Right");
  user.ChooseFromMenu("Rename group...");
  // Row 2 is the heading of "Right", after the heading of "Left" and A.
  Press(kName, 2, {.button = 2});
  host::Type(Open(), "Left");
  Press(kName, 0);
  EXPECT_THAT(Groups(), ElementsAre("Left"));
  EXPECT_THAT(hall->SelectedObjects(), IsEmpty()) << "the click only ended the edit";

  // As an older scene may have it.
  WriteManagerGroups(*hall, {{"Left"}, {"Left"}});
  // One heading for both groups and the two projectors make three rows.
  EXPECT_EQ(ListProjectors(hall.get()).rows.size(), 3u);
}

TEST_F(ProjectorManagerTest, ATypedNameCountsWhateverEndsTheEdit) {
  const host::Object* projector = Add("Old");
  const std::pair<const char*, std::function<void()>> ends[] = {
      {"Another place",
       [&] {
         host::Press(Open(), Manager::kRows, {60, 400});
       }},
      {"A button",
       [&] {
         host::Press(Open(), Manager::kHeader, {480, 12});
       }},
      {"The menu",
       [&] {
         Press(kName, 0, {.button = 2});
         Press(kLock, 0, {.button = 2});
       }},
      {"Closed", [&] { Open().Close(); }},
  };
  // The rounds share one projector, so the last name accepted is "Closed", which Escape has to
  // leave in place afterwards. Press() goes through Open() and so brings back the window that the
  // last round closed.
  for (const auto& [name, end] : ends) {
    Press(kName, 0, {.double_click = true});
    host::Type(Open(), name);
    end();
    EXPECT_EQ(projector->Name(), name);
  }
  Press(kName, 0, {.double_click = true});
  host::Type(Open(), "Dropped");
  host::PressKey(Open(), host::key::kEscape);
  EXPECT_EQ(projector->Name(), "Closed");
}

TEST_F(ProjectorManagerTest, ARenamedRowStillTellsModelAndLens) {
  for (const char* name : {"Left", "Helio 16 on the right"}) {
    host::Object* projector = Add(name);
    projector->EditParameter(param::kSource, int32_t{0});
    projector->EditParameter(param::kProjectorId, kHelio16);
    projector->SetName(name);
  }
  const ManagerRows rows = ListProjectors(hall.get()).rows;
  EXPECT_EQ(rows[0].detail, " – Helio 16 – Helio standard zoom");
  // The model is left out of the detail where the name already contains it, as "Helio 16 on the
  // right" does.
  EXPECT_EQ(rows[1].detail, " – Helio standard zoom");
}

TEST_F(ProjectorManagerTest, MembersThatWereDeletedAreNeverTouched) {
  host::Object* a = Add("A", "Stage");
  host::Object* b = Add("B", "Stage");
  // Opened while both members exist, so the window has listed one that is then removed. Row 0 is
  // the group, and its lamp cell has to reach the member that remains.
  Open();
  a->Remove();
  Press(kLamp, 0);
  EXPECT_FALSE(Flag(b, param::kLamp));

  Open();
  b->Remove();
  Press(kLamp, 1);
  EXPECT_EQ(ListProjectors(hall.get()).total, 0);
}

TEST_F(ProjectorManagerTest, AClickOnADraggedCellChangesNothing) {
  host::Object* projector = Add("A");
  projector->Data().Set(param::kScreenWidth, 487.3);
  projector->Data().Set(param::kBanking, 0.123456);
  Open();
  user.Advance(140);
  const host::Container before = projector->Data();
  // Three movements that must change nothing: straight down on the width, none on the banking, one
  // pixel on the target. The uneven values set above would show it if a cell wrote back a rounded
  // one.
  DragBy(kWidth, 0, 0, 3);
  DragBy(kBanking, 0, 0, 0);
  const host::Matrix axis = projector->Global();
  DragBy(kTarget, 0, 1, 0);
  EXPECT_EQ(projector->Global(), axis);
  EXPECT_EQ(projector->Data().GetReal(param::kScreenWidth), before.GetReal(param::kScreenWidth));
  EXPECT_EQ(projector->Data().GetReal(param::kBanking), before.GetReal(param::kBanking));
  EXPECT_FALSE(hall->Undo()) << "no empty step";

  Press(kBanking, 0, {.double_click = true});
  EXPECT_EQ(projector->Data().GetReal(param::kBanking), 0);
  // Starts from 0 after the reset by double click; 30 pixels make pi/12, or 15 degrees, so a pixel
  // is half a degree.
  DragBy(kBanking, 0, 30, 0);
  EXPECT_NEAR(projector->Data().GetReal(param::kBanking), std::numbers::pi / 12, 1e-9);
}

}  // namespace
}  // namespace halvo
