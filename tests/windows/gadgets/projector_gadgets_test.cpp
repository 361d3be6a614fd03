/*
 * Works the gadgets of a projector's attribute page with clicks, drags and typed text, and checks
 * the parameters behind them. The fixture builds the page over one projector; input goes into a
 * gadget and changes a parameter, and Settle() then brings page and scene into step. kOpticsMode
 * decides which quantity is given and which follow, so tests of the calculation block and the
 * scale set it before they type.
 */
#include "windows/gadgets/projector_gadgets.h"

#include <gtest/gtest.h>

#include "headless/attribute_page.h"
#include "headless/gestures.h"
#include "headless/program.h"
#include "headless/script.h"
#include "host/application.h"
#include "host/clipboard.h"
#include "host/custom_gui.h"
#include "host/description.h"
#include "host/main_loop.h"
#include "paths.h"
#include "projector/stage.h"
#include "windows/gadgets/gadget_shell.h"
#include "windows/panes/pane_drawing.h"

namespace halvo {
namespace {

class ProjectorGadgetsTest : public testing::Test {
 protected:
  ProjectorGadgetsTest() {
    host::SetDescriptionFolder(HALVO_SOURCE_DIR "/res/description");
    host::SetActiveDocument(&document);
    document.SetActiveObject(&*projector);
    page = std::make_unique<host::AttributePage>(document, kCustomProjectorType);
    // The width has to stay at 410, as the tests click at fixed places, such as x = 400 for a tab.
    page->SetWidth(410);
    Settle();
  }
  ~ProjectorGadgetsTest() override { page.reset(); }

  // Needed between an edit and a look at the gadgets: the scene is evaluated first, then the
  // change is announced, then the pending work runs.
  void Settle() {
    document.Evaluate();
    host::PostChangeEvent();
    host::RunPending();
  }
  host::CustomGui& Gadget(param::Id id) { return *page->Gui(id); }
  // Record must be the type that the gadget of this id holds, such as CalcBlockData for
  // kCalcBlock. The result is a copy, so it keeps its values while the gadget moves on.
  template <class Record>
  Record Shown(param::Id id) {
    bool mixed = false;
    return host::AsCustom<GadgetData<Record>>(Gadget(id).GetValue(mixed))->record;
  }
  void SetMode(int mode) { projector.Edit(param::kOpticsMode, int32_t{mode}), Settle(); }
  // Into the calculation block, as a user does.
  void TypeInput(const char* text) {
    host::Press(Gadget(param::kCalcBlock), kGadgetArea, kField, {.double_click = true});
    host::Type(Gadget(param::kCalcBlock), text);
    host::PressKey(Gadget(param::kCalcBlock), host::key::kReturn);
    Settle();
  }
  void TypeRatio(const char* text) {
    host::Press(Gadget(param::kThrowScale), kGadgetArea, {360, 12}, {.double_click = true});
    host::Type(Gadget(param::kThrowScale), text);
    host::PressKey(Gadget(param::kThrowScale), host::key::kReturn);
    Settle();
  }

  static constexpr host::Point kField{340, 40};

