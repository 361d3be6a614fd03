// What the gadgets of the attribute page show of a projector, and what they change.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <limits>

#include "files.h"
#include "host/scene_file.h"
#include "host/sequential_file.h"
#include "stage.h"

namespace halvo {
namespace {

using testing::DoubleNear;
using testing::Field;

class GadgetValuesTest : public testing::Test {
 protected:
  // A missing record fails the test with its id and gives a default one, so that the comparisons
  // after it still run. Without that check a missing record would pass for one that equals its
  // defaults.
  template <class Record>
  static Record Shown(const host::Object& projector, std::int32_t id) {
    const auto data = projector.Data().GetCustom<GadgetData<Record>>(id);
    EXPECT_TRUE(data) << id;
    return data ? data->record : Record();
  }
  static CalcBlockData Block(const host::Object& projector) {
    return Shown<CalcBlockData>(projector, param::kCalcBlock);
  }
  static TrScaleData Scale(const host::Object& projector) {
    return Shown<TrScaleData>(projector, param::kThrowScale);
  }
  static InfoSheetData Sheet(const host::Object& projector) {
    return Shown<InfoSheetData>(projector, param::kInfoSheet);
  }

  // As the calculation block does: one click for the input, then its value.
  static void Ask(ProjectorOnStage& projector, std::int32_t mode, double CalcBlockData::*input,
                  double value) {
    CalcBlockData block = Block(*projector);
    block.mode = mode;
    projector.Edit(param::kCalcBlock, host::MakeValue(GadgetData(block)));
    // The first edit may have changed other fields, so the block is read again; otherwise the
    // second edit would send values from before the click.
    block = Block(*projector);
    block.*input = value;
    projector.Edit(param::kCalcBlock, host::MakeValue(GadgetData(block)));
  }
  static void AskForRatio(ProjectorOnStage& projector, double ratio) {
    TrScaleData scale = Scale(*projector);
    scale.ratio = ratio;
    projector.Edit(param::kThrowScale, host::MakeValue(GadgetData(scale)));
  }

