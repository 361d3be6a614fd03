/*
 * Drives a sample dialog through the gestures of a user: pressing, typing, dragging, turning the
 * wheel. The dialog logs the commands it receives and its area logs events, and the tests compare
 * these logs with the gadgets' values. Script plays the user where the host would wait for one, in
 * menus, questions and modal windows, and it also moves the clock. Later tests close windows,
 * rebuild groups and destroy areas from within callbacks or out of the usual order. The last ones
 * leave the dialog and ask about interface colours and simple questions.
 */
#include "host/dialog.h"
#include "headless/program.h"

#include <gmock/gmock.h>

#include "headless/gestures.h"
#include "headless/refusals.h"
#include "headless/script.h"
#include "host/application.h"
#include "host/clipboard.h"
#include "host/clock.h"
#include "host/interface_colours.h"
#include "host/main_loop.h"
#include "sample_dialog.h"

namespace host {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using D = SampleDialog;

class DialogTest : public testing::Test {
 protected:
  DialogTest() { EXPECT_TRUE(dialog_.Open(D::kId, {380, 520})); }

  Script user_;
  SampleDialog dialog_;
};

TEST_F(DialogTest, OnlyAUserSendsCommands) {
  // Values set by the program are silent, or a dialog that sets a gadget in answer to a command
  // would call itself.
  dialog_.Set(D::kWidth, 5.0);
  dialog_.Set(D::kMode, 1);
  dialog_.Set(D::kName, std::string("x"));
  EXPECT_THAT(dialog_.commands, IsEmpty());

  EXPECT_TRUE(Change(dialog_, D::kWidth, 6.789));
  // The field has two decimals, so 6.789 becomes 6.79.
  EXPECT_EQ(dialog_.Get(D::kWidth), Value(6.79)) << "as many decimals as the field has";
  EXPECT_TRUE(Change(dialog_, D::kWidth, 5000.0));
  // 5000 is not refused but cut to the field's upper limit.
  EXPECT_EQ(dialog_.Get(D::kWidth), Value(1000.0));
  EXPECT_FALSE(Change(dialog_, D::kMode, 7)) << "no such choice";
  EXPECT_TRUE(Change(dialog_, D::kMode, 0));
  EXPECT_TRUE(Change(dialog_, D::kFrame, false));
  EXPECT_TRUE(Press(dialog_, D::kApply));
  // Commands are logged as the gadget's id less kArea. The refused choice 7 left no entry.
  EXPECT_THAT(dialog_.commands, ElementsAre("3", "3", "1", "6", "8"));

  dialog_.Enable(D::kApply, false);
  EXPECT_FALSE(Press(dialog_, D::kApply));
  dialog_.Hide(D::kSection);
  EXPECT_FALSE(Change(dialog_, D::kDepth, 3)) << "its group is hidden";
}

TEST_F(DialogTest, WhatIsNotThereHasNoValueAndTakesNone) {
  dialog_.Set(4711, 5);
  EXPECT_EQ(dialog_.Get(4711), Value());
  dialog_.Close();
  // The window is closed, so this is lost: the reopened dialog shows 0 and not 1.
  dialog_.Set(D::kMode, 1);
  dialog_.Hide(D::kMode);
  EXPECT_EQ(dialog_.Get(D::kMode), Value());
  EXPECT_FALSE(dialog_.Paint());
  EXPECT_FALSE(Press(dialog_, D::kApply));
  EXPECT_TRUE(dialog_.Open(D::kId, {}));
  EXPECT_EQ(dialog_.Get(D::kMode), Value(0)) << "a new window has new gadgets";
}

TEST_F(DialogTest, TextsCommandAtEveryKeyAndNumbersWhenTheyAreDone) {
  dialog_.Focus(D::kName);
  Type(dialog_, "é!");
  EXPECT_EQ(dialog_.Get(D::kName), Value(std::string("Stage lefté!")));
  // Puts the cursor between é and !, so Backspace has to remove é as one character although it
  // takes two bytes in UTF-8. Moving the cursor sends no command, hence three in all.
  PressKey(dialog_, key::kLeft);
  PressKey(dialog_, key::kBackspace);
  EXPECT_EQ(dialog_.Get(D::kName), Value(std::string("Stage left!")));
  EXPECT_THAT(dialog_.commands, ElementsAre("2", "2", "2"));

  dialog_.commands.clear();
  Press(dialog_, D::kWidth);
  // Replaces the old number, and the comma counts as a decimal point.
  Type(dialog_, "20,5");
  EXPECT_THAT(dialog_.commands, IsEmpty());
  // Enters the number and moves the focus on to kThrow, which is where the next text goes.
  PressKey(dialog_, key::kTab);
  EXPECT_EQ(dialog_.Get(D::kWidth), Value(20.5));
  Type(dialog_, "2");
  PressKey(dialog_, key::kReturn);
  Type(dialog_, "many");
  // Leaving the field would enter "many"; as that is no number, kThrow keeps 2 and sends nothing.
  Press(dialog_, D::kName);
  EXPECT_EQ(dialog_.Get(D::kThrow), Value(2.0)) << "what is no number changes nothing";
  EXPECT_THAT(dialog_.commands, ElementsAre("3", "4"));
}

// Its text is rounded: leaving the field must not write that back.
TEST_F(DialogTest, ANumberThatNobodyTypedKeepsItsDigits) {
  Press(dialog_, D::kWidth);
  PressKey(dialog_, key::kReturn);
  Press(dialog_, D::kName);
  // With two decimals the field can only show 123.46; writing that back would lose the last digit.
  EXPECT_EQ(dialog_.Get(D::kWidth), Value(123.456));
  EXPECT_THAT(dialog_.commands, IsEmpty());
}

TEST_F(DialogTest, ASliderCommandsWhileItMoves) {
  // The last point lies far beyond the slider, so the value stops at its maximum. The press and
  // both moves send one command each.
  Press(dialog_, D::kBright, {100, 10}, {.path = {{150, 10}, {5000, 10}}});
  EXPECT_EQ(dialog_.Get(D::kBright), Value(100));
  EXPECT_THAT(dialog_.commands, ElementsAre("5", "5", "5"));
}

TEST_F(DialogTest, AComboOpensAMenu) {
  // Answers wait in a queue, so this comes before the press. The second press finds the queue
  // empty, which counts as cancelling.
  user_.ChooseFromMenu("Custom");
  Press(dialog_, D::kMode);
  EXPECT_EQ(dialog_.Get(D::kMode), Value(1));
  // Menus() keeps the menu as it was shown, with the choice from before the press checked.
  EXPECT_TRUE(user_.Menus().front()[0].checked);
  Press(dialog_, D::kMode);
  EXPECT_EQ(dialog_.Get(D::kMode), Value(1)) << "cancelled";
}

TEST_F(DialogTest, TypingNarrowsTheMenuOfACombo) {
  dialog_.Focus(D::kMode);
  Type(dialog_, "M");
  // More than one choice still matches, so Return opens a menu. No answer is waiting, so nothing
  // is chosen.
  PressKey(dialog_, key::kReturn);
  ASSERT_EQ(user_.Menus().size(), 1u);
  EXPECT_EQ(user_.Menus()[0].size(), 2u) << "both have an m";
  // Letters and spaces typed by mistake can be taken back, so the filter starts afresh for "cust".
  Type(dialog_, "\u00E9");
  PressKey(dialog_, key::kBackspace);
  Type(dialog_, " ");
  PressKey(dialog_, key::kBackspace);
  PressKey(dialog_, key::kBackspace);
  Type(dialog_, "cust");
  // A single match is taken without a menu, which is why the press at the end opens only the
  // second one.
  PressKey(dialog_, key::kReturn);
  EXPECT_EQ(dialog_.Get(D::kMode), Value(1)) << "the only one left";
  Type(dialog_, "x");
  // Escape drops the filter, so the next menu has both entries again.
  PressKey(dialog_, key::kEscape);
  Press(dialog_, D::kMode);
  ASSERT_EQ(user_.Menus().size(), 2u);
  EXPECT_EQ(user_.Menus()[1].size(), 2u);
}

TEST_F(DialogTest, KeysGoToTheDialogFirstAndEnterIsItsOk) {
  dialog_.Focus(D::kName);
  bool wants = true;
  dialog_.on_key = [&](const InputEvent& event) { return wants && event.key == key::kDown; };
  EXPECT_TRUE(PressKey(dialog_, key::kDown));
  wants = false;
  EXPECT_FALSE(PressKey(dialog_, key::kDown));
  PressKey(dialog_, key::kReturn);
  // Return in a text field is the OK of the dialog, command 1, logged less kArea like the others.
  EXPECT_THAT(dialog_.commands, ElementsAre(std::to_string(1 - D::kArea)));
}

TEST_F(DialogTest, AnAreaGetsItsOwnPixelsAndTheFocus) {
  EXPECT_TRUE(Press(dialog_, D::kArea, {5, 6}, {.path = {{-7, 8}}}));
  Type(dialog_, "a");
  // Positions are relative to the area, and a drag goes on outside it, hence the negative x.
  EXPECT_THAT(dialog_.area.events, ElementsAre("press 5,6", "-7,8", "key a"));
  EXPECT_THAT(dialog_.commands, ElementsAre("0 with an action"));
  EXPECT_TRUE(dialog_.area.HasFocus());
  EXPECT_EQ(Hover(dialog_, D::kArea, {3, 3}), Cursor::kResizeAcross);
  EXPECT_EQ(dialog_.area.Pointer(), (Point{3, 3}));
  EXPECT_EQ(dialog_.area.Texts()[0].text, "Helio 16");
  Press(dialog_, D::kName);
  EXPECT_FALSE(dialog_.area.HasFocus());
}

TEST_F(DialogTest, MarkedAreasAreDrawnOnceBeforeTheNextEvent) {
  dialog_.Paint();
  const int before = dialog_.area.draws;
  dialog_.area.Redraw();
  dialog_.area.Redraw();
  // Redraw only marks the area. The two marks lead to a single draw, right before the next event
  // is handled.
  EXPECT_EQ(dialog_.area.draws, before);
  PressKey(dialog_, key::kDown);
  EXPECT_EQ(dialog_.area.draws, before + 1);
  // The hook marks the area in the middle of a drag, so it has to be drawn before the move to (2,
  // 2), not after the release.
  Press(dialog_, D::kArea, {5, 6},
        {.path = {{.x = 1, .y = 1, .hook = [&] { dialog_.area.Redraw(); }}, {2, 2}}});
  EXPECT_GE(dialog_.area.draws, before + 2);
}

TEST_F(DialogTest, TicksComeWhileTheWindowIsOpen) {
  SampleArea ticking;
  ticking.period = 60;
  dialog_.Flush(D::kSection);
  dialog_.AddArea(0, ticking);
  // 130 holds two whole periods of 60, at 60 and 120.
  user_.Advance(130);
  EXPECT_THAT(ticking.events, ElementsAre("tick", "tick"));
  dialog_.Close();
  user_.Advance(130);
  EXPECT_EQ(ticking.events.size(), 2u);
  RunUntilIdle();
}

TEST_F(DialogTest, SceneChangesArriveTogetherFromTheMainLoop) {
  PostChangeEvent();
  PostChangeEvent();
  EXPECT_THAT(dialog_.area.events, IsEmpty());
  RunPending();
  EXPECT_THAT(dialog_.area.events, ElementsAre("scene"));
}

TEST_F(DialogTest, ACommandMayRebuildTheGroupOfItsGadget) {
  int rebuilt = 0;
  dialog_.on_command = [&](int32_t gadget) {
    // Only kDepth rebuilds the section; commands of other gadgets must not count.
    if (gadget != D::kDepth) return;
    dialog_.Flush(D::kSection);
    dialog_.BuildSection();
    ++rebuilt;
    // Lets time pass while the command of the removed gadget is still running.
    user_.Advance(1);
  };
  Press(dialog_, D::kDepth);
  Type(dialog_, "7");
  Press(dialog_, D::kLast);  // the focus leaves, the number arrives, and what was pressed is gone
  EXPECT_EQ(rebuilt, 1);
  // This is the new gadget with its starting value; the 7 went to the old one.
  EXPECT_EQ(dialog_.Get(D::kDepth), Value(0));
  EXPECT_TRUE(Change(dialog_, D::kDepth, 3.0));
  EXPECT_EQ(rebuilt, 2);
}

// After the close the caller still has the rest of the gesture to deal with: the further moves of
// a drag, or the focus that Tab was about to pass on. None of it may touch the gadgets that are
// gone.
TEST_F(DialogTest, AWindowMayCloseUnderAnyOfItsCallbacks) {
  dialog_.on_command = [&](int32_t) {
    dialog_.Close();
    user_.Advance(1);
  };
  for (const int32_t gadget : {D::kApply, D::kArea, D::kFrame, D::kBright}) {
    EXPECT_TRUE(dialog_.Open(D::kId, {}));
    Press(dialog_, gadget, {3, 3}, {.path = {{50, 3}, {60, 3}}});
    EXPECT_FALSE(dialog_.IsOpen()) << gadget;
  }
  dialog_.Open(D::kId, {});
  Press(dialog_, D::kWidth);
  // A number field sends its command only when it is left, so here the window closes in the middle
  // of the change of focus.
  Type(dialog_, "7");
  PressKey(dialog_, key::kTab);
  EXPECT_FALSE(dialog_.IsOpen());
}

TEST_F(DialogTest, AnAreaMayDieBeforeItsDialogOrMoveToAnotherPlace) {
  {
    SampleArea area;
    dialog_.Flush(D::kSection);
    dialog_.AddArea(5000, area);
    EXPECT_EQ(area.GadgetId(), 5000);
    // An area has one place at a time: adding it again moves it, and its id follows.
    dialog_.AddArea(5001, area);
    EXPECT_EQ(area.GadgetId(), 5001);
    EXPECT_TRUE(dialog_.Paint());
  }
  // The area was destroyed at the end of the block, and the dialog must have let go of it.
  EXPECT_FALSE(Press(dialog_, 5001, {1, 1}));
  EXPECT_TRUE(dialog_.Paint());

  // The other way round: the dialog dies first, and the area must forget it and still be able to
  // paint.
  SampleArea survivor;
  {
    SampleDialog other;
    other.Open(D::kId + 1, {});
    other.Flush(D::kSection);
    other.AddArea(5000, survivor);
  }
  EXPECT_FALSE(survivor.GetDialog());
  EXPECT_EQ(survivor.Paint({150, 72})->Width(), 150);
}

TEST_F(DialogTest, AModalWindowMeetsItsUserAndCloses) {
  SampleDialog modal;
  // Has to be set before OpenModal, which returns only when the window has closed; this runs in
  // the meantime.
  user_.WhenModal([](Dialog& dialog) {
    EXPECT_EQ(OpenDialog(D::kId + 1), &dialog);
    Change(dialog, D::kMode, 1);
    PressKey(dialog, key::kEscape);
    EXPECT_FALSE(dialog.IsOpen());
  });
  EXPECT_TRUE(modal.OpenModal(D::kId + 1, {}));
  EXPECT_THAT(modal.commands, ElementsAre("1"));
  // The callback served one window only. With nobody to close this one, OpenModal closes it
  // itself.
  EXPECT_TRUE(modal.OpenModal(D::kId + 1, {})) << "nobody is there";
  EXPECT_FALSE(modal.IsOpen());
  // In force until the end of the test, so the window can't be created.
  const Refusal refusal(Resource::kWindow);
  EXPECT_FALSE(modal.Open(D::kId + 1, {}));
}

TEST_F(DialogTest, ListsShowAndClickTheRowsInSight) {
  Press(dialog_, D::kList, {20, 25});
  EXPECT_EQ(dialog_.rows.selected, 1);
  // Scrolls to row 1999, so the same spot now hits a row near the end.
  dialog_.UpdateList(D::kList, 1999);
  Press(dialog_, D::kList, {20, 25});
  EXPECT_GT(dialog_.rows.selected, 1900);
  // Far more than the list is long; it stops at the top, where y = 5 is row 0.
  TurnWheel(dialog_, D::kList, {20, 25}, 1000);
  Press(dialog_, D::kList, {20, 5});
  EXPECT_EQ(dialog_.rows.selected, 0);
  const Refusal refusal(Resource::kList);
  EXPECT_FALSE(dialog_.AddList(0, dialog_.rows));
}

TEST_F(DialogTest, AGestureScrollsToItsGadget) {
  EXPECT_TRUE(Press(dialog_, D::kLast));
  // Goes to whatever has the focus, so 42 ends up in kLast only if the press really reached it.
  Type(dialog_, "42");
  PressKey(dialog_, key::kReturn);
  EXPECT_EQ(dialog_.Get(D::kLast), Value(42));
}

TEST_F(DialogTest, AWindowGrowsWithItsGadgetsAndTheirScale) {
  EXPECT_EQ(dialog_.Paint()->Width(), 380);
  dialog_.area.least.width = 500;
  // Writing the new least width tells the dialog nothing; this call makes it lay itself out again.
  dialog_.area.LayoutChanged();
  EXPECT_EQ(dialog_.Paint()->Width(), 500);
  dialog_.Hide(D::kArea);
  EXPECT_EQ(dialog_.Paint()->Width(), 380);
  user_.SetInterfaceScale(2);
  // The scale applies to the whole window: 380 becomes 760.
  EXPECT_EQ(dialog_.Paint()->Width(), 760);
}

TEST_F(DialogTest, AnAreaMayGrowWhileItIsDrawn) {
  // The area finds out that it needs more height only in its draw, and one Paint has to be enough
  // to settle it.
  dialog_.area.text_height = 90;
  dialog_.area.Redraw();
  dialog_.Paint();
  EXPECT_EQ(dialog_.area.Height(), 90);
}

TEST(Interface, AThemeMayLackAColour) {
  Script user;
  const auto dark = InterfaceColour(interface_colour::kBackground);
  user.UseLightTheme();
  EXPECT_NE(InterfaceColour(interface_colour::kBackground), dark);
  user.SetInterfaceColour(interface_colour::kBackground, std::nullopt);
  EXPECT_FALSE(InterfaceColour(interface_colour::kBackground));
  EXPECT_FALSE(InterfaceColour(4711));
}

TEST(Questions, TakeTheirAnswersAndThenCancel) {
  Script user;
  const std::vector<MenuItem> menu = {{.id = 1, .text = "Rename"},
                                      {},
                                      {.text = "Group", .items = {{.id = 3, .text = "Delete group"}}},
                                      {.id = 4, .text = "Move", .enabled = false}};
  // One answer is used for each menu shown, in this order, even if it can't be chosen. The fourth
  // menu finds none and is cancelled.
  for (const char* choice : {"Delete group", "Move", "Group"}) user.ChooseFromMenu(choice);
  EXPECT_EQ(ChooseFromMenu(menu), 3);
  EXPECT_EQ(ChooseFromMenu(menu), std::nullopt) << "disabled";
  EXPECT_EQ(ChooseFromMenu(menu), std::nullopt) << "a submenu is no choice";
  EXPECT_EQ(ChooseFromMenu(menu), std::nullopt);
  user.EnterText("Hall");
  EXPECT_EQ(AskForText("Name", "Group 1"), "Hall");
  EXPECT_EQ(AskForText("Name", "Group 1"), std::nullopt);
  user.ChooseColour({1, 2, 3});
  EXPECT_EQ(AskForColour({}), (Rgb8{1, 2, 3}));
  EXPECT_EQ(AskForColour({}), std::nullopt);
}

}  // namespace
}  // namespace host
