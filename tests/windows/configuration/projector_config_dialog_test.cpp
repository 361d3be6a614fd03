/*
 * Drives the panel that configures a projector as a user would, with presses, typed text and
 * scripted answers, and checks what reaches the scene. Controls stage changes in the panel; Apply
 * writes them to the targets and closes it. The fixture puts one catalogue projector on the stage
 * and makes it active before the command opens the panel. Where a test changes the scene behind an
 * open panel, it calls user.Advance(0) before it looks again.
 */
#include "windows/configuration/projector_config_dialog.h"

#include <gmock/gmock.h>

#include "headless/gestures.h"
#include "headless/program.h"
#include "headless/script.h"
#include "host/application.h"
#include "host/description.h"
#include "host/main_loop.h"
#include "paths.h"
#include "projector/stage.h"
#include "windows/commands/commands.h"

namespace halvo {
namespace {

class ProjectorConfigDialogTest : public testing::Test {
 protected:
  ProjectorConfigDialogTest() {
    RegisterProjectorConfigCommand();
    host::SetActiveDocument(&document);
    document.SetActiveObject(&*projector);
  }
  // The body runs before the members are destroyed, so a panel that a test left open closes while
  // document and projector still exist.
  ~ProjectorConfigDialogTest() override {
    if (host::Dialog* dialog = host::OpenDialog(kProjectorConfiguration)) dialog->Close();
  }

  host::Dialog& Open() {
    host::RunCommand(kProjectorConfiguration);
    return *host::OpenDialog(kProjectorConfiguration);
  }
  // `row` counts from 0, and the press lands in the middle of its height: the header, `row` whole
  // rows, then half of one.
  static void PressRow(host::Dialog& panel, int32_t list, int row, bool double_click = false) {
    const int y = ListHeaderHeight() + row * ListRowHeight() + ListRowHeight() / 2;
    EXPECT_TRUE(host::Press(panel, list, {40, y}, {.double_click = double_click}));
  }
  std::string ApplyLabel() {
    return host::AsText(host::OpenDialog(kProjectorConfiguration)->Get(config::kApply));
  }
  // Dropping the active object first makes an empty list mean that there is no target. The bits
  // are set directly, so a change event has to be posted for an open panel to learn of them.
  void Select(std::initializer_list<host::Object*> objects) {
    document.SetActiveObject(nullptr);
    for (host::Object* object : objects) object->SetBits(host::bit::kSelected);
    host::PostChangeEvent();
    user.Advance(0);
  }
  int32_t Stored(param::Id id) { return projector->Data().GetInt(id); }