  // Declared first, so the gadgets are registered before the constructor's body builds the page
  // that uses them.
  const bool registered = RegisterProjectorGadgets();
  Stage stage;
  host::Script user;
  host::Document document;
  ProjectorOnStage projector{document, kHelio16};
  std::unique_ptr<host::AttributePage> page;
};

TEST_F(ProjectorGadgetsTest, TheCalculationBlockChangesWhatIsGiven) {
  SetMode(1);
  // Typed in metres with a decimal comma, kept in centimetres: 3.2 becomes 320.
  TypeInput("3,2");
  EXPECT_NEAR(projector.Real(param::kScreenWidth), 320, 0.01);

  host::Press(Gadget(param::kCalcBlock), kGadgetArea, {400, 12});  // the tab "Lux"
  Settle();
  EXPECT_EQ(projector->Data().GetInt(param::kOpticsMode), 4);
  TypeInput("900");
  EXPECT_NEAR(projector.Real(param::kLux), 900, 0.5);
}

TEST_F(ProjectorGadgetsTest, ADragOfTheGivenValueIsOneUndoStep) {
  SetMode(1);
  TypeInput("3");
  const double width = Shown<CalcBlockData>(param::kCalcBlock).sw_in_cm;
  // Twenty pixels to the right add 20 cm, from 300 to 320. The path has two moves, so a step for
  // each would leave 310 after one Undo.
  host::Press(Gadget(param::kCalcBlock), kGadgetArea, kField, {.path = {{350, 40}, {360, 40}}});
  Settle();
  EXPECT_NEAR(Shown<CalcBlockData>(param::kCalcBlock).sw_in_cm, width + 20, 0.01);
  EXPECT_TRUE(document.Undo());
  Settle();
  EXPECT_NEAR(Shown<CalcBlockData>(param::kCalcBlock).sw_in_cm, width, 0.01);
}

TEST_F(ProjectorGadgetsTest, LeavingAFieldUntouchedChangesNothing) {
  SetMode(1);
  projector.Edit(param::kScreenWidth, 323.456);
  Settle();
  // Compared exactly further down: if the untouched field wrote back its own text, any rounding
  // for display would show.
  const double before = projector.Real(param::kScreenWidth);
  host::Press(Gadget(param::kCalcBlock), kGadgetArea, kField, {.double_click = true});
  host::PressKey(Gadget(param::kCalcBlock), host::key::kReturn);
  Settle();
  EXPECT_EQ(projector.Real(param::kScreenWidth), before);
}

TEST_F(ProjectorGadgetsTest, AModeFromADamagedSceneLeavesOnlyTheTabs) {
  CalcBlockData block = Shown<CalcBlockData>(param::kCalcBlock);
  block.mode = 77;
  // Set on the gadget itself, past the projector's parameter. The field then takes no click, but a
  // tab still leads back to a known mode.
  Gadget(param::kCalcBlock).SetValue(host::MakeValue(GadgetData(block)), false);
  EXPECT_TRUE(Gadget(param::kCalcBlock).Paint());
  EXPECT_FALSE(host::Press(Gadget(param::kCalcBlock), kGadgetArea, kField));
  EXPECT_EQ(Shown<CalcBlockData>(param::kCalcBlock).mode, 77);
  EXPECT_TRUE(host::Press(Gadget(param::kCalcBlock), kGadgetArea, {180, 12}));
  EXPECT_EQ(Shown<CalcBlockData>(param::kCalcBlock).mode, 1);
}

TEST_F(ProjectorGadgetsTest, TheScaleSetsTheThrowRatio) {
  SetMode(2);
  const TrScaleData scale = Shown<TrScaleData>(param::kThrowScale);
  ASSERT_TRUE(scale.editable);
  TypeRatio("1,9");
  EXPECT_NEAR(projector.Real(param::kThrowRatio), 1.9, 1e-6);
  TypeRatio("0");
  EXPECT_NEAR(projector.Real(param::kThrowRatio), 1.9, 1e-6) << "no ratio";

  // Pasted text is filtered: the letters, the second point and the comma go, which leaves 1.750.
  host::SetClipboardText("a1.7.5,0b");
  host::Press(Gadget(param::kThrowScale), kGadgetArea, {360, 12}, {.double_click = true});
  host::PressKey(Gadget(param::kThrowScale), 'V', host::kCtrl);
  host::PressKey(Gadget(param::kThrowScale), host::key::kReturn);
  Settle();
  EXPECT_NEAR(projector.Real(param::kThrowRatio), 1.75, 1e-6);

  host::Press(Gadget(param::kThrowScale), kGadgetArea, {100, 40}, {.path = {{10, 40}}});
  Settle();
  EXPECT_LT(projector.Real(param::kThrowRatio), 1.75);
  SetMode(1);
  EXPECT_FALSE(host::Press(Gadget(param::kThrowScale), kGadgetArea, {100, 40})) << "the width is given";
}

TEST_F(ProjectorGadgetsTest, FieldsWithoutEffectAreGreyedOut) {
  struct {
    param::Id field, switched_by;
    host::Value off, on;
  } const cases[] = {
      {param::kStackUnits, param::kStacking, false, true},
      {param::kShowStackUnits, param::kStacking, false, true},
      {param::kShowBankingRing, param::kFreeFromTarget, true, false},
      {param::kThrowRatio, param::kOpticsMode, 1, 2},
      {param::kSlideFile, param::kSlideOn, false, true},
      {42102, param::kSlideOn, false, true},
      {42102, param::kSlideFile, host::FileName{"a.png"}, host::FileName{}},
  };
  // The rows share one projector and build on each other: the last needs the slide switched on, as
  // the row before it leaves it, and then an empty file name is what opens the field.
  for (const auto& c : cases) {
    projector.Edit(c.switched_by, c.off), Settle();
    EXPECT_FALSE(host::Press(*page, c.field)) << c.field;
    projector.Edit(c.switched_by, c.on), Settle();
    EXPECT_TRUE(host::Press(*page, c.field)) << c.field;
  }
}

TEST_F(ProjectorGadgetsTest, NumbersStopAtTheirEnds) {
  projector.Edit(param::kStacking, true), Settle();
  host::Change(*page, param::kStackUnits, int32_t{-5}), Settle();
  EXPECT_EQ(host::AsInt(page->Get(param::kStackUnits)), 1);

  const auto shift_for = [&](double percent) {
    host::Change(*page, param::kShownShiftH, percent), Settle();
    return projector.Real(param::kShiftH);
  };
  // 60 percent is already beyond the limit, so 1e9 must end at the same shift. The 0 in between
  // makes sure that the second result is not left over from the first.
  const double most = shift_for(60);
  EXPECT_GT(most, 0.01);
  shift_for(0);
  EXPECT_NEAR(shift_for(1e9), most, 1e-4);
}

TEST_F(ProjectorGadgetsTest, TheSheetFollowsModelAndSelection) {
  const auto height = [&] { return Gadget(param::kInfoSheet).PreferredSize().height; };
  EXPECT_GT(height(), 400);
  ProjectorOnStage other(document, kOrion12);
  // Selected beside the active projector and of another model, so the sheet shrinks from more than
  // 400 to 90.
  other->SetBits(host::bit::kSelected);
  Settle();
  EXPECT_EQ(height(), 90) << "two models have no one sheet";
}

TEST_F(ProjectorGadgetsTest, TheSheetFollowsTheCatalogue) {
  const auto height = [&] { return Gadget(param::kInfoSheet).PreferredSize().height; };
  Stage::InstallCatalogue(false);
  Settle();
  EXPECT_EQ(height(), 90);
  Stage::InstallCatalogue(true);
  Settle();
  EXPECT_GT(height(), 400);
}

}  // namespace
}  // namespace halvo
