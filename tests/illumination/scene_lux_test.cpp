/*
 * Checks the illuminance computed for single points and the total area that projectors light,
 * against figures worked out by hand. One projector stands at the origin of an evaluated document;
 * the tests add cards, copies or tags and compare the results. A single evaluator is used again
 * for every point of a test, so its readings and its dirty flag describe the latest evaluation.
 */
#include "illumination/scene_lux.h"

#include <gmock/gmock.h>

#include "illumination/scene_snapshot.h"
#include "projector/stage.h"

namespace halvo {
namespace {

using host::Vector;

// A projector of 5000 lumens at the origin. Its picture is 4 m x 2.25 m at 6 m: 5000 / 9 lux.
class SceneLightTest : public testing::Test {
 protected:
  SceneLightTest() {
    projector_.Edit(param::kFreeFromTarget, true);
    projector_.Edit(param::kOpticsMode, int32_t{1});
    projector_.Edit(param::kThrowRatio, 1.5);
    projector_.Edit(param::kScreenWidth, 400.0);
    projector_->SetLocal({});
    document_.Evaluate();
  }

  host::PolygonObject* AddCard(double z, double left, double right, double half_height) {
    auto card = host::NewPolygonObject(4, 0);
    card->Points() = {
        {left, -half_height, z}, {right, -half_height, z}, {right, half_height, z}, {left, half_height, z}};
    card->Polygons() = {{0, 1, 2, 3}};
    return static_cast<host::PolygonObject*>(document_.InsertObject(std::move(card)));
  }
  // The readings of this evaluation stay in meter_, where tests look at them after the call.
  double LuxAt(const Vector& point, bool occlusion = true) {
    EvaluateLuxAtPoint(meter_, document_, point, occlusion);
    return meter_.total;
  }

  Stage stage_;
  host::Document document_;
  // Built from document_, so it has to be declared after it.
  ProjectorOnStage projector_{document_};
  LuxEvaluator meter_;
};

constexpr double kPictureLux = 5000.0 / 9;
// Well inside the picture, which reaches to 200 on either side and 112.5 up and down at this
// depth.
constexpr Vector kOnScreen(50, 20, 600);

TEST_F(SceneLightTest, TellsWhoLightsAPoint) {
  const auto cone = CollectSceneBeams(document_);
  ASSERT_EQ(cone.beams.size(), 1u);
  EXPECT_NEAR(LuxAt(kOnScreen), kPictureLux, 1e-6) << "its own machine stands in no beam's way";
  ASSERT_EQ(meter_.readings.size(), 1u);
  EXPECT_EQ(meter_.readings[0].name, projector_->Name());
  EXPECT_NEAR(meter_.readings[0].distance, kOnScreen.Length(), 1e-6);
  EXPECT_NEAR(meter_.readings[0].pixel_size_mm, 4000.0 / 1920, 1e-9);
  // x = 250 lies beyond the picture's edge at 200.
  EXPECT_EQ(LuxAt({250, 0, 600}), 0);
}

TEST_F(SceneLightTest, ACardInTheBeamTakesTheLight) {
  AddCard(600, -500, 500, 500);
  // The card holds the measured point itself, and a surface at the end of the way takes nothing
  // from it.
  EXPECT_NEAR(LuxAt(kOnScreen), kPictureLux, 1e-6);
  // The way to kOnScreen crosses z = 300 at (25, 10), within the card's 0 to 100 by -100 to 100.
  const host::Object* card = AddCard(300, 0, 100, 100);
  EXPECT_EQ(LuxAt(kOnScreen), 0);
  EXPECT_NEAR(LuxAt(kOnScreen, false), kPictureLux, 1e-6);
  // Passing the card as the ignored object lets the light through again, though occlusion is on.
  EvaluateLuxAtPoint(meter_, document_, kOnScreen, true, card);
  EXPECT_NEAR(meter_.total, kPictureLux, 1e-6);
}

TEST_F(SceneLightTest, OnlyProjectorsThatAreOnCount) {
  // The copy stands in the same place with the same settings, so it doubles the light.
  host::Object* second = document_.InsertObject(host::CopyOf(*projector_));
  document_.Evaluate();
  EXPECT_NEAR(LuxAt(kOnScreen, false), 2 * kPictureLux, 1e-6);
  second->SetEnabled(false);
  EXPECT_NEAR(LuxAt(kOnScreen, false), kPictureLux, 1e-6);
  projector_.Edit(param::kLamp, false);
  EXPECT_EQ(LuxAt(kOnScreen, false), 0);
  EXPECT_TRUE(meter_.readings.empty());
}

TEST_F(SceneLightTest, AFlatProjectorTakesNoLightFromTheOthers) {
  host::Object* flat = document_.InsertObject(host::CopyOf(*projector_));
  // With a zero y axis the matrix has no inverse. Such a projector must neither add light nor
  // shade the other one.
  flat->SetLocal({{}, {1, 0, 0}, {0, 0, 0}, {0, 0, 1}});
  document_.Evaluate();
  EXPECT_NEAR(LuxAt(kOnScreen), kPictureLux, 1e-6);
}

TEST_F(SceneLightTest, AReadoutIsOnlyDrawnAnewWhenItChanges) {
  LuxAt(kOnScreen);
  // The reader clears the flag; an evaluation with the same outcome must leave it cleared.
  meter_.dirty = false;
  LuxAt(kOnScreen);
  EXPECT_FALSE(meter_.dirty);
  LuxAt(kOnScreen + Vector(0, 0, 1));
  EXPECT_TRUE(meter_.dirty);
}

TEST_F(SceneLightTest, TheLitAreaLeavesShadowsOut) {
  EXPECT_EQ(BuildSceneSnapshot(document_).lit_area, 0) << "the projector's own surfaces don't count";
  AddCard(600, -500, 500, 500);
  EXPECT_NEAR(BuildSceneSnapshot(document_).lit_area, 9, 1e-6);

  // Takes one half of the picture, at half the distance: a quarter of that half.
  host::PolygonObject* card = AddCard(300, 0, 500, 500);
  // The picture at z = 300 measures 2 m x 1.125 m. The card catches half of that, 1.125 square
  // metres, and shades 4.5 of the 9 behind it: 5.625 in all.
  EXPECT_NEAR(BuildSceneSnapshot(document_).lit_area, 4.5 + 4.5 / 4, 0.2);
  // The card has only polygon 0, so selecting it turns the whole card into a slide, which neither
  // catches light nor casts a shadow.
  card->InsertTag(host::NewSelectionTag("diapo"))->Select(0);
  EXPECT_NEAR(BuildSceneSnapshot(document_).lit_area, 9, 1e-6) << "a slide lets the light through";
  card->Remove();
  projector_->SetEnabled(false);
  EXPECT_EQ(BuildSceneSnapshot(document_).lit_area, 0);
}

}  // namespace
}  // namespace halvo
