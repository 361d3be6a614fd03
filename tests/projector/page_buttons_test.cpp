// The buttons of a projector's page.
#include <gmock/gmock.h>

#include <cstdlib>

#include "files.h"
#include "headless/script.h"
#include "host/application.h"
#include "projector/page/card_settings.h"
#include "projector/slides/slide_material.h"
#include "shader/test_pattern_parameters.h"
#include "shader/test_pattern_shader.h"
#include "stage.h"

namespace halvo {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;

// Registers the shader that holds the card before a test makes a projector. The variable with the
// preset path belongs to the whole process, so it is removed after each test and cannot steer the
// next one.
class PageButtonsTest : public testing::Test {
 protected:
  PageButtonsTest() { RegisterTestPatternShader(); }
  ~PageButtonsTest() override { unsetenv("LV_PRESET_FILE"); }

  // The switches of the card live in the shader of the projector's linked slide. This gives a live
  // reference, so whoever needs the earlier state has to copy it. Slide and shader must both
  // exist, since neither is checked.
  host::Container& CardOf(const host::Object& projector) {
    return FindShader(*LinkedSlide(projector, &document_), kTestPatternType)->Data();
  }

  Stage stage_;
  host::Script script_;
  host::Document document_;
  test::TemporaryFolder folder_;
};

TEST_F(PageButtonsTest, ShowAllAndHideAllTakeTurns) {
  ProjectorOnStage projector(document_);
  const auto press = [&] {
    EXPECT_TRUE(projector->PressButton(param::kShowAllButton));
    return CountDrawnSwitches(*projector).count;
  };
  ASSERT_GT(CountDrawnSwitches(*projector).count, 0);
  // Some switches are on at first, so the first press hides them all. With none left on, the next
  // press shows all 16.
  EXPECT_EQ(press(), 0);
  EXPECT_FALSE(CardOf(*projector).GetBool(1030));
  EXPECT_EQ(press(), 16);
  EXPECT_TRUE(CardOf(*projector).GetBool(1030));
  EXPECT_EQ(CountDrawnSwitches(*projector).total, 16);
}

TEST_F(PageButtonsTest, ResetBringsBackTheDisplayOfANewProjector) {
  ProjectorOnStage projector(document_);
  // A copy and not a reference, so it keeps the state of a new projector through the edits below.
  const host::Container card = CardOf(*projector);
  // The page's ids are those of the card plus 41000: 42250 is 1250 there, and 42101 is 1101.
  projector.Edit(42250, true);
  projector.Edit(42101, !card.GetBool(1101));
  EXPECT_TRUE(CardOf(*projector).GetBool(1250)) << "the page writes to the card";
  projector.Edit(param::kColour, host::Vector(1, 0, 0));
  projector.Edit(param::kShowScreen, true);
  projector->PressButton(param::kResetDisplayButton);
  EXPECT_EQ(CardOf(*projector).GetBool(1250), card.GetBool(1250));
  EXPECT_EQ(CardOf(*projector).GetBool(1101), card.GetBool(1101));
  EXPECT_EQ(projector->Data().GetVector(param::kColour), host::Vector(1));
  EXPECT_FALSE(projector->Data().GetBool(param::kShowScreen, true));
  EXPECT_FALSE(host::AsBool(projector->GetParameter(host::param::kUseDisplayColour)));

  // One step takes back the whole reset, the colour as well as the card. The next one already
  // reaches the edit of 1101.
  EXPECT_TRUE(document_.Undo());
  EXPECT_EQ(projector->Data().GetVector(param::kColour), host::Vector(1, 0, 0));
  EXPECT_TRUE(CardOf(*projector).GetBool(1250));
  EXPECT_TRUE(document_.Undo()) << "the page's own edit of the card";
  EXPECT_EQ(CardOf(*projector).GetBool(1101), card.GetBool(1101));
}

TEST_F(PageButtonsTest, PresetsGoFromOneProjectorToAnother) {
  ProjectorOnStage from(document_), to(document_);
  // The slash would split a path, so it must not turn up in the file name that is offered.
  from->SetName("Hall/A");
  from.Edit(param::kBodyWidth, 66.0);
  const auto file = folder_ / "hall.json";
  script_.ChooseFile(file);
  EXPECT_TRUE(from->PressButton(param::kSavePresetButton));
  EXPECT_EQ(script_.Status(), "Saved " + file.string());
  EXPECT_EQ(script_.FileQuestions().at(0).default_name.find('/'), std::string::npos);

  // With the variable set, loading takes the path from it and asks nothing, which is why the count
  // of file questions stays at one below.
  setenv("LV_PRESET_FILE", file.c_str(), 1);
  const double before = to.Real(param::kBodyWidth);
  EXPECT_TRUE(to->PressButton(param::kLoadPresetButton));
  EXPECT_EQ(script_.Status(), "Loaded " + file.string());
  EXPECT_EQ(to.Real(param::kBodyWidth), 66);
  EXPECT_TRUE(document_.Undo());
  EXPECT_EQ(to.Real(param::kBodyWidth), before) << "one step";
  EXPECT_THAT(script_.Messages(), IsEmpty());
  EXPECT_THAT(script_.FileQuestions(), SizeIs(1));
}

// Values are brought into range as they are typed, so what is saved is within the limits that
// loading keeps to, and no message comes up.
TEST_F(PageButtonsTest, WhatAPageTakesAPresetTakesToo) {
  ProjectorOnStage projector(document_), other(document_);
  projector.Edit(param::kMatrixH, int32_t{2000000});
  projector.Edit(param::kMatrixV, int32_t{-1});
  projector.Edit(param::kBodyWidth, -50.0);
  projector.Edit(param::kLumens, -1.0);
  projector.Edit(param::kThrowRatioMin, 3.0);  // above the largest
  EXPECT_EQ(projector->Data().GetInt(param::kMatrixH), 1000000);
  EXPECT_EQ(projector.Real(param::kBodyWidth), 1);
  EXPECT_EQ(projector.Real(param::kLumens), 1) << "0 would read as not known";
  // The smallest ratio was put above the largest, which is raised to 3 so that the range doesn't
  // turn round.
  EXPECT_EQ(projector.Real(param::kThrowRatioMax), 3);

  setenv("LV_PRESET_FILE", (folder_ / "preset.json").c_str(), 1);
  projector->PressButton(param::kSavePresetButton);
  other->PressButton(param::kLoadPresetButton);
  EXPECT_THAT(script_.Messages(), IsEmpty());
  EXPECT_EQ(other->Data().GetInt(param::kMatrixH), 1000000);

  // A file can hold numbers that the page would not have let through. They are brought down to the
  // same kind of limits and not refused.
  test::WriteFile(folder_ / "preset.json",
                  R"({"format": "halvo.customprojector", "lumens": 1e300, "body": {"width": 1e300}})");
  other->PressButton(param::kLoadPresetButton);
  EXPECT_EQ(other.Real(param::kLumens), 1000000);
  EXPECT_EQ(other.Real(param::kBodyWidth), 1000);
}

TEST_F(PageButtonsTest, RefusedPresetsLeaveEverythingAsItWas) {
  ProjectorOnStage projector(document_);
  const host::Container before = projector->Data();
  const std::string unreadable = "The preset was not loaded: the file could not be read, or is not a preset.";
  const std::string refused = "The preset was not loaded: ";
  // 4194304 bytes is the most that is read. A file of just that size is read and refused for what
  // it holds, while one byte more counts as unreadable.
  const std::pair<std::string, std::string> cases[] = {
      {"", unreadable},
      {std::string(4194305, ' '), unreadable},
      {std::string(4194304, ' '), refused},
      {R"({"format": "halvo.procedural3d"})", refused},
  };
  for (const auto& [text, message] : cases) {
    test::WriteFile(folder_ / "preset.json", text);
    script_.ChooseFile(folder_ / "preset.json");
    projector->PressButton(param::kLoadPresetButton);
    EXPECT_THAT(script_.Messages().back(), HasSubstr(message)) << text.size();
    EXPECT_EQ(projector->Data(), before);
  }
  script_.ChooseFile(folder_ / "no such file");
  projector->PressButton(param::kLoadPresetButton);
  // Four cases and the missing file give one message each.
  EXPECT_THAT(script_.Messages(), SizeIs(5));
}

TEST_F(PageButtonsTest, AFailedSaveKeepsTheEarlierPreset) {
  ProjectorOnStage projector(document_);
  test::WriteFile(folder_ / "preset.json", "earlier");
  // A name that can't be written as text makes the save fail after the file was chosen. The
  // earlier preset survives only if nothing is written to it before the new text is ready.
  projector->SetName("\xff");  // isn't text
  for (const auto& file : {folder_ / "preset.json", folder_ / "nowhere" / "preset.json"}) {
    script_.ChooseFile(file);
    projector->PressButton(param::kSavePresetButton);
    EXPECT_THAT(script_.Messages().back(), HasSubstr("The preset was not saved"));
  }
  EXPECT_EQ(test::ReadText(folder_ / "preset.json"), "earlier");
}

TEST_F(PageButtonsTest, AccessoriesThatTheNewLensHitsAreTakenOff) {
  constexpr std::int32_t kOtherLens = 1, kLongLens = 2, kFrame = 1001;  // of the sample's Orion
  host::SetActiveDocument(&document_);
  ProjectorOnStage projector(document_, kOrion12);
  document_.SetActiveObject(&*projector);
  projector.Edit(param::kLensLock, true);
  projector.Edit(param::kLensId, kOtherLens);
  projector.Edit(param::kFrameChoice, kFrame);
  document_.ActiveView().Draw();
  // Lets the delayed check run once with the first lens. The frame has to pass it, or its later
  // removal would say nothing about the long lens.
  script_.Advance(1000);
  ASSERT_EQ(projector->Data().GetInt(param::kFrameChoice), kFrame);

  script_.MovePointer({.pressed = true});
  // The long lens hits the frame, but while the button is held the check may only wait, however
  // much time goes by.
  projector.Edit(param::kLensId, kLongLens);
  document_.ActiveView().Draw();
  script_.Advance(1000);
  EXPECT_EQ(projector->Data().GetInt(param::kFrameChoice), kFrame) << "not under the user's hand";
  script_.MovePointer({});
  script_.Advance(1000);
  EXPECT_EQ(projector->Data().GetInt(param::kFrameChoice), 0);
  EXPECT_THAT(script_.Messages(), ElementsAre(HasSubstr("\n- Frame Orion stacking frame")));
  // The removal is an undo step of its own, so the user can have the frame back.
  EXPECT_TRUE(document_.Undo());
  EXPECT_EQ(projector->Data().GetInt(param::kFrameChoice), kFrame);
}

}  // namespace
}  // namespace halvo