  Stage stage_;
  host::Document document_;
};

TEST_F(GadgetValuesTest, FollowAnEdit) {
  ProjectorOnStage projector(document_, kOrion12);
  projector.Edit(param::kOpticsMode, int32_t{1});
  projector.Edit(param::kScreenWidth, 400.0);

  const CalcBlockData block = Block(*projector);
  EXPECT_EQ(block.mode, 1);
  EXPECT_NEAR(block.sw_cm, 400, 1e-9);
  EXPECT_NEAR(block.sh_cm, 250, 1e-9);
  EXPECT_NEAR(block.pixel_mm, 4000 / 1920.0, 1e-9);
  EXPECT_NEAR(block.lux, 1250, 1e-6);  // 12500 lm on 4 m x 2.5 m
  const TrScaleData scale = Scale(*projector);
  EXPECT_EQ(scale.ratio, projector.Real(param::kThrowRatio));
  EXPECT_FALSE(scale.editable);
  EXPECT_THAT(scale.bands, testing::SizeIs(5));
  EXPECT_EQ(Sheet(*projector), (InfoSheetData{kOrion12, projector->Data().GetInt(param::kLensId), 0}));
}

// Nothing is evaluated here and the object is in no document, so the sheet must come with the new
// object. Shown fails when there is none, which a comparison with the defaults alone would not
// notice.
TEST_F(GadgetValuesTest, NewProjectorHasAnInfoSheetBeforeItIsBuilt) {
  const auto projector = host::NewObject(kCustomProjectorType);
  EXPECT_EQ(Sheet(*projector), InfoSheetData());
}

TEST_F(GadgetValuesTest, SurviveSavingToTheLastBit) {
  ProjectorOnStage projector(document_, kOrion12);
  // A third of 1000 has no exact binary or short decimal form, so a value rounded on its way
  // through the file fails the exact comparisons below.
  projector.Edit(param::kDistance, 1000.0 / 3);
  projector.Edit(param::kFrameChoice, int32_t{1});
  const CalcBlockData block = Block(*projector);
  const TrScaleData scale = Scale(*projector);
  const InfoSheetData sheet = Sheet(*projector);
  ASSERT_EQ(sheet.frame_ref, -1);

  const test::TemporaryFolder folder;
  const host::Location file = folder / "gadgets.scene";
  ASSERT_TRUE(host::SaveScene(document_, file));
  const auto loaded = host::LoadScene(file);
  ASSERT_TRUE(loaded);
  const host::Object& copy = *loaded->FirstObject();
  // Fields not named here have their defaults: the scene holds the mode and four values, but
  // neither the height nor the inputs. Mode 2 is the one the projector started with.
  EXPECT_EQ(Block(copy), (CalcBlockData{.mode = 2,
                                        .sw_cm = block.sw_cm,
                                        .reach_cm = block.reach_cm,
                                        .pixel_mm = block.pixel_mm,
                                        .lux = block.lux}));
  EXPECT_EQ(Scale(copy), TrScaleData{.ratio = scale.ratio});
  EXPECT_EQ(Sheet(copy), sheet);

  // The first build brings the rest.
  loaded->Evaluate();
  EXPECT_EQ(Block(copy), block);
  EXPECT_EQ(Scale(copy), scale);
}

// One projector is asked through its block, the other gets the same mode and value as plain
// parameters. Both must end with the same name, which includes that of the lens, and agree in
// place and texts.
TEST_F(GadgetValuesTest, CalculationBlockDoesWhatTypingTheValueDoes) {
  struct Case {
    std::int32_t mode;
    double CalcBlockData::*input;
    std::int32_t parameter;
    double value;
  };
  const Case cases[] = {
      {1, &CalcBlockData::sw_in_cm, param::kScreenWidth, 350},  // takes another lens, like the last two
      {2, &CalcBlockData::l_cm, param::kDistance, 800},
      {3, &CalcBlockData::pixel_in_mm, param::kPixelSize, 1.5},
      {4, &CalcBlockData::lux_in, param::kLux, 2000},
  };
  for (const Case& c : cases) {
    ProjectorOnStage asked(document_, kOrion12), typed(document_, kOrion12);
    Ask(asked, c.mode, c.input, c.value);
    typed.Edit(param::kOpticsMode, c.mode);
    typed.Edit(c.parameter, c.value);
    EXPECT_NEAR(asked.Real(c.parameter), c.value, 1e-6);
    EXPECT_EQ(asked->Name(), typed->Name()) << c.mode;
    EXPECT_NEAR((asked->Global().off - typed->Global().off).Length(), 0, 1e-6) << c.mode;
    for (const std::int32_t text : {param::kWidthText, param::kDistanceText, param::kPixelSizeText,
                                    param::kLuxText, param::kFeasibilityText}) {
      EXPECT_EQ(asked.Text(text), typed.Text(text)) << c.mode << " " << text;
    }
  }
}

// Only the mode differs in what is sent, so the newly chosen mode must go on from the present
// image. Mode 2 is already set and sends the block back unchanged.
TEST_F(GadgetValuesTest, AnotherInputKeepsTheImage) {
  for (const std::int32_t mode : {1, 2, 3, 4}) {
    ProjectorOnStage projector(document_, kOrion12);
    projector->SetPosition({0, 0, -140});
    document_.Evaluate();
    const CalcBlockData before = Block(*projector);
    CalcBlockData block = before;
    block.mode = mode;
    projector.Edit(param::kCalcBlock, host::MakeValue(GadgetData(block)));
    block = Block(*projector);
    EXPECT_EQ(block.mode, mode);
    EXPECT_NEAR(block.sw_cm, before.sw_cm, 1e-6) << mode;
    EXPECT_NEAR(block.l_cm, before.l_cm, 1e-6) << mode;
    EXPECT_NEAR(block.lux, before.lux, 1e-6) << mode;
  }
}

// So that the projector takes it up again where it can.
TEST_F(GadgetValuesTest, CalculationBlockRemembersAWidthThatNoLensMakes) {
  ProjectorOnStage projector(document_);  // makes 6.25 m at most from 5 m
  // 9 m from 5 m needs a throw ratio of 5 / 9 = 0.56, but 6.25 m at most means that the ratio ends
  // at 5 / 6.25 = 0.8. The text shows the width made, while the input keeps the 900 asked for.
  Ask(projector, 1, &CalcBlockData::sw_in_cm, 900);
  EXPECT_EQ(projector.Text(param::kWidthText), "6.25 m");
  EXPECT_NEAR(Block(*projector).sw_in_cm, 900, 1e-9);
  // A ratio of 0.5 allows 5 / 0.5 = 10 m, so the remembered 9 m is made without being asked for
  // again.
  projector.Edit(param::kThrowRatioMin, 0.5);
  EXPECT_EQ(projector.Text(param::kWidthText), "9.00 m");
}

// The scene holds only part of the block, and what is switched off isn't built.
TEST_F(GadgetValuesTest, CalculationBlockOfAProjectorThatWasLoadedSwitchedOffIsWhole) {
  ProjectorOnStage saved(document_, kOrion12);
  saved.Edit(param::kDistance, 640.0);
  saved->SetEnabled(false);
  const CalcBlockData block = Block(*saved);
  const std::string scene = host::WriteScene(document_);
  for (const std::int32_t mode : {1, 2, 3, 4}) {
    const auto loaded = host::ReadScene(scene);
    ASSERT_TRUE(loaded);
    loaded->Evaluate();
    host::Object& projector = *loaded->FirstObject();
    // GetParameter must give the whole block although Data holds only the saved part, since a
    // projector that is switched off gets no build to complete it.
    const auto shown = host::AsCustom<GadgetData<CalcBlockData>>(projector.GetParameter(param::kCalcBlock));
    ASSERT_TRUE(shown);
    EXPECT_EQ(shown->record, block);

    // The click sends back the incomplete record with another mode. Fields absent from the scene
    // must not be taken as input, or the width, distance, pixel size or lux would change with it.
    CalcBlockData clicked = Block(projector);  // as the scene holds it
    clicked.mode = mode;
    projector.EditParameter(param::kCalcBlock, host::MakeValue(GadgetData(clicked)));
    loaded->Evaluate();
    for (const param::Id id : {param::kScreenWidth, param::kDistance, param::kPixelSize, param::kLux}) {
      EXPECT_NEAR(projector.Data().GetReal(id), saved.Real(id), 1e-6) << mode << ' ' << id;
    }
    EXPECT_EQ(projector.Data().GetInt(param::kLensId), saved->Data().GetInt(param::kLensId)) << mode;
  }
}

TEST_F(GadgetValuesTest, ScaleSetsTheThrowRatioWhileTheDistanceIsGiven) {
  ProjectorOnStage projector(document_, kOrion12);
  AskForRatio(projector, 2);
  EXPECT_NEAR(projector.Real(param::kThrowRatio), 2, 1e-9);
  EXPECT_EQ(projector->Name(), "Aurivex Orion 12 – Orion long zoom");

  projector.Edit(param::kOpticsMode, int32_t{1});
  // The distance is not the input of mode 1, so 1.5 is ignored and the 2 from before stays.
  AskForRatio(projector, 1.5);
  EXPECT_NEAR(projector.Real(param::kThrowRatio), 2, 1e-9);
}

TEST_F(GadgetValuesTest, UnchangedValuesChangeNothing) {
  ProjectorOnStage projector(document_, kOrion12);
  for (const std::int32_t mode : {1, 2, 3, 4}) {
    projector.Edit(param::kOpticsMode, mode);
    const host::Container before = projector->Data();
    for (const std::int32_t id : {param::kCalcBlock, param::kThrowScale}) {
      projector->SetParameter(id, before.Get(id));
      EXPECT_EQ(projector->Data(), before) << mode << " " << id;
    }
    // Nor does an update count as a change, which would have the projector built again.
    document_.Evaluate();
    // The evaluation before this takes in what the edits left to do. The one after it must find
    // nothing, or each update would call for the next.
    const auto changes = projector->ChangeCount(~0u);
    document_.Evaluate();
    EXPECT_EQ(projector->ChangeCount(~0u), changes) << mode;
  }
}

TEST(GadgetData, ComparesByTheFirstFieldThatDiffers) {
  const auto compare = [](const auto& a, const auto& b) { return GadgetData(a).Compare(GadgetData(b)); };
  EXPECT_EQ(compare(InfoSheetData{1, 5, 0}, InfoSheetData{2, 4, 0}), -1);
  EXPECT_EQ(compare(InfoSheetData{1, 5, 0}, InfoSheetData{1, 5, -1}), 1);

  EXPECT_EQ(compare(CalcBlockData{.mode = 1, .sw_cm = 9}, CalcBlockData{.mode = 2}), -1);
  EXPECT_EQ(compare(CalcBlockData{.reach_cm = 1}, CalcBlockData{.reach_cm = 2}), -1);
  EXPECT_EQ(compare(CalcBlockData{.sh_cm = 1}, CalcBlockData{}), 1);
  // A NaN is neither less than, greater than nor equal to a number, so the 1 says only that the
  // two differ. Were it 0, the change would go unnoticed.
  EXPECT_EQ(compare(CalcBlockData{}, CalcBlockData{.lux = std::numeric_limits<double>::quiet_NaN()}), 1);

  EXPECT_EQ(compare(TrScaleData{}, TrScaleData{}), 0);
  EXPECT_EQ(compare(TrScaleData{.ratio = 1}, TrScaleData{.ratio = 2}), -1);
  // Here the result is 1 although 2 is less than 3: for bands it tells that they differ, not which
  // is the lesser.
  EXPECT_EQ(compare(TrScaleData{.bands = {{1, 2}}}, TrScaleData{.bands = {{1, 3}}}), 1);
}

TEST(GadgetData, ReadsWhatOlderScenesHold) {
  const auto read = [](int level) {
    // All three numbers are there at each level, so the level and not the end of the file decides
    // how many are read: three at 1, two at 0 and none at -1.
    host::SequentialFile file({int32_t{3}, int32_t{4}, int32_t{7}});
    GadgetData<InfoSheetData> data;
    EXPECT_TRUE(data.Read(file, level));
    return data.record;
  };
  EXPECT_EQ(read(1), (InfoSheetData{3, 4, 7}));
  EXPECT_EQ(read(0), (InfoSheetData{3, 4, 0}));
  EXPECT_EQ(read(-1), InfoSheetData());
}

}  // namespace
}  // namespace halvo