  Stage stage;
  host::Script user;
  host::Document document;
  ProjectorOnStage projector{document, kHelio16};
};

// From nothing to another machine in its frame, with windows alone.
TEST_F(ProjectorConfigDialogTest, AnotherModelLensAndFrameComeIntoTheScene) {
  RegisterProjectorCatalog();
  // The answer must be in place before the command runs, as the statements after it already use
  // the projector it adds.
  user.WhenModal([](host::Dialog& catalog) {
    host::Type(catalog, "helio 16");
    host::PressKey(catalog, host::key::kReturn);
  });
  host::RunCommand(kProjectorCatalog);
  // The added projector is now the active one, so the panel opens for it and not for the
  // fixture's; hence a `stored` of its own.
  host::Object& added = *document.ActiveObject();
  const auto stored = [&](param::Id id) { return added.Data().GetInt(id); };
  ASSERT_EQ(stored(param::kProjectorId), kHelio16);

  host::Dialog& panel = Open();
  EXPECT_FALSE(host::Press(panel, config::kApply)) << "nothing to apply";

  EXPECT_TRUE(host::Change(panel, config::kBrand, 1));
  PressRow(panel, config::kSeriesList, 0);
  PressRow(panel, config::kModelList, 1);
  EXPECT_TRUE(host::Change(panel, config::kFrame, 1001));
  EXPECT_EQ(ApplyLabel(), "Apply (3)");
  EXPECT_EQ(stored(param::kProjectorId), kHelio16) << "before Apply nothing reaches the scene";
  EXPECT_TRUE(host::Press(panel, config::kApply));
  EXPECT_FALSE(panel.IsOpen());
  document.Evaluate();

  EXPECT_EQ(added.Name(), "Aurivex Orion 12 – Orion standard zoom");
  EXPECT_EQ(stored(param::kProjectorId), kOrion12);
  EXPECT_EQ(stored(param::kFrameChoice), 1001);
  EXPECT_EQ(stored(param::kLensId), 4) << "one that the new model takes";
  EXPECT_TRUE(added.Cache());
}

TEST_F(ProjectorConfigDialogTest, ADoubleClickOnAModelAppliesIt) {
  host::Dialog& panel = Open();
  PressRow(panel, config::kModelList, 0, true);
  EXPECT_FALSE(panel.IsOpen());
  EXPECT_EQ(Stored(param::kProjectorId), 7) << "the brightest comes first";
}

TEST_F(ProjectorConfigDialogTest, ACustomProjectorKeepsWhatWasTypedWhileItsFieldsChange) {
  host::Dialog& panel = Open();
  EXPECT_TRUE(host::Change(panel, config::kType, 1));
  EXPECT_FALSE(host::Change(panel, config::kBrand, 1)) << "hidden";
  EXPECT_TRUE(host::Change(panel, config::kBodyWidth, 64.0));
  EXPECT_TRUE(host::Change(panel, config::kShiftUp, 50.0));
  EXPECT_FALSE(host::Change(panel, config::kLensL3, 7.0)) << "a straight lens has one length";
  // Another lens type brings in the third length, which was refused just before. The body width is
  // checked afterwards, since this change of fields must not reset what was typed.
  EXPECT_TRUE(host::Change(panel, config::kLensType, 2));
  EXPECT_TRUE(host::Change(panel, config::kLensL3, 7.0));
  EXPECT_EQ(panel.Get(config::kBodyWidth), host::Value(64.0));
  EXPECT_TRUE(host::Change(panel, config::kFrameSwitch, true));
  EXPECT_TRUE(host::Press(panel, config::kApply));

  EXPECT_EQ(Stored(param::kSource), 1);
  EXPECT_EQ(projector.Real(param::kBodyWidth), 64);
  // Entered in percent and stored as a fraction: 50 becomes 0.5.
  EXPECT_EQ(projector.Real(param::kShiftUp), 0.5);
  EXPECT_EQ(projector.Real(param::kLensL3), 7);
  EXPECT_EQ(Stored(param::kFrameChoice), 1);
}

// No Return follows the text, so Apply itself has to take over the open field before it writes.
// The comma counts as a decimal point: "72,5" is stored as 72.5.
TEST_F(ProjectorConfigDialogTest, ApplyTakesWhatIsStillBeingTyped) {
  projector.Edit(param::kSource, int32_t{1});
  host::Dialog& panel = Open();
  host::Press(panel, config::kBodyWidth);
  host::Type(panel, "72,5");
  EXPECT_TRUE(host::Press(panel, config::kApply));
  EXPECT_EQ(projector.Real(param::kBodyWidth), 72.5);
}

TEST_F(ProjectorConfigDialogTest, FieldsStopWhereAProjectorDoes) {
  projector.Edit(param::kSource, int32_t{1});
  host::Dialog& panel = Open();
  struct {
    int32_t gadget;
    double typed, held;
  } const cases[] = {{config::kBodyWidth, -50, 1},
                     {config::kMatrixH, 2000000, 1000000},
                     {config::kLumens, -1, 1},
                     {config::kThrowRatioMin, 4, 4}};
  // What counts is the value held afterwards: -50 ends at 1, and 2000000 at 1000000. The last case
  // is in range; the check below the loop looks at its effect on the largest ratio.
  for (const auto& c : cases) {
    host::Change(panel, c.gadget, c.typed);
    EXPECT_EQ(host::AsReal(panel.Get(c.gadget)), c.held) << c.gadget;
  }
  EXPECT_EQ(host::AsReal(panel.Get(config::kThrowRatioMax)), 4) << "not below the smallest";
}

TEST_F(ProjectorConfigDialogTest, ClosingAsksOnlyWhenSomethingWouldBeLost) {
  host::Press(Open(), config::kClose);
  EXPECT_TRUE(user.Questions().empty());

  host::Dialog& panel = Open();
  host::Press(panel, config::kMasterToggle);
  EXPECT_EQ(ApplyLabel(), "Apply (4)");
  // A second press takes the four changes back and the count goes, so the label tells the
  // differences that remain and not the presses.
  host::Press(panel, config::kMasterToggle);
  EXPECT_EQ(ApplyLabel(), "Apply");
  host::Press(panel, config::kFirstToggle);
  user.Answer(false);
  host::Press(panel, config::kClose);
  EXPECT_TRUE(panel.IsOpen());
  user.Answer(true);
  host::Press(panel, config::kClose);
  EXPECT_FALSE(panel.IsOpen());
  EXPECT_THAT(user.Questions(), testing::Each("Close without applying 1 change?"));
  // Consent closed the window but kept the staged change, which is counted again here.
  Open();
  EXPECT_EQ(ApplyLabel(), "Apply (1)") << "what was staged waits for the same projector";
}

TEST_F(ProjectorConfigDialogTest, AppliesToAllSelectedProjectors) {
  ProjectorOnStage second(document, kOrion12), unselected(document);
  // Opened before the selection changes, so the panel has to pick up both projectors while open.
  // No edit is staged: Apply is available because the two models differ.
  Open();
  Select({&*projector, &*second});
  host::Dialog& panel = *host::OpenDialog(kProjectorConfiguration);
  EXPECT_TRUE(host::Press(panel, config::kApply)) << "to make one like the other";
  EXPECT_EQ(second->Data().GetInt(param::kProjectorId), Stored(param::kProjectorId));
  EXPECT_EQ(unselected->Data().GetInt(param::kProjectorId), 0);
  EXPECT_TRUE(document.Undo());
  EXPECT_EQ(second->Data().GetInt(param::kProjectorId), kOrion12);
  // The first Undo restored the second projector. That no other step is left shows that both
  // targets were written together.
  EXPECT_FALSE(document.Undo()) << "one step for all of them";
}

TEST_F(ProjectorConfigDialogTest, ADoubleClickWithNobodyToTakeTheModelLeavesThePanelOpen) {
  Select({});
  host::Dialog& panel = Open();
  PressRow(panel, config::kModelList, 0, true);
  EXPECT_TRUE(panel.IsOpen());
}

TEST_F(ProjectorConfigDialogTest, TheEyesOfTheFrameHideItsFields) {
  host::SetDescriptionFolder(HALVO_SOURCE_DIR "/res/description");
  projector.Edit(param::kSource, int32_t{1});
  const auto shown = [&](param::Id id) { return projector->Describe().FindVisible(id) != nullptr; };
  host::Dialog& panel = Open();
  host::Press(panel, config::kMasterToggle);
  host::Change(panel, config::kFrameSwitch, true);
  host::Press(panel, config::kApply);
  EXPECT_TRUE(shown(param::kFrameWidth));
  Open();
  constexpr int kEyes = 28;  // with a straight lens; the last is that of the frame's tube
  // Eyes are numbered from kFirstToggle, so the last of 28 is at offset 27. The width stays
  // visible, which shows that this eye hides its own field and not the whole frame.
  host::Press(panel, config::kFirstToggle + kEyes - 1);
  host::Press(panel, config::kApply);
  EXPECT_FALSE(shown(param::kFrameTube));
  EXPECT_TRUE(shown(param::kFrameWidth));
}

TEST_F(ProjectorConfigDialogTest, AProjectorsOwnButtonReachesThatProjectorAlone) {
  ProjectorOnStage other(document, kOrion12);
  document.SetActiveObject(&*other);
  EXPECT_TRUE(projector->PressButton(param::kOpenPanelButton));
  // Gives the panel the occasion to turn to the active object, `other`; it must stay with the
  // projector whose button was pressed.
  host::PostChangeEvent();
  user.Advance(0);
  host::Dialog& panel = *host::OpenDialog(kProjectorConfiguration);
  EXPECT_TRUE(host::Change(panel, config::kFrame, 1));
  EXPECT_TRUE(host::Press(panel, config::kApply));
  EXPECT_EQ(Stored(param::kFrameChoice), 1);
  EXPECT_EQ(other->Data().GetInt(param::kFrameChoice), 0);
}

TEST_F(ProjectorConfigDialogTest, FollowsTheSceneWithoutLosingEdits) {
  host::Dialog& panel = Open();
  projector.Edit(param::kFrameChoice, int32_t{1});
  user.Advance(0);
  EXPECT_EQ(panel.Get(config::kFrame), host::Value(1)) << "edited elsewhere";
  // One staged toggle is enough to hold the frame too: though not edited by hand, it stays at 1 in
  // the panel while the scene goes to 0.
  host::Press(panel, config::kFirstToggle);
  projector.Edit(param::kFrameChoice, int32_t{0});
  user.Advance(0);
  EXPECT_EQ(panel.Get(config::kFrame), host::Value(1)) << "the user's own edits go first";

  projector->Remove();
  host::PostChangeEvent();
  user.Advance(0);
  EXPECT_FALSE(host::Press(panel, config::kApply));
  EXPECT_TRUE(host::Press(panel, config::kClose));
  EXPECT_FALSE(panel.IsOpen()) << "no question about a projector that is gone";
}

// The panel is painted twice for a lens, after following the edit and after reopening; equal bytes
// mean that nothing stale stayed in the picture. Each round leaves a new window open, which the
// next lens change then has to update.
TEST_F(ProjectorConfigDialogTest, TheLabelOfAFrameFollowsTheLens) {
  const auto pixels = [] {
    const auto picture = host::OpenDialog(kProjectorConfiguration)->Paint();
    std::vector<std::uint8_t> all;
    for (int y = 0; y < picture->Height(); ++y) std::ranges::copy(picture->Row(y), std::back_inserter(all));
    return all;
  };
  projector.Edit(param::kFrameChoice, int32_t{1002});
  Open();
  constexpr int32_t kFixedShort = 7, kStandardZoom = 9;  // the first throws the frame's shadow
  for (const int32_t lens : {kFixedShort, kStandardZoom}) {
    projector.Edit(param::kLensId, lens);
    user.Advance(0);
    const auto followed = pixels();
    host::OpenDialog(kProjectorConfiguration)->Close();
    Open();
    EXPECT_TRUE(followed == pixels()) << "not as in a new window, with lens " << lens;
  }
}

// Otherwise the next Apply would take the frame and the accessory off.
TEST_F(ProjectorConfigDialogTest, WithoutACatalogueTheFrameStays) {
  projector.Edit(param::kFrameChoice, int32_t{1002});
  Stage::InstallCatalogue(false);
  host::Dialog& panel = Open();
  EXPECT_EQ(ApplyLabel(), "Apply");
  // Stages something other than the frame, so that Apply has work to do and could write the frame
  // along with it.
  host::Press(panel, config::kFirstToggle);
  EXPECT_TRUE(host::Press(panel, config::kApply));
  EXPECT_EQ(Stored(param::kFrameChoice), 1002);
}

TEST_F(ProjectorConfigDialogTest, ADoubleClickOnACustomProjectorOpensThePanel) {
  projector->Send(host::message::kEdit);
  user.Advance(0);
  EXPECT_FALSE(host::OpenDialog(kProjectorConfiguration)) << "a catalogue projector has no need of it";
  projector.Edit(param::kSource, int32_t{1});
  projector->Send(host::message::kEdit);
  user.Advance(0);
  EXPECT_TRUE(host::OpenDialog(kProjectorConfiguration));
}

}  // namespace
}  // namespace halvo
